import { closeSync, mkdirSync, mkdtempSync, openSync, readdirSync, renameSync, rmSync } from 'node:fs';
import { connect, createServer, type Socket } from 'node:net';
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
 * Claims the folder at `path`, which must be the user's own. It holds the socket of the running client, and nothing else.
 * `onOther` gets the command line of each later start.
 */
export async function claimInstance(path: string, onOther: (commandLine: string[]) => void): Promise<Instance> {
  const toSecond = (running: Socket): Instance => ({
    isFirst: false,
    handOver: (commandLine) => handOver(running, commandLine),
  });
  // A client of an earlier version, which may still run in the tray, has its socket beside the folder.
  const earlier = join(dirname(path), 'instance');
  const runningEarlier = await reach(earlier);
  if (runningEarlier) return toSecond(runningEarlier);
  rmSync(earlier, { force: true });

  mkdirSync(path, { recursive: true });
  for (;;) {
    const [found] = readdirSync(path);
    if (found) {
      const running = await reach(join(path, found));
      if (running) return toSecond(running);
      // Left behind by a client that was killed. No other start's socket ever has this name.
      rmSync(join(path, found), { force: true });
    }
    const release = await takeFolder(path, onOther);
    if (release) return { isFirst: true, release };
  }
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

/** Gives what ends the claim, or nothing when another start was quicker. */
async function takeFolder(path: string, onOther: (commandLine: string[]) => void): Promise<(() => void) | undefined> {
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
  // A folder can take the place of another only while that one is empty, so only one start succeeds, and none sees a socket
  // that doesn't listen yet.
  const draft = mkdtempSync(`${path}-`);
  const name = basename(draft);
  try {
    await withAddress(
      join(draft, name),
      (address) =>
        new Promise<void>((resolve, reject) => {
          server.once('error', reject);
          server.listen(address, resolve);
        }),
    );
    renameSync(draft, path);
  } catch (error) {
    server.close();
    rmSync(draft, { recursive: true });
    if (['ENOTEMPTY', 'EEXIST'].includes((error as NodeJS.ErrnoException).code ?? '')) return undefined;
    throw error;
  }
  // The client doesn't live on for its socket alone.
  server.unref();
  return () => {
    // In this order: whoever finds a socket that nobody answers takes the client for killed.
    rmSync(join(path, name), { force: true });
    server.close();
  };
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
