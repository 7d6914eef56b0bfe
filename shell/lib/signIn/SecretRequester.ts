/*
 * Sends the user to an authorize address and waits for the link that answers it. `requestSecret`
 * keeps the pending sign-in in `#context`, where `processData` finds the waiter to hand a matching
 * link to, and `cancelRequestSecret` finds what to stop. A link that comes while nothing is
 * pending is dropped.
 */
import { CancelableRequest } from '@pelora/async';
import type { SecretParameters, SecretResult } from '@pelora/shell-bridge';

import type { SecretCallbackData } from '../deepLinks';
import { DeepLinkWaiter } from './DeepLinkWaiter';

const STATE_SEARCH_PARAM = 'state';
const ORIGIN_SEARCH_PARAM = 'origin';
const THREE_MINUTES_IN_MILLISECONDS = 180_000;

interface SecretRequestContext {
  deepLinkWaiter: DeepLinkWaiter;
  openExternalRequester: CancelableRequest<[url: string], void>;
  /** The answer repeats both. Any other link belongs to somebody else's sign-in. */
  expectedState: string;
  expectedOrigin: string;
}

interface Options {
  /** Opens the address in the user's browser. */
  openExternal: (url: string) => Promise<void>;
  timeoutMs?: number;
}

/** Signs in through the system browser, once at a time: a new request cancels the one before. */
export class SecretRequester {
  #context: SecretRequestContext | undefined;

  constructor(private readonly options: Options) {}

  async requestSecret({ authorizeUrl }: SecretParameters): Promise<SecretResult> {
    // Comes before the address is checked, so even a refused address ends the sign-in before it.
    this.cancelRequestSecret();
    const context = this.#createRequestContext(authorizeUrl);
    this.#context = context;
    try {
      // A browser that fails to open rejects at once, without waiting for the timeout. A link that
      // arrives early is held until the opening has finished too.
      const [result] = await Promise.all([
        context.deepLinkWaiter.promise,
        context.openExternalRequester.request(authorizeUrl),
      ]);
      return result;
    } finally {
      // A replaced request gets here after the newer one has taken over `#context`. Without the
      // comparison it would cancel its successor.
      if (this.#context === context) this.cancelRequestSecret();
    }
  }

  cancelRequestSecret(): void {
    const context = this.#context;
    this.#context = undefined;
    context?.openExternalRequester.cancelRequest();
    context?.deepLinkWaiter.cancelWait();
  }

  processData(data: SecretCallbackData): void {
    const context = this.#context;
    if (context && data.state === context.expectedState && data.origin === context.expectedOrigin)
      context.deepLinkWaiter.processData(data);
  }

  /**
   * All checks precede the waiter, whose timer starts on creation: a throw after that would leave
   * it running. `get` gives null for an absent parameter and an empty string for an empty one;
   * both are refused.
   */
  #createRequestContext(authorizeUrl: string): SecretRequestContext {
    const { protocol, searchParams } = new URL(authorizeUrl);
    if (protocol !== 'https:') throw new Error('Authorize URL must use HTTPS');
    const expectedOrigin = searchParams.get(ORIGIN_SEARCH_PARAM);
    if (!expectedOrigin) throw new Error('Authorize URL is missing origin');
    const expectedState = searchParams.get(STATE_SEARCH_PARAM);
    if (!expectedState) throw new Error('Authorize URL is missing state');

    const { openExternal, timeoutMs = THREE_MINUTES_IN_MILLISECONDS } = this.options;
    return {
      deepLinkWaiter: new DeepLinkWaiter(timeoutMs),
      openExternalRequester: new CancelableRequest(openExternal, { moduleName: 'SecretOpenExternalRequester' }),
      expectedState,
      expectedOrigin,
    };
  }
}
