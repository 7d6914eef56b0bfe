import type { Validation } from '../contracts/storage';
import { decodeDto, invalidResult, type Field, type Issue, type ValueOf } from './fields';

export type PreferenceId =
  | 'locale'
  | 'appSettings'
  | 'pwaState'
  | 'connectionSettings'
  | 'mediaDevicesPreferences'
  | 'dailerData'
  | 'notifications'
  | 'hardwareNotification'
  | 'purgatoryAutoConnectionSettings';

/** How one preference is stored. Neither function throws: what is wrong becomes an issue. */
export interface PreferencesSchema<Value = unknown> {
  readonly id: PreferenceId;
  /** Keys in the page's local storage; the first is the one written. */
  readonly legacyKeys: readonly string[];
  readonly writable: boolean;
  readonly schemaVersion: number;
  decode(value: unknown): Validation<Value>;
  /** `context` is what the owner of the value has to say on how it is kept. */
  encode(value: unknown, context?: unknown): Validation<Value>;
}

type SchemaOptions<Described extends Field> = Pick<PreferencesSchema, 'id' | 'legacyKeys' | 'writable'> & {
  field: Described;
  schemaVersion?: number;
  /** What the fields alone can't tell of a record. */
  findIssue?: (value: ValueOf<Described>) => Issue | undefined;
};

export function createPreferenceSchema<const Described extends Field>({
  id,
  legacyKeys,
  writable,
  field,
  schemaVersion = 1,
  findIssue,
}: SchemaOptions<Described>): PreferencesSchema<ValueOf<Described>> {
  function walk(value: unknown, encode: boolean): Validation<ValueOf<Described>> {
    const result = decodeDto<Described>(value, field, encode);
    const issue = result.status === 'valid' ? findIssue?.(result.value) : undefined;
    return issue ? { status: 'invalid', issues: [issue] } : result;
  }
  return Object.freeze({
    id,
    legacyKeys,
    writable,
    schemaVersion,
    decode: (value: unknown) => walk(value, false),
    encode: (value: unknown) => (writable ? walk(value, true) : invalidResult('$', 'This schema is read-only')),
  });
}

/** For a variant that doesn't keep the preference. */
export const toReadOnlySchema = <Value>(
  schema: PreferencesSchema<Value>,
  legacyKeys: readonly string[] = [],
): PreferencesSchema<Value> =>
  Object.freeze({
    ...schema,
    legacyKeys,
    writable: false,
    encode: () => invalidResult('$', 'This schema is read-only'),
  });
