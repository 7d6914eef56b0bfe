import { observable, runInAction } from 'mobx';

import type { AbortableRequest } from '@pelora/async';
import { hasCertificateChangedError } from '@pelora/auth-service';
import { watchReaction } from '@pelora/framework';
import { TimeoutRequester } from '@pelora/timeout-requester';
import { noop } from '@pelora/utils';

type ProfileServer = { profileId: string; serverUrl: string };

export type ServerCertificateWatchPorts = {
  /** Observable, as is the next. */
  isServerAway(): boolean;
  /** The current profile, if the user has confirmed a certificate for it. */
  getTrustingProfile(): (ProfileServer & { fingerprint256: string }) | undefined;
  verifyCertificate(profile: ProfileServer): AbortableRequest<unknown>;
};

/** Most connections are up or back by then, and nobody needs to ask. In ms. */
const FIRST_PAUSE = 3000;
const PAUSE = 30_000;

/**
 * Finds out whether a server that seems to be away is there with another certificate. The browser refuses such a server
 * without a word, so the page has to have the shell look.
 */
export class ServerCertificateWatch {
  readonly #hasChanged = observable.box(false);

  constructor(private readonly ports: ServerCertificateWatchPorts) {}

  /** Observable. True only while the server is away. */
  hasChanged = (): boolean => this.#hasChanged.get();

  /** Returns the end. */
  start(): () => void {
    let stopAsking = noop;
    const stopWatching = watchReaction(
      () => (this.ports.isServerAway() ? this.ports.getTrustingProfile() : undefined),
      (profile) => {
        stopAsking();
        stopAsking = profile ? this.#keepAsking(profile) : noop;
      },
      { compare: 'structural', fireImmediately: true },
    );
    return () => {
      stopWatching();
      stopAsking();
    };
  }

  #keepAsking({ profileId, serverUrl }: ProfileServer): () => void {
    const timer = new TimeoutRequester();
    const stopping = new AbortController();
    const ask = async () => {
      const check = this.ports.verifyCertificate({ profileId, serverUrl });
      stopping.signal.addEventListener('abort', check.abort, { once: true });
      const hasChanged = await check.promise.then(() => false, hasCertificateChangedError);
      stopping.signal.removeEventListener('abort', check.abort);
      if (stopping.signal.aborted) return;
      this.#set(hasChanged);
      timer.request(() => void ask(), PAUSE);
    };
    timer.request(() => void ask(), FIRST_PAUSE);
    return () => {
      timer.cancelRequest();
      stopping.abort();
      this.#set(false);
    };
  }

  #set(hasChanged: boolean): void {
    runInAction(() => this.#hasChanged.set(hasChanged));
  }
}
