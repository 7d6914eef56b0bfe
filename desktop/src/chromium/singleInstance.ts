import { randomBytes } from 'node:crypto';
import { chmodSync, closeSync, linkSync, openSync, renameSync, rmSync, statSync } from 'node:fs';
import { connect, createServer, Socket, type Server } from 'node:net';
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

/** How long the running client may take to answer, in ms. */
const PATIENCE = 5000;

/** The system knows no longer addresses of sockets, in bytes. */
const LONGEST_ADDRESS = 100;

/**
 * Claims the socket at `path`, which must lie in a folder of the user's own. `onOther` gets the command line of each
 * later start.
 */
export async function claimInstance(path: string, onOther: (commandLine: string[]) => void): Promise<Instance> {
  const found = await reachOrReplace(path, onOther);
  if (found instanceof Socket) return { isFirst: false, handOver: (commandLine) => handOver(found, commandLine) };
  const own = identify(path);
  return {
    isFirst: true,
    release() {
      found.close();
      if (identify(path) === own) rmSync(path, { force: true });
    },
  };
}

/** A connection to the running client, or else the server that makes this start the running client. */
async function reachOrReplace(path: string, onOther: (commandLine: string[]) => void): Promise<Socket | Server> {
  const end = performance.now() + PATIENCE;
  while (performance.now() < end) {
    const left = identify(path);
    const running = left ? await reach(path) : await listen(path, onOther);
    if (running) return running;
    if (left) {
      const server = await replace(path, left, onOther);
      if (server) return server;
    }
  }
  throw new Error(`Neither this client nor another could take ${path}`);
}

/**
 * Takes the place of what a killed client has left behind. Of several starts only one can have the name that allows it, so
 * that none removes the socket of another. Undefined when another start was quicker.
 */
async function replace(path: string, left: string, onOther: (commandLine: string[]) => void) {
  const permit = join(dirname(path), left);
  const found = await reachOrReplace(permit, onOther);
  if (found instanceof Socket) {
    found.destroy();
    return undefined;
  }
  if (identify(path) === left) {
    renameSync(permit, path);
    return found;
  }
  rmSync(permit, { force: true });
  found.close();
  return undefined;
}

/** A deleted file's number goes to the next one. A socket is never written to: its time is that of its birth. */
function identify(path: string): string | undefined {
  const file = statSync(path, { throwIfNoEntry: false, bigint: true });
  return file && `instance-${file.ino}-${file.mtimeNs}`;
}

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
async function listen(path: string, onOther: (commandLine: string[]) => void): Promise<Server | undefined> {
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
  // The socket gets its name only when it already listens, and only if the name is free: no start sees a half-made one.
  const draft = `${path}.${randomBytes(4).toString('hex')}`;
  await withAddress(
    draft,
    (address) =>
      new Promise<void>((resolve, reject) => {
        server.once('error', reject);
        server.listen(address, resolve);
      }),
  );
  try {
    chmodSync(draft, 0o600);
    linkSync(draft, path);
  } catch (error) {
    server.close();
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') return undefined;
    throw error;
  } finally {
    rmSync(draft, { force: true });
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
