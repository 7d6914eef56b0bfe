import { EventEmitter } from 'node:events';

import { hasSecretDeepLink, parseSecretDeepLinkData, type SecretCallbackData } from './links';

export const SECRET_DEEP_LINK_EVENT = 'secret-deep-link';
export const CALL_URL_EVENT = 'call-url';

interface DeepLinkEvents {
  [SECRET_DEEP_LINK_EVENT]: [data: SecretCallbackData];
  [CALL_URL_EVENT]: [url: string];
}

/** Tells the answer to a sign-in from a call. Takes links without their scheme, once the page is ready for them. */
export class DeepLinkOrchestrator extends EventEmitter<DeepLinkEvents> {
  notifyAboutDeepLink(url: string): void {
    if (hasSecretDeepLink(url)) this.emit(SECRET_DEEP_LINK_EVENT, parseSecretDeepLinkData(url));
    else this.emit(CALL_URL_EVENT, url);
  }

  destroy(): void {
    this.removeAllListeners();
  }
}
