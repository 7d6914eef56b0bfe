/*
 * Defines the record that the gate is kept in, and checks an unknown value against it before it is
 * used. `parseGateRecord` is the way in: it tests the record, its seal, its pending pages and its
 * authorization, whose participants must include the seal's owner. Version 1 holds a seal at most,
 * and everything else needs version 2.
 */
import { ensure, hasOnlyKeys, isFilledText, isListOfUniqueTexts, isPlainObject, isSafeIntegerFrom } from '../checks';
import { isNavigationSeal, isWorkerIdentity, type NavigationSeal, type WorkerIdentity } from './protocol';

export interface ActivationAuthorization {
  /** The build to change to. */
  candidate: WorkerIdentity;
  /**
   * The build that the owner's reload must be served by; `stageActivation` takes the candidate if
   * none is given.
   */
  navigationIdentity: WorkerIdentity;
  targetURL: string;
  /** The pages that are paused for it. */
  participants: string[];
  /**
   * One whole number from 0 up for each participant, with no other keys.
   */
  memberships?: Record<string, number>;
  /** "issued": the owner may reload. "navigating": it does, and becomes the page `resultingClientId`. */
  phase: 'prepared' | 'issued' | 'navigating';
  resultingClientId?: string;
  /**
   * Set by the grant, and `activationSettled` after it. Between the two the seal can't be lifted.
   */
  activationGranted?: true;
  activationSettled?: true;
}

interface PendingNavigation {
  targetURL: string;
  identity: WorkerIdentity;
  observed?: true;
}

export interface NavigationGateRecord {
  formatVersion: 1 | 2;
  sealed?: NavigationSeal;
  /** Pages that have been served and have not asked to start yet, by their ids. */
  pending?: Record<string, PendingNavigation>;
  /** Pages that may never start. */
  revoked?: string[];
  authorization?: ActivationAuthorization;
}

/**
 * A flag is either true or left out; false is refused.
 */
const isFlag = (value: unknown) => value === undefined || value === true;

export const areMembershipsOf = (participants: readonly string[], value: unknown) =>
  hasOnlyKeys(value, participants) && participants.every((id) => isSafeIntegerFrom(0, value[id]));

const isPendingNavigation = (value: unknown) =>
  hasOnlyKeys(value, ['targetURL', 'identity', 'observed']) &&
  typeof value.targetURL === 'string' &&
  isWorkerIdentity(value.identity) &&
  isFlag(value.observed);

/**
 * Ties the phase to `resultingClientId`: 'navigating' requires a filled one, and the other two
 * phases allow none.
 */
function isAuthorization(value: unknown, { ownerClientId }: NavigationSeal): value is ActivationAuthorization {
  if (!isPlainObject(value)) return false;
  const { participants, memberships, phase, resultingClientId } = value;
  return (
    isWorkerIdentity(value.candidate) &&
    isWorkerIdentity(value.navigationIdentity) &&
    typeof value.targetURL === 'string' &&
    isListOfUniqueTexts(participants) &&
    participants.includes(ownerClientId) &&
    (memberships === undefined || areMembershipsOf(participants, memberships)) &&
    (phase === 'navigating'
      ? isFilledText(resultingClientId)
      : (phase === 'prepared' || phase === 'issued') && resultingClientId === undefined) &&
    isFlag(value.activationGranted)
  );
}

function isGateRecord(value: unknown): value is NavigationGateRecord {
  if (!hasOnlyKeys(value, ['formatVersion', 'sealed', 'pending', 'revoked', 'authorization'])) return false;
  const { formatVersion, sealed, pending = {}, revoked = [], authorization } = value;
  if (sealed !== undefined && !isNavigationSeal(sealed)) return false;
  // The earlier check allows all five keys, so version 1 is narrowed here: even an empty `pending`
  // makes it invalid.
  if (formatVersion === 1) return hasOnlyKeys(value, ['formatVersion', 'sealed']);
  return (
    formatVersion === 2 &&
    isPlainObject(pending) &&
    Object.entries(pending).every(([id, navigation]) => id !== '' && isPendingNavigation(navigation)) &&
    isListOfUniqueTexts(revoked) &&
    (authorization === undefined || (sealed !== undefined && isAuthorization(authorization, sealed)))
  );
}

/**
 * Without a value it gives a new, open record of version 1. Otherwise it returns the very object
 * it was given, not a copy.
 */
export function parseGateRecord(value: unknown = { formatVersion: 1 }): NavigationGateRecord {
  ensure(isGateRecord(value), 'LEGACY_NAVIGATION_GATE_INVALID');
  const settled: unknown = value.authorization?.activationSettled;
  // `isAuthorization` doesn't look at this flag. Anything but true is removed here, not refused,
  // and a granted activation then counts as still in flight.
  if (settled !== true) delete value.authorization?.activationSettled;
  return value;
}
