// Each function is given the gate's record, and changes it in place. One that throws has changed nothing that is stored.
import { withoutFragment } from '../address';
import { ensure, isListOfUniqueTexts } from '../checks';
import { areMembershipsOf, type ActivationAuthorization, type NavigationGateRecord as Gate } from './gateRecord';
import { isNavigationSeal, isSameIdentity, isSameSeal, type NavigationSeal, type WorkerIdentity } from './protocol';

/** Runs within the transaction, right before the change, and stops it by throwing. */
export type Guard = () => unknown;

export type Activation = { seal: NavigationSeal; authorization?: ActivationAuthorization };

const hasPending = ({ pending = {} }: Gate) => Object.keys(pending).length > 0;
const isSamePage = (a: string, b: string) => withoutFragment(a) === withoutFragment(b);

/**
 * A gate without a seal fails as a mismatch too, since nothing equals no seal. A malformed `seal`
 * is told apart by its own code.
 */
function assertSealed(gate: Gate, seal: NavigationSeal): void {
  ensure(isNavigationSeal(seal), 'LEGACY_NAVIGATION_GATE_INVALID');
  ensure(isSameSeal(gate.sealed, seal), 'LEGACY_NAVIGATION_SEAL_MISMATCH');
}

/**
 * Holds only until `authorizeNavigation` moves the phase on. Without a `candidate` the build isn't
 * compared, which is what `recordMemberships` relies on.
 */
function requirePrepared(gate: Gate, seal: NavigationSeal, candidate?: WorkerIdentity): ActivationAuthorization {
  assertSealed(gate, seal);
  const { authorization } = gate;
  ensure(
    authorization?.phase === 'prepared' && (!candidate || isSameIdentity(candidate, authorization.candidate)),
    'LEGACY_ACTIVATION_INVALID',
  );
  return authorization;
}

/**
 * A guard has to finish within the call, as the change follows at once. Anything with a `then`
 * counts as asynchronous and is refused with `asyncCode`; no guard at all gives undefined.
 */
function runGuard(
  guard: Guard | undefined,
  asyncCode: 'LEGACY_NAVIGATION_ASYNC_GUARD' | 'LEGACY_NAVIGATION_RELEASE_ASYNC_GUARD',
): unknown {
  const result = guard?.();
  const isLate = typeof result === 'object' && result !== null && 'then' in result;
  // The guard's promise is given up here, so a later rejection of it must not surface as an
  // unhandled one.
  if (isLate) Promise.resolve(result).catch(() => {});
  ensure(!isLate, asyncCode);
  return result;
}

/**
 * In flight means granted and not yet settled. A gate that was never granted passes, and so does
 * one that has settled.
 */
function assertNotInFlight({ authorization }: Gate): void {
  ensure(!authorization?.activationGranted || authorization.activationSettled, 'LEGACY_ACTIVATION_IN_FLIGHT');
}

/**
 * Leaves `pending` and `revoked` alone, so a page that was refused for good stays refused after
 * the seal has gone.
 */
function unseal(gate: Gate): void {
  delete gate.sealed;
  delete gate.authorization;
}

/**
 * Moves pages from `pending` to `revoked`, without duplicates: ['a'] and the ids ['a', 'b'] give
 * ['a', 'b']. The version has to be 2, because a record of version 1 may carry nothing but a seal.
 */
function revoke(gate: Gate, ids: string[]): void {
  gate.formatVersion = 2;
  gate.pending ??= {};
  gate.revoked = [...new Set([...(gate.revoked ?? []), ...ids])];
  for (const id of ids) delete gate.pending[id];
}

const readRecovery = ({ sealed, authorization }: Gate): Activation | undefined =>
  sealed && { seal: sealed, authorization };

/**
 * Decides whether a page may start, and changes nothing. Revoked ids are refused first, whether
 * there is a seal or not. Under a seal only the page of the owner's reload passes, and the result
 * is its authorization with the seal; without one the result is undefined.
 */
