/*
 * Holds a small schema language: plain objects describe fields, `ValueOf` derives the matching
 * TypeScript type, and `decodeDto` checks a value against a description at run time. The walk goes
 * down recursively and builds a new structure from what it accepts. All its branches write to one
 * shared list of issues, and the outcome is valid only if that list is still empty at the end.
 * Types and run-time checks both follow from the same description, so a new kind of field needs a
 * branch in `ValueOf` as well as in `decodeDtoField`.
 */
import type { Validation } from '../contracts/storage';

/**
 * Describes one value of a stored record. What a record holds beside its described fields is dropped, when it is read
 * as when it is written.
 */
export type Field = { readonly optional?: boolean } & (
  | { readonly kind: 'string' | 'boolean' }
  | { readonly kind: 'number' | 'integer'; readonly minimum?: number; readonly maximum?: number }
  | { readonly kind: 'enum'; readonly values: readonly (string | number | boolean)[] }
  | { readonly kind: 'notification-value' }
  | { readonly kind: 'object'; readonly fields: Fields }
  | { readonly kind: 'record' | 'array'; readonly item: Field }
);
type Fields = Readonly<{ [name: string]: Field }>;

/**
 * Maps each optional member to its own name and the others to never; indexing by all keys then
 * leaves a union of the optional names.
 */
type OptionalNames<Members> = {
  [Name in keyof Members]: Members[Name] extends { optional: true } ? Name : never;
}[keyof Members];

/** The type of the values that a field accepts. */
export type ValueOf<Described> = Described extends { kind: 'string' }
  ? string
  : Described extends { kind: 'boolean' }
    ? boolean
    : Described extends { kind: 'number' | 'integer' }
      ? number
      : Described extends { kind: 'notification-value' }
        ? string | number | boolean | null
        : Described extends { kind: 'enum'; values: readonly (infer Value)[] }
          ? Value
          : Described extends { kind: 'object'; fields: infer Members }
            ? { -readonly [Name in Exclude<keyof Members, OptionalNames<Members>>]: ValueOf<Members[Name]> } & {
                /**
                 * Optional members need a mapped type of their own, since the `?` can't be set for
                 * some names of one mapping only.
                 */
                -readonly [Name in OptionalNames<Members>]?: ValueOf<Members[Name]>;
              }
            : Described extends { kind: 'record'; item: infer Item }
              ? Record<string, ValueOf<Item>>
              : Described extends { kind: 'array'; item: infer Item }
                ? ValueOf<Item>[]
                : never;

export const STRING_FIELD = { kind: 'string' } as const;
export const BOOLEAN_FIELD = { kind: 'boolean' } as const;
export const NUMBER_FIELD = { kind: 'number' } as const;
export const STRING_ARRAY_FIELD = { kind: 'array', item: STRING_FIELD } as const;

/**
 * Copies the field, so a shared constant such as `STRING_FIELD` stays required elsewhere. The
 * `const` parameter keeps literal types, without which `ValueOf` couldn't tell the kinds apart.
 */
export const optionalField = <const Described extends Field>(field: Described) =>
  ({ ...field, optional: true }) as const;
export const enumField = <const Values extends readonly (string | number | boolean)[]>(...values: Values) =>
  ({ kind: 'enum', values }) as const;
export const objectField = <const Members extends Fields>(fields: Members) => ({ kind: 'object', fields }) as const;
export const recordField = <const Item extends Field>(item: Item) => ({ kind: 'record', item }) as const;
export const arrayField = <const Item extends Field>(item: Item) => ({ kind: 'array', item }) as const;

/** The record with some of its optional fields only. */
export const pickFields = <Described extends { kind: 'object'; fields: Fields }>(
  field: Described,
  names: readonly (keyof Described['fields'] & string)[],
): Described => ({ ...field, fields: Object.fromEntries(names.map((name) => [name, field.fields[name]])) });

export type Issue = { path: string; reason: string };

/** Where in the record the walk is, and what it found wrong so far. */
type Walk = { path: string; issues: Issue[]; encode: boolean };

export function invalidResult(path: string, reason: string): Extract<Validation<never>, { status: 'invalid' }> {
  return { status: 'invalid', issues: [{ path, reason }] };
}

/** An object as a literal makes it: no list, no date, no instance of a class. */
export function isPlainObject(value: unknown): value is Record<string, unknown> {
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return false;
  // A literal's prototype is the end of its chain, whereas a Date has one more step above it.
  // Looking at the chain instead of comparing with `Object.prototype` also accepts literals from
  // another realm, such as a frame.
  const parent: unknown = Object.getPrototypeOf(value);
  return parent === null || Object.getPrototypeOf(parent) === null;
}

