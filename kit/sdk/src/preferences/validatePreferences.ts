/*
 * Decodes a set of preference records by the schemas of one variant, and lays partial records over
 * others. Issues of several records are gathered and returned together, so a caller gets either
 * all decoded values or no value at all.
 */
import type { Validation } from '../contracts/storage';
import type { ApplicationVariant } from '../contracts/variants';
import { isPreferenceId, STORAGE_SCHEMAS, type Preferences } from './catalogue';
import { invalidResult, isPlainObject, type Issue } from './fields';
import { ensureNotificationsStack } from './notifications';

/** Checks several preferences at once. `label` says in the issues' paths whose they are. */
export function validatePreferences(
  variant: ApplicationVariant,
  values: unknown,
  label: string,
): Validation<Partial<Preferences>> {
  if (values === undefined) return { status: 'valid', value: {} };
  if (!isPlainObject(values)) return invalidResult(label, 'Expected preferences object');
  const issues: Issue[] = [];
  const decoded: [id: string, value: unknown][] = [];
  for (const [id, value] of Object.entries(values)) {
    // An unknown id has no schema to decode with, so it ends the check at once, without the issues
    // gathered before it.
    if (!isPreferenceId(id)) return invalidResult(`${label}.${id}`, 'Unknown preference schema');
    if (value === undefined) continue;
    const result = STORAGE_SCHEMAS[variant][id].decode(
      id === 'notifications' ? ensureNotificationsStack(value) : value,
    );
    // The decoder's path follows the id directly: `persisted`, `hardwareNotification` and `$` give
    // `persisted.hardwareNotification$`.
    if (result.status === 'valid') decoded.push([id, result.value]);
    else issues.push(...result.issues.map(({ path, reason }) => ({ path: `${label}.${id}${path}`, reason })));
  }
  return issues.length ? { status: 'invalid', issues } : { status: 'valid', value: Object.fromEntries(decoded) };
}

/** `patch` over `base`, but for what it leaves open. */
export function mergeDefinedEntries<Base extends object>(base: Base | undefined, patch: Partial<Base> = {}): Base {
  // Only `undefined` counts as left open; null, false, 0 and an empty string replace the value in
  // `base`.
  const defined = Object.entries(patch).filter(([, value]) => value !== undefined);
  return { ...base, ...Object.fromEntries(defined) } as Base;
}
