/*
 * Turns a link, a timeout or a cancellation into the outcome of one promise. The timer runs from
 * construction, and both `processData` and `cancelWait` stop it before they settle the promise.
 */
import { createCancelError } from '@pelora/async';
import type { SecretResult } from '@pelora/shell-bridge';
import { TimeoutRequester } from '@pelora/timeout-requester';
import { deferred } from '@pelora/utils';

import type { SecretCallbackData } from '../deepLinks';

/** Waits, from its creation on, for the link that ends a sign-in. Whatever settles it first counts. */
export class DeepLinkWaiter {
  readonly #result = deferred<SecretResult>();
  readonly #timeout = new TimeoutRequester();

  constructor(timeoutMs: number) {
    this.#timeout.request(() => this.#result.reject(new Error('Deeplink session timed out')), timeoutMs);
  }

  get promise(): Promise<SecretResult> {
    return this.#result.promise;
  }

  /**
   * An empty string counts as missing, and `code` is looked at first. A link that lacks something
   * ends the wait for good; a complete one that follows changes nothing.
   */
  processData({ code, state, origin }: SecretCallbackData): void {
    this.#timeout.cancelRequest();
    if (!code) this.#result.reject(new Error('Deeplink callback is missing code'));
    else if (!state) this.#result.reject(new Error('Deeplink callback is missing state'));
    else if (!origin) this.#result.reject(new Error('Deeplink callback is missing origin'));
    else this.#result.resolve({ secret: code, state, origin });
  }

  cancelWait(): void {
    this.#timeout.cancelRequest();
    this.#result.reject(createCancelError('DeepLinkWaiter', this.promise));
  }
}
