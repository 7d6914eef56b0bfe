import { isValidString } from '@pelora/utils';

import { isPlainObject } from '../preferences/fields';
import { ApplicationSdkStorageError } from './storageError';

export type LegacyResource = 'preferences' | 'contacts';

/** Who keeps a resource: the keys of the local storage, or a name space that took it over. */
type Owner = { kind: 'legacy' } | { kind: 'sdk'; namespace: string; transitionId: string };

/** A move of one resource into a name space, under way. */
export interface PendingTransition {
  id: string;
  resource: LegacyResource;
  namespace: string;
  /** "quiescing": writers are to stop and save. "copying": they have. */
  phase: 'quiescing' | 'copying';
  failed?: true;
}

/** The one record that tells every page of the origin who may write the stored preferences. */
export interface LegacyFence {
  formatVersion: 1;
  /** Grows with every completed transition. */
  epoch: number;
  owners: Record<LegacyResource, Owner>;
  pending?: PendingTransition;
}

/** Holds as long as none is stored. */
export const DEFAULT_LEGACY_FENCE: LegacyFence = {
  formatVersion: 1,
  epoch: 1,
  owners: { preferences: { kind: 'legacy' }, contacts: { kind: 'legacy' } },
};

/** Refuses what it doesn't know in full: another version may mean something by it that forbids writing. */
export function parseLegacyFence(value: unknown): LegacyFence | undefined {
  if (value === undefined) return undefined;
  if (!isLegacyFence(value)) throw new ApplicationSdkStorageError('LEGACY_FENCE_INVALID');
  return value;
}

/** The transition that writers have to make room for. */
export function findActiveTransition({ pending }: LegacyFence): PendingTransition | undefined {
  return pending?.failed ? undefined : pending;
}

function hasKeys(value: unknown, required: string[], optional: string[] = []): value is Record<string, unknown> {
  return (
    isPlainObject(value) &&
    required.every((key) => Object.hasOwn(value, key)) &&
    Object.keys(value).every((key) => required.includes(key) || optional.includes(key))
  );
}

function isLegacyFence(value: unknown): value is LegacyFence {
  if (!hasKeys(value, ['formatVersion', 'epoch', 'owners'], ['pending'])) return false;
  const { formatVersion, epoch, owners, pending } = value;
  return (
    formatVersion === 1 &&
    Number.isSafeInteger(epoch) &&
    (epoch as number) >= 1 &&
    hasKeys(owners, ['preferences', 'contacts']) &&
    Object.values(owners).every(isOwner) &&
    (pending === undefined || isPending(pending, owners as LegacyFence['owners']))
  );
}

function isOwner(value: unknown): value is Owner {
  if (hasKeys(value, ['kind'])) return value.kind === 'legacy';
  return (
    hasKeys(value, ['kind', 'namespace', 'transitionId']) &&
    value.kind === 'sdk' &&
    isValidString(value.namespace) &&
    isValidString(value.transitionId)
  );
}

function isPending(value: unknown, owners: LegacyFence['owners']): value is PendingTransition {
  return (
    hasKeys(value, ['id', 'resource', 'namespace', 'phase'], ['failed']) &&
    isValidString(value.id) &&
    isValidString(value.namespace) &&
    (value.resource === 'preferences' || value.resource === 'contacts') &&
    owners[value.resource].kind === 'legacy' &&
    (value.phase === 'quiescing' || value.phase === 'copying') &&
    (value.failed === undefined || value.failed === true)
  );
}
