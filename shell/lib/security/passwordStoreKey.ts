import { randomBytes } from 'node:crypto';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';

import type { ShellLog } from '../../utils/shellLog';

interface BusObject {
  destination: string;
  path: string;
  interface: string;
}

/** A message bus of the user's session. */
export interface SecretBus {
  call(object: BusObject, member: string, signature?: string, ...values: unknown[]): Promise<unknown[]>;
  listen(object: BusObject, member: string, listener: (...values: unknown[]) => void): Promise<void>;
  variant(signature: string, value: unknown): unknown;
  close(): void;
}

export interface PasswordStoreKeyOptions {
  /** Where the client keeps its own data. */
  folder: string;
  /** Gives nothing where there is no session bus. */
  connect: () => Promise<SecretBus | undefined>;
  log: Pick<ShellLog, 'warn'>;
}

const KEY = /^[\da-f]{64}$/;
/** Stands in the file instead of the key when the desktop keeps it. */
const IN_SECRET_SERVICE = 'secret-service';
/** A service that hangs, or asks the user first, must not hold up a first start. */
const PATIENCE = 2000;
/** Without a key that lies there nobody is signed in, so the user has time to unlock the service. */
const PATIENCE_FOR_KEY = 30_000;

/**
 * The key to the passwords that the page stores; made at the first start. The desktop's secret service keeps it where
 * one answers: then a copy of the client's files is of no use. Elsewhere it lies in a file that only the user can read.
 *
 * Gives nothing when the key is out of reach. The page then keeps passwords in memory, and those stored wait for a
 * better start.
 */
export async function readPasswordStoreKey({
  folder,
  connect,
  log,
}: PasswordStoreKeyOptions): Promise<string | undefined> {
  const file = join(folder, 'password-store.key');
  try {
    const text = await readText(file);
    if (text === IN_SECRET_SERVICE) return await askSecretService(connect, unlockKey, PATIENCE_FOR_KEY);
    if (text === undefined) return await createKey(file, connect);
    if (KEY.test(text)) return text;
    throw new Error(`${file} holds something else: without it the client makes a new one`);
  } catch (error) {
    log.warn(`no key for stored passwords: ${String(error)}`);
    return undefined;
  }
}

/** An empty file is what a first start leaves that was cut short. */
async function readText(file: string): Promise<string | undefined> {
  try {
    return (await readFile(file, 'utf8')) || undefined;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw error;
  }
}

async function createKey(file: string, connect: PasswordStoreKeyOptions['connect']): Promise<string> {
  const inService = await askSecretService(connect, takeKey, PATIENCE).catch(() => undefined);
  const key = inService ?? makeKey();
  await mkdir(dirname(file), { recursive: true });
  await writeFile(file, inService ? IN_SECRET_SERVICE : key, { mode: 0o600 });
  return key;
}

const makeKey = () => randomBytes(32).toString('hex');

const ATTRIBUTES = { application: 'PeloraDesktop', purpose: 'password-store' };

const objectOf = (kind: 'Service' | 'Collection' | 'Prompt', path = '/org/freedesktop/secrets'): BusObject => ({
  destination: 'org.freedesktop.secrets',
  path,
  interface: `org.freedesktop.Secret.${kind}`,
});

async function askSecretService<Answer>(
  connect: PasswordStoreKeyOptions['connect'],
  ask: (bus: SecretBus) => Promise<Answer>,
  patience: number,
): Promise<Answer> {
  const bus = await connect();
  if (!bus) throw new Error('there is no session bus');
  const givingUp = new Promise<never>((_, reject) => {
    setTimeout(() => reject(new Error('the secret service does not answer')), patience).unref();
  });
  try {
    return await Promise.race([ask(bus), givingUp]);
  } finally {
    bus.close();
  }
}

/** Has the user unlock the service where that is needed. */
async function unlockKey(bus: SecretBus): Promise<string> {
  const { unlocked, locked } = await search(bus);
  // Some services find nothing while they are locked.
  if (locked.length > 0) await unlock(bus, locked);
  else if (unlocked.length === 0) await unlock(bus, [await findCollection(bus)]);
  return takeKey(bus);
}

async function unlock(bus: SecretBus, paths: string[]): Promise<void> {
  const [, path] = (await bus.call(objectOf('Service'), 'Unlock', 'ao', paths)) as [string[], string];
  if (path === '/') return;
  const prompt = objectOf('Prompt', path);
  const isDismissed = await new Promise((resolve, reject) => {
    const ask = () => bus.call(prompt, 'Prompt', 's', '');
    bus.listen(prompt, 'Completed', resolve).then(ask).catch(reject);
  });
  if (isDismissed) throw new Error('the secret service stays locked');
}

/** A secret on its way over the bus. */
type Secret = [session: unknown, parameters: Buffer, value: Buffer, contentType: string];

/** The client's key, which all its folders share, or a new one where there is none. */
async function takeKey(bus: SecretBus): Promise<string> {
  const { unlocked, locked } = await search(bus);
  if (locked.length > 0) throw new Error('the secret service is locked');
  const [, session] = await bus.call(objectOf('Service'), 'OpenSession', 'sv', 'plain', bus.variant('s', ''));
  if (unlocked.length === 0) return storeKey(bus, session);
  const [secrets] = await bus.call(objectOf('Service'), 'GetSecrets', 'aoo', unlocked, session);
  const [secret] = Object.values(secrets as Record<string, Secret>);
  const key = secret?.[2].toString();
  // A new one in its place would lose what is stored.
  if (!key) throw new Error('the secret service does not hand out the key');
  return key;
}

async function search(bus: SecretBus): Promise<{ unlocked: string[]; locked: string[] }> {
  const [unlocked, locked] = await bus.call(objectOf('Service'), 'SearchItems', 'a{ss}', ATTRIBUTES);
  return { unlocked, locked } as { unlocked: string[]; locked: string[] };
}

async function findCollection(bus: SecretBus): Promise<string> {
  const [path] = await bus.call(objectOf('Service'), 'ReadAlias', 's', 'default');
  return path as string;
}

async function storeKey(bus: SecretBus, session: unknown): Promise<string> {
  const key = makeKey();
  const collection = objectOf('Collection', await findCollection(bus));
  const properties = {
    'org.freedesktop.Secret.Item.Label': bus.variant('s', 'PeloraDesktop'),
    'org.freedesktop.Secret.Item.Attributes': bus.variant('a{ss}', ATTRIBUTES),
  };
  const secret: Secret = [session, Buffer.alloc(0), Buffer.from(key), 'text/plain'];
  const [item] = await bus.call(collection, 'CreateItem', 'a{sv}(oayays)b', properties, secret, true);
  // So it answers when it would rather ask the user first.
  if (item === '/') throw new Error('the secret service is locked');
  return key;
}
