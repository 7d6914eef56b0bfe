/*
 * Decides whether a server's certificate may be used although it isn't valid by itself. A check
 * turns the address into an origin, probes it, compares the fingerprint with the certificates held
 * in the synced model, and asks the user where that is allowed. A confirmed one goes into the
 * model first and then to the shell, and a profile's own also into storage. Checks that may ask
 * share one queue. Each slow step runs through `whileWanted`, so that an abort reaches the step
 * that is under way.
 */
import { createAbortableRequest, type AbortableRequest } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import { StoreService } from '@pelora/framework';
import { runInAction } from 'mobx';

import type {
  Certificate,
  CertificateTrustCoreApi,
  CertificateTrustServerApi,
  CertificateTrustStorageApi,
  ProfileServer,
  RegularCertificate,
} from '../contracts';
import { CertificateTrustError } from './CertificateTrustError';
import type { CertificateTrust } from './CertificateTrustModel';
import { OperationQueue } from './OperationQueue';
import { isSameHostName, toServerHost } from './serverHost';
import type { ShellCertificates } from './ShellCertificates';

export type CertificateTrustDependencies = {
  coreApi: CertificateTrustCoreApi;
  serverApi: CertificateTrustServerApi;
  storageApi: CertificateTrustStorageApi;
  shellCertificates: ShellCertificates;
};

const log = createDebugLogger('CertificateTrustManager: CertificateTrustService');

