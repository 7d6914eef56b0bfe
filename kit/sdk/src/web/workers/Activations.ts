import { LEGACY_TRANSITION_LOCK } from '../../storage/LegacyWriter';
import { createNavigationGate, type NavigationGate } from '../activation/createNavigationGate';
import type { Activation } from '../activation/gateDecisions';
import {
  APPLICATION_CAPABILITY,
  COLD_CAPABILITY,
  COLD_IMPORT_LOCK,
  isNavigationSeal,
  isSameIdentity,
  isSameSeal,
  isWorkerIdentity,
  requestActivationWorker,
  REQUIRED_WRITER_IDS,
  type Message,
  type NavigationSeal,
  type WorkerIdentity,
} from '../activation/protocol';
import { listNewcomers } from '../activation/registrations';
import { withoutFragment, withoutSecrets } from '../address';
import { ensure, isFilledText, isPlainObject } from '../checks';
import { listPages, scope, type WindowClient } from './scope';

/** In ms. Less than the owner waits for the worker, which has to undo everything within that time too. */
const PAGE_LIMIT = 4000;

const ask = (page: WindowClient, message: Message & { type: string }) =>
  requestActivationWorker(page, message, PAGE_LIMIT);

/**
 * The worker's side of a change of the build. All that it knows stands in the gate: a worker is stopped when it is idle, and
 * the new one finishes what the old one began.
 */
export class Activations {
  #gate: NavigationGate | undefined;

  constructor(private readonly identity: WorkerIdentity) {}

  /** A gate closes for good when the site's data is cleared. */
  async getGate(): Promise<NavigationGate> {
    this.#gate ??= createNavigationGate(scope.clients);
    const gate = this.#gate;
    await gate.start().catch(async () => {
      this.#gate = createNavigationGate(scope.clients);
      await this.#gate.start();
    });
    return this.#gate;
  }

  /** Gives the pages that have to be loaded anew, where this one is the first of a new build. */
  async admit(page: WindowClient, pageURL: string): Promise<string[]> {
    const gate = await this.getGate();
    const address = withoutSecrets(pageURL);
    await this.recover();
    const activation = await gate.inspectAdmission(page.id, address, this.identity);
    await gate.completeAdmission(page.id, address, this.identity);
    await gate.reconcileNavigations((await listPages()).map(({ id }) => id));
    return activation?.participants.filter((id) => id !== activation.seal.ownerClientId) ?? [];
  }

  async prepare(owner: WindowClient, { candidate, targetURL }: Message): Promise<NavigationSeal> {
    ensure(
      isWorkerIdentity(candidate) && candidate.scopeURL === this.identity.scopeURL && isFilledText(targetURL),
      'LEGACY_ADMISSION_IDENTITY',
    );
    const gate = await this.getGate();
    const seal = await this.#seal(owner, crypto.randomUUID());
    try {
      const pages = await listPages();
      await gate.stageActivation(
        seal,
        { candidate, targetURL: withoutSecrets(targetURL) },
        pages.map(({ id }) => id),
      );
      // Nobody is stopped for an update that another page could never take part in.
      await Promise.all(pages.map((page) => assertCapable(page, seal, candidate)));
      const memberships = await Promise.all(
        pages.map(async (page) => [page.id, await pause(page, seal, candidate)] as const),
      );
      await gate.recordMemberships(seal, Object.fromEntries(memberships));
      return seal;
    } catch (error) {
      await this.resume(owner, seal);
      throw error;
    }
  }

  async activate(owner: WindowClient, seal: unknown): Promise<void> {
    const gate = await this.getGate();
    assertOwnSeal(owner, seal);
    ensure((await gate.readActivation(seal)).memberships, 'LEGACY_ACTIVATION_INVALID');
    await gate.grantActivation(seal, this.identity);
    // It resolves only when the old worker has made room.
    void scope.skipWaiting();
  }

  async commit(owner: WindowClient, seal: unknown): Promise<void> {
    const gate = await this.getGate();
    assertOwnSeal(owner, seal);
    ensure(await gate.readActivationGranted(this.identity), 'LEGACY_ACTIVATION_INVALID');
    await gate.settleActivation(seal);
  }

