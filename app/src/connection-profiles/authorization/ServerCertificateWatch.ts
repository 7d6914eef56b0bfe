import { observable, runInAction } from 'mobx';

import type { AbortableRequest } from '@pelora/async';
import { watchReaction } from '@pelora/framework';
import type { CertificateCheckAnswer } from '@pelora/shell-bridge';
import { TimeoutRequester } from '@pelora/timeout-requester';
import { noop } from '@pelora/utils';

/** Why the browser refuses a server that is there. */
export type CertificateFault = 'changed' | 'unconfirmed' | 'outOfDate';

/** With the certificate that the user has confirmed, if any. */
type ProfileServer = { serverUrl: string; fingerprint256?: string };

export type ServerCertificateWatchPorts = {
  /** Observable, as is the next. */
  isServerAway(): boolean;
  getCurrentProfile(): ProfileServer | undefined;
  checkCertificate(server: { serverUrl: string }): AbortableRequest<CertificateCheckAnswer>;
};

/** Most connections are up or back by then, and nobody needs to ask. In ms. */
const FIRST_PAUSE = 3000;
const PAUSE = 30_000;

function findFault(answer: CertificateCheckAnswer, confirmed?: string): CertificateFault | undefined {
  if (answer.status === 'OUT_OF_DATE') return 'outOfDate';
  if (answer.status !== 'REQUIRES_CONFIRMATION' || answer.fingerprint256 === confirmed) return undefined;
  return confirmed ? 'changed' : 'unconfirmed';
}

/**
 * Finds out whether a server that seems to be away is there with a certificate that nobody vouches for. The browser
 * refuses such a server without a word, so the page has to have the shell look.
 */
export class ServerCertificateWatch {
  readonly #fault = observable.box<CertificateFault | undefined>(undefined);

  constructor(private readonly ports: ServerCertificateWatchPorts) {}

  /** Observable. There is one only while the server is away. */
  getFault = (): CertificateFault | undefined => this.#fault.get();

  /** Returns the end. */
  start(): () => void {
    let stopAsking = noop;
    const stopWatching = watchReaction(
      () => (this.ports.isServerAway() ? this.ports.getCurrentProfile() : undefined),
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

  #keepAsking({ serverUrl, fingerprint256 }: ProfileServer): () => void {
    const timer = new TimeoutRequester();
    const stopping = new AbortController();
    const ask = async () => {
      const check = this.ports.checkCertificate({ serverUrl });
      stopping.signal.addEventListener('abort', check.abort, { once: true });
      const fault = await check.promise.then(
        (answer) => findFault(answer, fingerprint256),
        () => undefined,
      );
      stopping.signal.removeEventListener('abort', check.abort);
      if (stopping.signal.aborted) return;
      this.#set(fault);
      timer.request(() => void ask(), PAUSE);
    };
    timer.request(() => void ask(), FIRST_PAUSE);
    return () => {
      timer.cancelRequest();
      stopping.abort();
      this.#set(undefined);
    };
  }

  #set(fault: CertificateFault | undefined): void {
    runInAction(() => this.#fault.set(fault));
  }
}
