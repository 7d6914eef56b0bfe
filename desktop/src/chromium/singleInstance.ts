import { randomBytes } from 'node:crypto';
import { chmodSync, closeSync, existsSync, linkSync, openSync, rmSync, statSync } from 'node:fs';
import { connect, createServer, type Server, type Socket } from 'node:net';
import { basename, dirname } from 'node:path';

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
  for (let attempt = 0; attempt < 10; attempt += 1) {
    const before = fileNumber(path);
    const running = before === undefined ? undefined : await reach(path);
    if (running) return { isFirst: false, handOver: (commandLine) => handOver(running, commandLine) };
    // Left behind by a client that was killed, unless somebody else has just cleared it away.
    if (before !== undefined && fileNumber(path) === before) rmSync(path, { force: true });
    const server = await listen(path, onOther);
    if (server) {
      const own = fileNumber(path);
      return {
        isFirst: true,
        release() {
          server.close();
          if (fileNumber(path) === own) rmSync(path, { force: true });
        },
      };
    }
  }
  throw new Error(`Neither this client nor another could take ${path}`);
}

function fileNumber(path: string): number | undefined {
  return statSync(path, { throwIfNoEntry: false })?.ino;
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
    if (existsSync(path)) return undefined;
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