/** Checks `value`, and all in it, against `field`. Every fault is noted, so that one pass tells them all. */
export function decodeDto<const Described extends Field>(
  value: unknown,
  field: Described,
  encode = false,
): Validation<ValueOf<Described>> {
  const issues: Issue[] = [];
  // Reading a member can run a getter or proxy that throws. That becomes a single issue at the
  // root, and those gathered before it are given up.
  try {
    const decoded = decodeDtoField(value, field, { path: '$', issues, encode });
    return issues.length ? { status: 'invalid', issues } : { status: 'valid', value: decoded as ValueOf<Described> };
  } catch {
    return invalidResult('$', 'Cannot read DTO fields');
  }
}

/** The checked value, or nothing when it is absent or refused. */
function decodeDtoField(value: unknown, field: Field, walk: Walk): unknown {
  // Only undefined counts as absent: null goes on to the check of its kind, even for an optional
  // field.
  if (value === undefined && field.optional) return undefined;
  // `void` makes a refusal yield undefined, so the walk can go on to the next member after noting
  // the issue.
  const refuse = (reason: string) => void walk.issues.push({ path: walk.path, reason });
  switch (field.kind) {
    case 'string':
    case 'boolean':
      return typeof value === field.kind ? value : refuse(`Expected ${field.kind}`);
    case 'number':
    case 'integer':
      return isNumberWithin(value, field) ? value : refuse(`Expected valid ${field.kind}`);
    case 'enum':
      return field.values.some((known) => known === value) ? value : refuse('Unsupported value');
    case 'notification-value':
      // Must precede the check below, which would refuse a Date. A valid date becomes ISO text and
      // an invalid one null; when decoding, a Date is refused.
      if (walk.encode && value instanceof Date) return value.toJSON();
      return value === null || typeof value === 'string' || typeof value === 'boolean' || Number.isFinite(value)
        ? value
        : refuse('Expected a serializable notification value');
    case 'object':
      if (!isPlainObject(value)) return refuse('Expected plain object');
      // Goes by the described names, so other members vanish without an issue. A name found only
      // on the prototype counts as absent.
      return decodeMembers(
        Object.entries(field.fields).map(([name, member]) => [
          name,
          Object.hasOwn(value, name) ? value[name] : undefined,
          member,
        ]),
        walk,
      );
    case 'record':
      if (!isPlainObject(value)) return refuse('Expected record');
      // Here the value's own keys lead, and each member is held against the same item field.
      return decodeMembers(
        Object.entries(value).map(([name, member]) => [name, member, field.item]),
        walk,
      );
    case 'array':
      return Array.isArray(value) ? decodeItems(value, field.item, walk) : refuse('Expected array');
    default:
      return refuse('Unsupported schema field');
  }
}

function isNumberWithin(
  value: unknown,
  { kind, minimum = -Infinity, maximum = Infinity }: Extract<Field, { kind: 'number' | 'integer' }>,
): boolean {
  // Both tests refuse NaN, the infinities and numeric text, so the cast below is sound. The bounds
  // are inclusive: with 0 to 1000, both 0 and 1000 pass.
  const isNumber = kind === 'integer' ? Number.isInteger(value) : Number.isFinite(value);
  return isNumber && (value as number) >= minimum && (value as number) <= maximum;
}

function decodeMembers(members: [name: string, value: unknown, field: Field][], walk: Walk): Record<string, unknown> {
  // The copied walk has its own path but the same `issues` array, which is how nested faults reach
  // the caller. Member `b` of `$.a` is noted as `$.a.b`.
  const decoded = members.map(([name, value, field]) => [
    name,
    decodeDtoField(value, field, { ...walk, path: `${walk.path}.${name}` }),
  ]);
  // Leaves out absent members, so an optional field never shows up as a key holding undefined.
  return Object.fromEntries(decoded.filter(([, value]) => value !== undefined));
}

function decodeItems(items: unknown[], field: Field, walk: Walk): unknown[] | undefined {
  const decoded: unknown[] = [];
  for (let index = 0; index < items.length; index++) {
    const path = `${walk.path}[${index}]`;
    // A hole is no stored undefined, and `map` would skip it silently. `[1, , 3]` gives an issue
    // at `$[1]` and ends the check of this list there.
    if (!(index in items)) {
      walk.issues.push({ path, reason: 'Missing array item' });
      return undefined;
    }
    decoded.push(decodeDtoField(items[index], field, { ...walk, path }));
  }
  return decoded;
}
