import { mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';

import type Ajv from 'ajv';

/** Named values that outlast the client. A dot in a key leads one level down: "windowState.main". */
export interface SettingsStore {
  get(key: string): unknown;
  set(key: string, value: unknown): void;
  has(key: string): boolean;
}

type Fields = Record<string, unknown>;

/** A JSON schema. */
export interface SettingsSchema extends Fields {
  properties: Record<string, { default?: unknown } & Fields>;
}

interface Options {
  /** This user's own folder of the client. */
  folder: string;
  /** Of the store, and of its file. */
  name: string;
  fileExtension: string;
  schema?: SettingsSchema;
}

/** Opens a store. One that can't be opened stays as it is, and its place is taken by one that forgets. */
export function getStore({ folder, name, fileExtension, schema }: Options): SettingsStore {
  const path = join(folder, fileExtension ? `${name}.${fileExtension}` : name);
  try {
    return createStore(readSettings(path, schema), (settings) => writeSettings(path, settings));
  } catch (error) {
    console.log('failed to read store - error:', error);
    return createStore({}, () => {});
  }
}

function createStore(settings: Fields, save: (settings: Fields) => void): SettingsStore {
  const get = (key: string) =>
    key.split('.').reduce<unknown>((value, name) => (isRecord(value) ? value[name] : undefined), settings);
  return {
    get,
    has: (key) => get(key) !== undefined,
    set(key, value) {
      // Another start of the client has the same file open, and writes nothing that way.
      if (isDeepStrictEqual(get(key), value)) return;
      const names = key.split('.');
      const last = names.pop() ?? key;
      let place = settings;
      for (const name of names) {
        const inner = place[name];
        const next: Fields = isRecord(inner) ? inner : {};
        place[name] = next;
        place = next;
      }
      place[last] = value;
      save(settings);
    },
  };
}

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

function readSettings(path: string, schema: SettingsSchema | undefined): Fields {
  let text: string;
  try {
    text = readFileSync(path, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return readDefaults(schema);
    throw error;
  }
  let settings: unknown;
  try {
    settings = JSON.parse(text);
  } catch {
    // told below
  }
  if (!isRecord(settings)) throw new Error(`${path} holds no settings: mend it or remove it`);
  if (schema) validate(settings, schema);
  return settings;
}

const readDefaults = ({ properties }: SettingsSchema = { properties: {} }): Fields =>
  Object.fromEntries(
    Object.entries(properties).flatMap(([name, property]) => ('default' in property ? [[name, property.default]] : [])),
  );

/** Fills in the defaults as well. The validator is loaded only here: most clients have nothing for it to do. */
function validate(settings: Fields, schema: SettingsSchema): void {
  const Validator = createRequire(import.meta.url)('ajv') as typeof Ajv;
  const validator = new Validator({ useDefaults: true, allErrors: true });
  if (!validator.validate(schema, settings)) throw new Error(validator.errors?.map(describeFault).join(', '));
}

/** Names the member by its way through the file: "values.settings.autoMute.value" should be boolean. */
function describeFault({ dataPath, params, message = '' }: Ajv.ErrorObject): string {
  const path = dataPath.slice(1);
  return 'additionalProperty' in params ? `"${path}.${params.additionalProperty}" is unknown` : `"${path}" ${message}`;
}

/** A client that ends in the middle of it leaves the old file whole. */
function writeSettings(path: string, settings: Fields): void {
  const draft = `${path}.${process.pid}.new`;
  try {
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(draft, JSON.stringify(settings, undefined, 2), { mode: 0o600 });
    renameSync(draft, path);
  } catch (error) {
    // A full disk must not end a call.
    console.log('failed to write store - error:', error);
    rmSync(draft, { force: true });
  }
}
