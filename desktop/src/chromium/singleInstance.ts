import { randomUUID } from 'node:crypto';
import { closeSync, mkdirSync, openSync, readdirSync, symlinkSync, unlinkSync } from 'node:fs';
import { connect, createServer, type Server, type Socket } from 'node:net';
import { basename, dirname, join } from 'node:path';

/** The one running client of a user, or word from it that it already runs. */
export type Instance =
  | { isFirst: true; release(): void }
  | {
      isFirst: false;
      /** Resolves once the running client has the command line. Rejects when that client stands still. */
      handOver(commandLine: string[]): Promise<void>;
    };

const MAXIMUM_LENGTH = 1_000_000;

/** Begins the name of each socket. Its number is a link to it. */
const DRAFT = 'next-';

/** How long the running client may take to answer, in ms. */
const PATIENCE = 5000;

/** The system knows no longer addresses of sockets, in bytes. */
const LONGEST_ADDRESS = 100;

/** Each failed one means that another start was quicker, unless the file system doesn't keep its word. */
const MAXIMUM_ATTEMPTS = 100;

/**
 * Claims the folder at `path`, which must be the user's own. It holds the sockets of the running client and of those before
 * it, by rising numbers. Only the newest can still run. Its number is never free again, so that a slow start can't take it.
 * `onOther` gets the command line of each later start.
 */
export async function claimInstance(path: string, onOther: (commandLine: string[]) => void): Promise<Instance> {
  try {
    return await claimFolder(path, onOther);
  } catch (error) {
    // Some shared home folders hold no sockets. The folder of the user's session lies on the computer itself.
    const { XDG_RUNTIME_DIR: session } = process.env;
    if (!session || (error as NodeJS.ErrnoException).code !== 'EPERM') throw error;
    return claimFolder(join(session, path), onOther);
  }
}

async function claimFolder(path: string, onOther: (commandLine: string[]) => void): Promise<Instance> {
  // On a full disk a socket can be made, and a folder can't.
  mkdirSync(path, { recursive: true });
  for (let attempt = 0; attempt < MAXIMUM_ATTEMPTS; attempt++) {
    const names = readdirSync(path);
    const newest = findNewest(names);
    // Clients of earlier versions, which may still run in the tray, have theirs beside the folder, or in it by another name.
    const earlier = names.filter((name) => !isNumber(name) && !name.startsWith(DRAFT));
    for (const place of ['../instance', ...earlier, String(newest)]) {
      const running = await reach(join(path, place));
      if (running) return { isFirst: false, handOver: (commandLine) => handOver(running, commandLine) };
    }
    const server = await takeNumber(path, newest + 1, onOther);
    if (server) return { isFirst: true, release: () => void server.close() };
  }
  throw new Error(`Neither this client nor another could take ${path}`);
}

const isNumber = (name: string) => /^\d+$/.test(name);

const findNewest = (names: readonly string[]) => Math.max(0, ...names.filter(isNumber).map(Number));

/** Gives `use` an address of the socket at `path`: a long path is shortened by way of its opened folder. */
async function withAddress<T>(path: string, use: (address: string) => Promise<T>): Promise<T> {
  if (Buffer.byteLength(path) <= LONGEST_ADDRESS) return use(path);
  const folder = openSync(dirname(path), 'r');
  try {
    return await use(`/proc/self/fd/${folder}/${basename(path)}`);
  } finally {
    closeSync(folder);
  }
}

function reach(path: string): Promise<Socket | undefined> {
  return withAddress(
    path,
    (address) =>
      new Promise((resolve) => {
        const socket = connect(address);
        socket.once('connect', () => resolve(socket));
        socket.once('error', () => resolve(undefined));
      }),
  );
}

/** Undefined when another start was quicker. */
async function takeNumber(
  path: string,
  number: number,
  onOther: (commandLine: string[]) => void,
): Promise<Server | undefined> {
  const server = createServer({ allowHalfOpen: true }, (socket) => {
    let text = '';
    socket.setEncoding('utf8');
    socket.on('error', () => {});
    socket.on('data', (chunk) => {
      text += String(chunk);
      if (text.length > MAXIMUM_LENGTH) socket.destroy();
    });
    socket.on('end', () => {
      const commandLine = readCommandLine(text);
      // After a standstill, those who gave up waiting are gone. A call that they wanted would come out of the blue.
      socket.write('taken', (error) => {
        if (!error && commandLine) onOther(commandLine);
      });
      socket.end();
    });
  });
  const draft = DRAFT + randomUUID();
  try {
    await withAddress(
      join(path, draft),
      (address) =>
        new Promise<void>((resolve, reject) => {
          server.once('error', reject);
          server.listen(address, resolve);
        }),
    );
    // It gets its number only now that it listens: no start takes a half-made one for that of a killed client.
    // Some home folders know no hard links.
    symlinkSync(draft, join(path, String(number)));
  } catch (error) {
    server.close();
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') return undefined;
    throw error;
  }
  const names = readdirSync(path);
  // The number was free only because newer ones have come, and have cleared it away.
  if (findNewest(names) > number) {
    server.close();
    return undefined;
  }
  for (const name of names.filter((other) => ![String(number), draft].includes(other)))
    try {
      unlinkSync(join(path, name)); // `rmSync` of some versions leaves a link whose socket has gone
    } catch {
      // A start that was slower has just cleared its own away.
    }
  // The client doesn't live on for its socket alone.
  return server.unref();
}

function handOver(socket: Socket, commandLine: string[]): Promise<void> {
  return new Promise((resolve, reject) => {
    const giveUp = () =>
      socket.destroy(new Error('it is running already, but stands still. End it, then start it again.'));
    const patience = setTimeout(giveUp, PATIENCE);
    socket.once('error', reject);
    socket.once('close', () => {
      clearTimeout(patience);
      resolve();
    });
    socket.end(JSON.stringify(commandLine));
    socket.resume();
  });
}

function readCommandLine(text: string): string[] | undefined {
  try {
    const value: unknown = JSON.parse(text);
    return Array.isArray(value) && value.every((part) => typeof part === 'string') ? value : undefined;
  } catch {
    return undefined;
  }
}