function inspectAdmission(gate: Gate, clientId: string, targetURL: string, identity: WorkerIdentity) {
  const { sealed, authorization, pending, revoked } = gate;
  ensure(!revoked?.includes(clientId), 'LEGACY_ADMISSION_REVOKED');
  if (sealed) {
    const isAwaited = authorization?.resultingClientId === clientId && authorization.targetURL === targetURL;
    ensure(isAwaited && isSameIdentity(identity, authorization.navigationIdentity), 'LEGACY_ADMISSION_SEALED');
    return { ...authorization, seal: sealed };
  }
  // A page without an entry passes. One that has an entry must ask for the address and the build
  // it was served with.
  const served = pending?.[clientId];
  ensure(
    !served || (isSamePage(served.targetURL, targetURL) && isSameIdentity(identity, served.identity)),
    'LEGACY_ADMISSION_IDENTITY',
  );
  return undefined;
}

export const GATE_READS = {
  assertSealed,
  inspectAdmission,
  readRecovery,
  readOwnedActivation: (gate: Gate, clientId: string) =>
    gate.sealed?.ownerClientId === clientId ? readRecovery(gate) : undefined,
  readActivationGranted: ({ authorization }: Gate, candidate: WorkerIdentity) =>
    authorization?.activationGranted === true && isSameIdentity(candidate, authorization.candidate),
  readActivation(gate: Gate, seal: NavigationSeal): ActivationAuthorization {
    assertSealed(gate, seal);
    ensure(gate.authorization, 'LEGACY_ACTIVATION_NOT_PREPARED');
    return gate.authorization;
  },
};

