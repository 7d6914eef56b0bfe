/*
 * Assembles the store that holds the accepted server certificates and chooses what callers may see
 * of it. An action passes its parameters to the service; when the certificates held in the model
 * change, a reaction has the service tell the shell. At the start another reaction loads the
 * stored records. Actions are valid, and records of unknown profiles are dropped, only once the
 * model is ready.
 */
import { createAbortableRequest, type AbortableRequest } from '@pelora/async';
import {
  OperationExecutableAction,
  Store,
  StoreReaction,
  SyncExecutableAction,
  SyncWithRetryReaction,
} from '@pelora/framework';
import { reaction, when } from 'mobx';
import { isAlive } from 'mobx-state-tree';

import type { CertificateTrustManager, CertificateTrustStorageApi, ProfileServer } from '../contracts';
import { CertificateTrustModel, type CertificateTrust } from './CertificateTrustModel';
import { CertificateTrustService, type CertificateTrustDependencies } from './CertificateTrustService';
import { CertificateTrustStorage } from './CertificateTrustStorage';
import { ShellCertificates } from './ShellCertificates';

type Context = {
  instance: CertificateTrust;
  dependencies: CertificateTrustDependencies;
  services: { certificateTrustService: CertificateTrustService };
};

/**
 * Serves all the checks, which differ only in the service method that `check` picks. The request
 * it returns is the one that is aborted when the operation is cancelled.
 */
class CertificateTrustOperationAction<Parameters extends object> extends OperationExecutableAction<
  Context,
  Parameters
> {
  constructor(
    context: Context,
    private readonly check: (service: CertificateTrustService, parameters: Parameters) => AbortableRequest<void>,
  ) {
    super(context);
  }

  protected override initValidator(): void {
    // Looks at the model alone, unlike the public `hasReady`: a check may start while the browser
    // is still getting to know a certificate.
    this.validator = { isValid: () => this.instance.isReady };
  }

  protected runOperation(parameters: Parameters): AbortableRequest<void> {
    return this.check(this.services.certificateTrustService, parameters);
  }
}

class CommitDraftCertificate extends SyncExecutableAction<Context, ProfileServer> {
  protected override initValidator(): void {
    this.validator = { isValid: () => this.instance.isReady };
  }

  protected run(profile: ProfileServer): void {
    this.dependencies.coreApi.hideAllNotifications();
    this.services.certificateTrustService.commitDraftCertificate(profile);
  }
}

function certificateTrustStorageLoader({ instance, dependencies, services }: Context) {
  // The loader expects a server request that yields `state`, so reading the storage is dressed up
  // as one.
  const getData = () =>
    createAbortableRequest(async () => ({ state: await services.certificateTrustService.loadCertificates() }));
  const loader = new SyncWithRetryReaction(
    { instance, dependencies: { serverApi: { getData } } },
    { maxRetryCount: 0 },
  );
  return {
    start: () => loader.start(),
    stop() {
      // The loader goes first, since its load uses the storage that is closed next.
      loader.stop();
      dependencies.storageApi.close();
    },
  };
}

/** A deleted profile takes its trust along. */
class ForgetUnknownCertificatesReaction extends StoreReaction<Context> {
  protected run(): () => void {
    const forgetOthers = (profileIds: string[]) => {
      // With records for "work", "home" and "deleted" and the list "work", "home", this leaves
      // "deleted". Profiles on the list without a record need nothing.
      const unknown = this.instance.data.getProfileIds().filter((profileId) => !profileIds.includes(profileId));
      if (unknown.length > 0) void this.services.certificateTrustService.forgetCertificates(unknown);
    };
    // Compared any earlier, the list would meet an empty model, and records loaded afterwards
    // would stay until the next change of profiles. The returned disposer ends the wait; the
    // subscription has its own, registered once it exists.
    return when(
      () => this.instance.isReady,
      () => this.addDisposer(this.dependencies.coreApi.subscribeProfileIds(forgetOthers, { fireImmediately: true })),
    );
  }
}

class UpdateShellCertificatesReaction extends StoreReaction<Context> {
  protected run(): () => void {
    // A MobX reaction skips the first value, so the shell hears nothing until the held
    // certificates change, usually when the stored ones are loaded.
    return reaction(
      () => this.instance.data.heldCertificates,
      (held) => this.services.certificateTrustService.updateShell(held),
    );
  }
}

export type CertificateTrustManagerOptions = Pick<CertificateTrustDependencies, 'coreApi' | 'serverApi'> & {
  storageApi?: CertificateTrustStorageApi;
};

export function createCertificateTrustManager({
  coreApi,
  serverApi,
  storageApi = new CertificateTrustStorage(),
}: CertificateTrustManagerOptions): CertificateTrustManager {
  // Created outside the store because two sides need the same instance: the service, through the
  // dependencies, and `hasReady` below, which reads what is still pending.
  const shellCertificates = new ShellCertificates(serverApi);
  return new Store((): CertificateTrust => CertificateTrustModel.create(), {
    dependencies: { coreApi, serverApi, storageApi, shellCertificates },
    services: { certificateTrustService: (context) => new CertificateTrustService(context) },
    executableActionFactories: {
      checkDraftSslCertificate: (context) =>
        new CertificateTrustOperationAction(context, (service, server: { serverUrl: string }) =>
          service.checkDraftSslCertificate(server),
        ),
      checkProfileSslCertificate: (context) =>
        new CertificateTrustOperationAction(context, (service, profile: ProfileServer) =>
          service.checkProfileSslCertificate(profile),
        ),
      checkSessionSslCertificate: (context) =>
        new CertificateTrustOperationAction(context, (service, profile: ProfileServer) =>
          service.checkSessionSslCertificate(profile),
        ),
      checkSslCertificate: (context) =>
        new CertificateTrustOperationAction(context, (service, profile: ProfileServer) =>
          service.checkSslCertificate(profile),
        ),
      commitDraftCertificate: (context) => new CommitDraftCertificate(context),
    },
    reactions: [
      certificateTrustStorageLoader,
      (context) => new UpdateShellCertificatesReaction(context),
      (context) => new ForgetUnknownCertificatesReaction(context),
    ],
    instanceToPublicAPI: (model) => ({
      // A form may be left while the page is shutting down.
      clearDraftCertificate: () => {
        // A destroyed model must not be changed any more, so a late call is dropped.
        if (isAlive(model)) model.data.clearDraftCertificate();
      },
      getConfirmedFingerprint: (profileId: string) => model.data.regularCertificates.get(profileId)?.fingerprint256,
      hasLoading: () => model.isLoading,
      hasNotSynced: () => model.isNotSynced,
      // Both halves are observable, as is the current server. A switch to a server whose
      // certificate is still pending therefore turns this false again, while the actions stay
      // valid.
      hasReady: () => model.isReady && !shellCertificates.hasPending(coreApi.getCurrentServer() ?? ''),
      hasSyncError: () => model.isSyncError,
      hasSyncInProgress: () => model.isSyncInProgress,
      hasSynced: () => model.isSynced,
    }),
  }).getPublicAPI();
}