  /** Lets all pages go on. Without `seal`, whatever this page has sealed. */
  async resume(owner: WindowClient, seal?: unknown): Promise<void> {
    const gate = await this.getGate();
    const owned = await gate.readOwnedActivation(owner.id);
    if (!owned) return;
    ensure(seal === undefined || isSameSeal(seal, owned.seal), 'LEGACY_ADMISSION_OWNER');
    ensure(!this.#isTakenOverSoon(owned), 'LEGACY_ACTIVATION_IN_FLIGHT');
    await resumePages(owned);
    if (owned.authorization?.activationGranted) await gate.settleActivation(owned.seal);
    await gate.release(owned.seal);
  }

  /** Ends what a page that is gone has left behind. The others go on, or follow into the build that has taken over. */
  async recover(): Promise<void> {
    const gate = await this.getGate();
    const found = await gate.readRecovery();
    if (!found) return;
    const { seal, authorization } = found;
    if (await scope.clients.get(seal.ownerClientId)) {
      await this.#releaseForgotten([COLD_IMPORT_LOCK, LEGACY_TRANSITION_LOCK]);
      return;
    }
    if (!authorization) {
      await gate.recover();
      return;
    }
    // Read only now: the owner may have gone by its reload.
    const current = await gate.readOwnedActivation(seal.ownerClientId);
    const { resultingClientId, activationGranted, candidate, participants = [] } = current?.authorization ?? {};
    if (
      !current ||
      this.#isTakenOverSoon(current) ||
      (resultingClientId && (await scope.clients.get(resultingClientId)))
    )
      return;

    const hasTakenOver = activationGranted && isSameIdentity(candidate, this.identity);
    if (!hasTakenOver) await resumePages(current);
    try {
      if (activationGranted) await gate.settleActivation(seal);
      await gate.abandon(seal);
    } catch (error) {
      if (isSameSeal((await gate.readRecovery())?.seal, seal)) throw error;
      return; // another request was quicker
    }
    if (hasTakenOver) void reloadPages(participants);
  }

  /** Keeps every other page out while this one moves the preferences of earlier versions. */
  async acquireCold(owner: WindowClient, leaseNonce: unknown): Promise<NavigationSeal> {
    ensure(isFilledText(leaseNonce), 'LEGACY_ADMISSION_OWNER');
    const assertAlone = async () =>
      ensure(
        (await listPages()).every(({ id }) => id === owner.id),
        'LEGACY_COLD_IMPORT_REQUIRED',
      );
    await assertAlone();
    // The import's lock is this page's own now.
    await this.#releaseForgotten([LEGACY_TRANSITION_LOCK]);
    const seal = await this.#seal(owner, leaseNonce);
    try {
      await assertAlone();
      const { coldCapability } = await ask(owner, { type: 'cold-preferences', leaseNonce });
      ensure(coldCapability === COLD_CAPABILITY, 'LEGACY_COLD_IMPORT_REQUIRED');
      return seal;
    } catch (error) {
      await this.resume(owner, seal);
      throw error;
    }
  }

  async releaseCold(owner: WindowClient, { leaseNonce, token }: Message): Promise<void> {
    const gate = await this.getGate();
    const seal = (await gate.readOwnedActivation(owner.id))?.seal;
    if (!seal && token === undefined) return;
    ensure(seal && seal.nonce === leaseNonce && (token ?? seal.token) === seal.token, 'LEGACY_ADMISSION_OWNER');
    await gate.release(seal);
  }

  /** Frees what a page has sealed that is still open but has failed. One that is at work holds one of the `locks`. */
  async #releaseForgotten(locks: readonly string[]): Promise<void> {
    const gate = await this.getGate();
    const found = await gate.readRecovery();
    if (!found || found.authorization) return;
    const { held = [] } = await navigator.locks.query();
    if (held.some(({ name = '' }) => locks.includes(name))) return;
    await gate.release(found.seal).catch(async (error: unknown) => {
      if (isSameSeal((await gate.readRecovery())?.seal, found.seal)) throw error;
    });
  }

  async #seal(owner: WindowClient, nonce: string): Promise<NavigationSeal> {
    const gate = await this.getGate();
    const seal = { ownerClientId: owner.id, nonce, token: crypto.randomUUID() };
    await this.recover();
    await gate.revokeAbsentNavigations((await listPages()).map(({ id }) => id));
    await gate.seal(seal);
    return seal;
  }

  /** A worker that was told to take over can't be called back. What follows is its business. */
  #isTakenOverSoon({ authorization }: Activation): boolean {
    const isOther =
      authorization?.activationGranted === true && !isSameIdentity(authorization.candidate, this.identity);
    return isOther && listNewcomers(scope.registration).length > 0;
  }
}

function assertOwnSeal(page: WindowClient, seal: unknown): asserts seal is NavigationSeal {
  ensure(isNavigationSeal(seal) && seal.ownerClientId === page.id, 'LEGACY_ADMISSION_OWNER');
}

const hasAllWriters = (ids: unknown) => Array.isArray(ids) && REQUIRED_WRITER_IDS.every((id) => ids.includes(id));

async function assertCapable(page: WindowClient, seal: NavigationSeal, candidate: WorkerIdentity): Promise<void> {
  const { applicationCapability, writerIds } = await ask(page, { type: 'capabilities', seal, candidate });
  ensure(
    applicationCapability === APPLICATION_CAPABILITY && hasAllWriters(writerIds),
    'LEGACY_ADMISSION_WRITER_RECEIPTS',
  );
}

/** Gives the page's membership epoch. */
async function pause(page: WindowClient, seal: NavigationSeal, candidate: WorkerIdentity): Promise<number> {
  const { application, writers } = await ask(page, { type: 'pause', seal, candidate });
  const receipts = Array.isArray(writers) ? writers.filter(isPlainObject) : [];
  ensure(
    hasAllWriters(receipts.filter(({ activationId }) => activationId === seal.token).map(({ id }) => id)),
    'LEGACY_ADMISSION_WRITER_RECEIPTS',
  );
  ensure(isPlainObject(application) && application.activationId === seal.token, 'LEGACY_ADMISSION_APPLICATION_RECEIPT');
  return Number(application.membershipEpoch);
}

async function findPages(ids: readonly string[]): Promise<WindowClient[]> {
  return (await listPages()).filter(({ id }) => ids.includes(id));
}

/** A page that doesn't hear it goes on by itself, once it finds the seal gone. */
async function resumePages({ seal, authorization }: Activation): Promise<void> {
  const pages = await findPages(authorization?.participants ?? []);
  await Promise.allSettled(
    pages.map((page) => ask(page, { type: 'resume', seal, candidate: authorization?.candidate })),
  );
}

/** With its fragment, the same address would be no new load. */
export async function reloadPages(ids: readonly string[]): Promise<void> {
  await Promise.allSettled(
    (await findPages(ids)).map((page) => page.navigate(withoutFragment(withoutSecrets(page.url)))),
  );
}