export const GATE_CHANGES = {
  seal(gate: Gate, seal: NavigationSeal): void {
    ensure(!hasPending(gate), 'LEGACY_NAVIGATION_PENDING');
    // An existing seal is kept, so the check that follows accepts a repeated call with the same
    // seal and refuses any other.
    gate.sealed ??= seal;
    assertSealed(gate, seal);
  },

  release(gate: Gate, seal: NavigationSeal, guard?: Guard): void {
    assertSealed(gate, seal);
    // The guard's result is dropped here unless it is asynchronous, whereas `authorizeNavigation`
    // accepts nothing but undefined.
    runGuard(guard, 'LEGACY_NAVIGATION_RELEASE_ASYNC_GUARD');
    assertNotInFlight(gate);
    ensure(gate.authorization?.phase !== 'navigating', 'LEGACY_NAVIGATION_ALREADY_STARTED');
    unseal(gate);
  },

  /** Unlike `release`, also after the owner's reload has begun: that page will never start. */
  abandon(gate: Gate, seal: NavigationSeal): void {
    assertSealed(gate, seal);
    assertNotInFlight(gate);
    // Has to be read before `unseal` deletes the authorization. It is set only while the phase is
    // 'navigating'; otherwise no page is revoked.
    const loading = gate.authorization?.resultingClientId;
    revoke(gate, loading ? [loading] : []);
    unseal(gate);
  },

  stageActivation(
    gate: Gate,
    seal: NavigationSeal,
    {
      candidate,
      navigationIdentity = candidate,
      targetURL,
    }: { candidate: WorkerIdentity; navigationIdentity?: WorkerIdentity; targetURL: string },
    participants: readonly string[],
  ): void {
    assertSealed(gate, seal);
    // One seal carries one authorization at most, and a second staging needs a new seal.
    ensure(!gate.authorization && !hasPending(gate), 'LEGACY_ACTIVATION_INVALID');
    // `parseGateRecord` demands the owner among the participants as well, so a record without it
    // could not be read again.
    ensure(isListOfUniqueTexts(participants) && participants.includes(seal.ownerClientId), 'LEGACY_ACTIVATION_INVALID');
    gate.formatVersion = 2;
    gate.authorization = {
      candidate,
      navigationIdentity,
      targetURL,
      participants: [...participants],
      phase: 'prepared',
    };
  },

  recordMemberships(gate: Gate, seal: NavigationSeal, memberships: Record<string, number>): void {
    const authorization = requirePrepared(gate, seal);
    // Memberships are recorded once, and before the grant. For the participants 'owner' and
    // 'other', { owner: 0, other: 3 } is accepted, while { owner: 0 } is refused because 'other'
    // has no number.
    const isFirst = !authorization.activationGranted && !authorization.memberships;
    ensure(isFirst && areMembershipsOf(authorization.participants, memberships), 'LEGACY_ACTIVATION_INVALID');
    authorization.memberships = memberships;
  },

  // From here until `settleActivation`, neither `release` nor `abandon` can lift the seal.
  // Granting again while still 'prepared' changes nothing.
  grantActivation(gate: Gate, seal: NavigationSeal, candidate: WorkerIdentity): void {
    requirePrepared(gate, seal, candidate).activationGranted = true;
  },

  settleActivation(gate: Gate, seal: NavigationSeal): void {
    assertSealed(gate, seal);
    ensure(gate.authorization?.activationGranted, 'LEGACY_ACTIVATION_INVALID');
    gate.authorization.activationSettled = true;
  },

  // Lets the owner reload. The guard comes after the other checks, and anything it returns stops
  // the change. A second call fails, as the phase is no longer 'prepared'.
  authorizeNavigation(gate: Gate, seal: NavigationSeal, candidate: WorkerIdentity, guard?: Guard): void {
    const authorization = requirePrepared(gate, seal, candidate);
    ensure(!hasPending(gate), 'LEGACY_ACTIVATION_INVALID');
    ensure(runGuard(guard, 'LEGACY_NAVIGATION_ASYNC_GUARD') === undefined, 'LEGACY_NAVIGATION_INVALID_GUARD');
    authorization.phase = 'issued';
  },

  /** Tells whether the page may be served. */
  beginNavigation(
    gate: Gate,
    { clientId, resultingClientId, targetURL }: Record<'clientId' | 'resultingClientId' | 'targetURL', string>,
    identity: WorkerIdentity,
  ): boolean {
    const { sealed, authorization, pending } = gate;
    // Without an id the page could not be recognized when it asks to start, and an id that is
    // already pending is not served twice.
    if (!resultingClientId || pending?.[resultingClientId]) return false;
    // An open gate lets any page load, but notes it as pending, which keeps `seal` off until the
    // page has started or been given up.
    if (!sealed) {
      Object.assign(gate, { formatVersion: 2, pending: { ...pending, [resultingClientId]: { targetURL, identity } } });
      return true;
    }
    if (authorization?.phase !== 'issued' || clientId !== sealed.ownerClientId) return false;
    if (!isSamePage(targetURL, authorization.targetURL) || !isSameIdentity(identity, authorization.navigationIdentity))
      return false;
    // Leaving 'issued' uses the permission up: another reload gets false. `inspectAdmission` then
    // waits for exactly this `resultingClientId`.
    Object.assign(authorization, { phase: 'navigating', resultingClientId });
    return true;
  },

  completeAdmission(gate: Gate, clientId: string, targetURL: string, identity: WorkerIdentity): void {
    // Throws before anything is deleted. Under a seal only the awaited page gets past it, so its
    // start is what ends the seal.
    inspectAdmission(gate, clientId, targetURL, identity);
    unseal(gate);
    delete gate.pending?.[clientId];
  },

  /** Forgets the pages that were seen once and are gone now. */
  reconcileNavigations({ pending = {} }: Gate, clientIds: readonly string[]): void {
    // A page that has not been seen yet is kept, since it may still be loading. With 'next'
    // pending, the ids ['owner'] keep it, ['owner', 'next'] mark it as observed, and a later
    // ['owner'] drops it.
    for (const [id, navigation] of Object.entries(pending)) {
      if (clientIds.includes(id)) navigation.observed = true;
      else if (navigation.observed) delete pending[id];
    }
  },

  // Unlike `reconcileNavigations`, this doesn't wait until a page has been seen, so one that is
  // still loading may be hit. Its id is revoked for that reason, and not merely forgotten.
  revokeAbsentNavigations(gate: Gate, clientIds: readonly string[]): void {
    revoke(
      gate,
      Object.keys(gate.pending ?? {}).filter((id) => !clientIds.includes(id)),
    );
  },

  cancelNavigation(gate: Gate, clientId: string): void {
    gate.formatVersion = 2;
    delete gate.pending?.[clientId];
    // Past this point it was the owner's reload that failed. The phase returns to 'issued', so
    // that the owner may try again, and the id has to go because the format allows it only with
    // 'navigating'.
    if (gate.authorization?.resultingClientId !== clientId) return;
    gate.authorization.phase = 'issued';
    delete gate.authorization.resultingClientId;
  },
};