/** Probes certificates, asks the user about them one at a time, and keeps the answers. */
export class CertificateTrustService extends StoreService<{
  instance: CertificateTrust;
  dependencies: CertificateTrustDependencies;
}> {
  readonly #queue = new OperationQueue();
  readonly #shell = this.dependencies.shellCertificates;

  /** The shell hears of them before anybody else does, and nobody waits for a server that isn't in use. */
  async loadCertificates(): Promise<RegularCertificate[]> {
    const { storageApi } = this.dependencies;
    // Must finish before the records are read. They are only returned here, and the model stays as
    // it is.
    await storageApi.open();
    const records = await storageApi.getAll();
    for (const record of records) void this.#shell.confirm(record);
    return records;
  }

  updateShell(held: readonly Certificate[]): void {
    this.#shell.update(held);
  }

  checkProfileSslCertificate({ profileId, serverUrl }: ProfileServer): AbortableRequest<void> {
    return this.#queue.run(async (signal) => {
      const certificate = await this.#probe(serverUrl, signal);
      if (!certificate) {
        // The server's certificate is valid by itself now, so the profile needs no exception any
        // more.
        await this.forgetCertificates([profileId]);
        return;
      }
      const record = { ...certificate, profileId };
      // Origin and fingerprint must both match. A renewed certificate or a moved server leads to a
      // new question.
      if (this.instance.data.hasRegularCertificate(record)) return;
      // Rejects when the user declines, so nothing below is kept.
      await this.#ask(certificate, signal);
      // `#trust` changes the model before its first `await`, so the record is held there by the
      // time the shell is told. A failed save is handled inside and doesn't fail the check.
      await Promise.all([this.#trust(record), this.#shell.confirm(certificate)]);
    });
  }

  checkDraftSslCertificate({ serverUrl }: { serverUrl: string }): AbortableRequest<void> {
    return this.#queue.run(async (signal) => {
      // Cleared before the probe, so a check that fails or is declined leaves no earlier draft to
      // be committed.
      this.instance.data.clearDraftCertificate();
      const certificate = await this.#probe(serverUrl, signal);
      if (!certificate) return;
      await this.#ask(certificate, signal);
      this.instance.data.setDraftCertificate(certificate);
      await this.#shell.confirm(certificate);
    });
  }

  checkSessionSslCertificate({ profileId, serverUrl }: ProfileServer): AbortableRequest<void> {
    return this.#queue.run(async (signal) => {
      const certificate = await this.#probe(serverUrl, signal);
      // Only the profile's lasting trust ends the check here. A certificate kept for a session
      // doesn't.
      if (!certificate || this.instance.data.hasRegularCertificate({ ...certificate, profileId })) return;
      // A "Yes" would let the whole client through, and with it the login. Only the profile's form may ask for that.
      if (!this.#isLoginAtStake(certificate)) await this.#ask(certificate, signal);
      else if (!this.instance.data.hasConfirmed(certificate)) throw new CertificateTrustError('CERTIFICATE_CHANGED');
      // Reached after a yes, or without a question when a login is at stake but this fingerprint
      // is already held for the host.
      this.instance.data.setSessionCertificate({ ...certificate, profileId });
      await this.#shell.confirm(certificate);
    });
  }

  /** Never asks, so it needn't wait for its turn. */
  checkSslCertificate({ profileId, serverUrl }: ProfileServer): AbortableRequest<void> {
    const stopping = new AbortController();
    const { promise, abort } = createAbortableRequest(async () => {
      const { data } = this.instance;
      const certificate = await this.#probe(serverUrl, stopping.signal);
      if (!certificate || data.hasRegularCertificate({ ...certificate, profileId })) return;
      // With fingerprint A kept for this origin, a probe that finds B means "changed". With no
      // record, or one for another origin, it means "rejected".
      const isReplaced = data.regularCertificates.get(profileId)?.origin === certificate.origin;
      throw new CertificateTrustError(isReplaced ? 'CERTIFICATE_CHANGED' : 'CERTIFICATE_REJECTED');
    });
    // One abort has two effects: the signal stops the probe, and this listener ends the request
    // around it.
    stopping.signal.addEventListener('abort', abort);
    return { promise, abort: () => stopping.abort() };
  }

  commitDraftCertificate({ profileId, serverUrl }: ProfileServer): void {
    // Drafts carry an origin made by the same function, so the two can be compared as strings.
    const origin = toServerHost(serverUrl);
    // In one action, so that the shell never finds the pair held by nobody.
    runInAction(() => {
      // Read before it is cleared. Both branches below change the model before they first wait, so
      // that change still belongs to this action, while storage follows later. An address without
      // a host only clears the draft.
      const draft = this.instance.data.draftCertificate;
      this.instance.data.clearDraftCertificate();
      if (!origin) return;
      if (draft?.origin === origin) void this.#trust({ ...draft, profileId });
      else void this.forgetCertificates([profileId]);
    });
  }

  async forgetCertificates(profileIds: readonly string[]): Promise<void> {
    // The model forgets at once, whatever storage does. A rejected delete is logged, and the
    // caller goes on.
    this.instance.data.removeCertificates(profileIds);
    if (!this.instance.isSynced) {
      log('skip forgetting certificate trust: storage is not available');
      return;
    }
    await this.dependencies.storageApi
      .delete(profileIds)
      .catch((error: unknown) => log('failed to forget certificate trust:', error));
  }

  override dispose(): void {
    this.#queue.dispose();
  }

  /** Gives the certificate if it needs the user's word, and nothing if it is valid by itself. */
  async #probe(serverUrl: string, signal: AbortSignal): Promise<Certificate | undefined> {
    const origin = toServerHost(serverUrl);
    if (!origin) throw new CertificateTrustError('CERTIFICATE_CHECK_FAILED');
    // Probes the normalized origin, the same string that the certificate is later stored and
    // compared under.
    const probe = this.dependencies.serverApi.checkSslCertificate({ serverUrl: origin });
    const answering = probe.promise.catch((cause: unknown) => {
      log('failed certificate check:', cause);
      throw new CertificateTrustError('CERTIFICATE_CHECK_FAILED', { cause });
    });
    const answer = await whileWanted({ promise: answering, abort: () => probe.abort() }, signal);
    if (answer.status === 'REQUIRES_CONFIRMATION') {
      const certificate = { origin, fingerprint256: answer.fingerprint256 };
      // The caller gets the certificate only after the shell has settled it. This step can't be
      // stopped, so `abort` does nothing, and after an abort the result is dropped.
      await whileWanted({ promise: this.#shell.settle(certificate), abort() {} }, signal);
      return certificate;
    }
    if (answer.status === 'VALID') return undefined;
    // A status other than the three known here counts as rejected.
    throw new CertificateTrustError(
      answer.status === 'OUT_OF_DATE' ? 'CERTIFICATE_OUT_OF_DATE' : 'CERTIFICATE_REJECTED',
    );
  }

  #isLoginAtStake({ origin }: Certificate): boolean {
    // Compares host names rather than whole origins, as `hasConfirmed` does for held certificates.
    return this.dependencies.coreApi.getLoginServers().some((serverUrl) => isSameHostName(serverUrl, origin));
  }

  async #ask(certificate: Certificate, signal: AbortSignal): Promise<void> {
    const { coreApi } = this.dependencies;
    const { origin: serverUrl, fingerprint256 } = certificate;
    const { data } = this.instance;
    // Warns if the certificate isn't held for this host and there is something to lose. With A
    // held for the origin and B found, it is true. For a server with neither a certificate nor a
    // login it is false, and the question is a plain one.
    const isSuspicious =
      !data.hasConfirmed(certificate) && (data.hasConfirmedAny(certificate) || this.#isLoginAtStake(certificate));
    coreApi.hideAllNotifications();
    // Any rejection of the dialog counts as a no, so a dialog that fails to show never grants
    // trust.
    const answering = coreApi.showSslCertificateConfirmation({ serverUrl, fingerprint256, isSuspicious }).catch(() => {
      log('failed certificate confirmation');
      throw new CertificateTrustError('CERTIFICATE_TRUST_DECLINED');
    });
    await whileWanted({ promise: answering, abort: () => coreApi.hideSslCertificateConfirmation() }, signal);
  }

  /** If it can't be stored the user is told, and the trust holds for this run. */
  async #trust(record: RegularCertificate): Promise<void> {
    const { storageApi, coreApi } = this.dependencies;
    // Comes before storage, so the trust holds even if saving fails.
    this.instance.data.setRegularCertificate(record);
    try {
      if (this.instance.isSynced) {
        await storageApi.put(record);
        // Only a finished save leaves here. A model that isn't synced and a failed `put` both go
        // on to the notice below.
        return;
      }
      log('skip saving certificate trust: storage is not available');
    } catch (error) {
      log('failed to save certificate trust:', error);
    }
    // A save may end after the service is gone, and then no notice appears.
    if (!this.isServiceDestroyed) coreApi.showFailedToSaveCertificateTrust();
  }
}

/** Waits for one step of a check. The signal aborts the step, and an answer that comes all the same doesn't count. */
async function whileWanted<Answer>({ promise, abort }: AbortableRequest<Answer>, signal: AbortSignal): Promise<Answer> {
  // A signal that is already aborted fires no further event, so the step is aborted by hand.
  if (signal.aborted) abort();
  signal.addEventListener('abort', abort);
  // The listener goes on success and failure alike, so an abort during a later step doesn't reach
  // this finished one.
  const answer = await promise.finally(() => signal.removeEventListener('abort', abort));
  // `finally` passes a rejection on, so only a fulfilled answer gets here, and after an abort it
  // is discarded.
  if (signal.aborted) throw new CertificateTrustError('CERTIFICATE_CHECK_CANCELED');
  return answer;
}
