import { randomBytes } from 'node:crypto';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

import type { ShellLog } from '../../utils/shellLog';

interface BusObject {
  destination: string;
  path: string;
  interface: string;
}

/** A message bus of the user's session. */
export interface SecretBus {
  call(object: BusObject, member: string, signature?: string, ...values: unknown[]): Promise<unknown[]>;
  variant(signature: string, value: unknown): unknown;
  close(): void;
}

type ConnectToBus = () => Promise<SecretBus | undefined>;

export interface PasswordStoreKeyOptions {
  /** Where the client keeps its own data. */
  folder: string;
  /** Gives nothing where there is no session bus. */
  connect: ConnectToBus;
  log: Pick<ShellLog, 'warn'>;
}

const KEY = /^[\da-f]{64}$/;
/** Stands in the file instead of the key when the desktop keeps it. */
const IN_SECRET_SERVICE = 'secret-service';
/** A service that hangs, or asks the user first, must not hold up the start. */
const PATIENCE = 2000;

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
    if (text !== undefined && KEY.test(text)) return text;
    if (text !== undefined && text !== IN_SECRET_SERVICE)
      throw new Error(`${file} holds something else: without it the client makes a new one`);
    if (text === undefined) return await createKey(file, connect, { mayStayInFile: true });
    // Some services find nothing while they are locked. Then there is a key, and no other may take its place.
    return (await askSecretService(connect, findKey)) ?? (await createKey(file, connect, { mayStayInFile: false }));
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

async function createKey(
  file: string,
  connect: ConnectToBus,
  { mayStayInFile }: { mayStayInFile: boolean },
): Promise<string> {
  const key = randomBytes(32).toString('hex');
  const storing = askSecretService(connect, (bus, session) => storeKey(bus, session, key));
  const isInService = await storing.then(
    () => true,
    (error: unknown) => {
      if (mayStayInFile) return false;
      throw error;
    },
  );
  await mkdir(dirname(file), { recursive: true });
  await writeFile(file, isInService ? IN_SECRET_SERVICE : key, { mode: 0o600 });
  return key;
}

const ATTRIBUTES = { application: 'PeloraDesktop', purpose: 'password-store' };

const objectOf = (kind: 'Service' | 'Collection', path = '/org/freedesktop/secrets'): BusObject => ({
  destination: 'org.freedesktop.secrets',
  path,
  interface: `org.freedesktop.Secret.${kind}`,
});

async function askSecretService<Answer>(
  connect: ConnectToBus,
  ask: (bus: SecretBus, session: unknown) => Promise<Answer>,
): Promise<Answer> {
  const bus = await connect();
  if (!bus) throw new Error('there is no session bus');
  const openAndAsk = async () => {
    const [, session] = await bus.call(objectOf('Service'), 'OpenSession', 'sv', 'plain', bus.variant('s', ''));
    return ask(bus, session);
  };
  const giveUp = async () => {
    await wait(PATIENCE, undefined, { ref: false });
    throw new Error('the secret service does not answer');
  };
  try {
    return await Promise.race([openAndAsk(), giveUp()]);
  } finally {
    bus.close();
  }
}

/** A secret on its way over the bus. */
type Secret = [session: unknown, parameters: Buffer, value: Buffer, contentType: string];

async function findKey(bus: SecretBus, session: unknown): Promise<string | undefined> {
  const [unlocked, locked] = (await bus.call(objectOf('Service'), 'SearchItems', 'a{ss}', ATTRIBUTES)) as string[][];
  if (locked?.length) throw new Error('the secret service is locked');
  if (!unlocked?.length) return undefined;
  const [secrets] = await bus.call(objectOf('Service'), 'GetSecrets', 'aoo', unlocked, session);
  const [secret] = Object.values(secrets as Record<string, Secret>);
  return secret?.[2].toString();
}

async function storeKey(bus: SecretBus, session: unknown, key: string): Promise<void> {
  const [collection] = (await bus.call(objectOf('Service'), 'ReadAlias', 's', 'default')) as string[];
  const properties = {
    'org.freedesktop.Secret.Item.Label': bus.variant('s', 'PeloraDesktop'),
    'org.freedesktop.Secret.Item.Attributes': bus.variant('a{ss}', ATTRIBUTES),
  };
  const secret: Secret = [session, Buffer.alloc(0), Buffer.from(key), 'text/plain'];
  const createItem = [properties, secret, true];
  const [item] = await bus.call(objectOf('Collection', collection), 'CreateItem', 'a{sv}(oayays)b', ...createItem);
  // So it answers when it would rather ask the user first.
  if (item === '/') throw new Error('the secret service is locked');
}
