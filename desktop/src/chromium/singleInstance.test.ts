/*
 * Checks that of several starts on one path a single one becomes the first, and that the others
 * can hand it their command lines. A test claims the path, lets a second start hand over to the
 * first, and releases it so that the place is free again. Real sockets and files in a temporary
 * folder are used, made anew for each test. Failures of the disk are played by replacing functions
 * of `fs` and `net`, which have to be put back afterwards.
 */
import { once } from 'node:events';
import fs, { existsSync, linkSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { connect, createServer, Server, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import { claimInstance, type Instance } from './singleInstance';

/** A busy machine takes its time. */
const eventually = (check: () => unknown) => vi.waitFor(check, { timeout: 20_000 });

let folder = '';
let path = '';
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'instance-'));
  path = join(folder, 'running');
});
afterEach(() => rmSync(folder, { recursive: true }));

/** Whatever a client killed now has left: nobody answers there. */
function leaveSocket() {
  mkdirSync(path);
  writeFileSync(join(path, 'socket'), '');
}

/**
 * Only the first has something to release, so this can be called on whatever a claim returned.
 */
const release = (instance: Instance) => instance.isFirst && instance.release();

test('a second start hands its command line to the first and finds the place free once that has ended', async () => {
  const received: string[][] = [];
  const first = await claimInstance(path, (commandLine) => received.push(commandLine));
  const second = await claimInstance(path, () => {});
  // Besides failing the test, this tells the type checker that `handOver` exists below.
  if (second.isFirst) throw new Error('Both think they are the first');
  await second.handOver(['client', 'pelora://7701@conf.example.org']);
  // The callback runs at the receiving end, so the test polls for it instead of expecting it to
  // have run once `handOver` resolves.
  await eventually(() => expect(received).toEqual([['client', 'pelora://7701@conf.example.org']]));
  release(first);
  const third = await claimInstance(path, () => {});
  expect([third.isFirst, readdirSync(path).length]).toEqual([true, 2]);
  release(third);
});

test('what a killed client left behind keeps nobody out', async () => {
  leaveSocket();
  const next = await claimInstance(path, () => {});
  expect(next.isFirst).toBe(true);
  release(next);
});

test('a full disk, where no folder can be made, keeps nobody out', async () => {
  // Leaves the folder in place, because the refusal below lets calls for existing paths pass and
  // throws for new ones.
  release(await claimInstance(path, () => {}));
  const refuse = (wanted: unknown) => {
    if (!existsSync(String(wanted))) throw new Error('ENOSPC');
    return '';
  };
  vi.spyOn(fs, 'mkdirSync').mockImplementation(refuse);
  vi.spyOn(fs, 'mkdtempSync').mockImplementation(refuse);
  onTestFinished(() => {
    vi.restoreAllMocks();
    syncBuiltinESMExports();
  });
  // The spies change the default export of `fs` alone. This carries them over to the named
  // imports, and the same call after the restoring takes them out again.
  syncBuiltinESMExports();
  const next = await claimInstance(path, () => {});
  expect(next.isFirst).toBe(true);
  release(next);
});

test('a home folder without hard links keeps nobody out', async () => {
  vi.spyOn(fs, 'linkSync').mockImplementation(() => {
    throw new Error('EPERM');
  });
  onTestFinished(() => {
    vi.restoreAllMocks();
    syncBuiltinESMExports();
  });
  syncBuiltinESMExports();
  const first = await claimInstance(path, () => {});
  const second = await claimInstance(path, () => {});
  expect([first.isFirst, second.isFirst]).toEqual([true, false]);
  if (!second.isFirst) await second.handOver(['client']);
  release(first);
});

test('a home folder that holds no sockets keeps nobody out, and lets no second client run', async () => {
  // Keeps whatever goes to the session's runtime folder inside the temporary one.
  vi.stubEnv('XDG_RUNTIME_DIR', join(folder, 'session'));
  const listen = Server.prototype.listen;
  vi.spyOn(Server.prototype, 'listen').mockImplementation(function (this: Server, ...values: unknown[]) {
    // Addresses under `path` are refused, while any other reaches the real `listen`.
    if (!String(values[0]).startsWith(path)) return Reflect.apply(listen, this, values) as Server;
    // A real server reports this by an event after `listen` has returned. Emitted at once, the
    // error could come before the caller has a listener for it.
    queueMicrotask(() => this.emit('error', Object.assign(new Error('refused'), { code: 'EPERM' })));
    return this;
  });
  onTestFinished(() => {
    vi.restoreAllMocks();
    vi.unstubAllEnvs();
  });
  const first = await claimInstance(path, () => {});
  const second = await claimInstance(path, () => {});
  expect([first.isFirst, second.isFirst]).toEqual([true, false]);
  if (!second.isFirst) await second.handOver(['client']);
  release(first);
});

test('a start that looked before a newer client came is not the first beside it', async () => {
  const newer = createServer((connection) => connection.end()).listen(join(folder, 'newer'));
  onTestFinished(() => void newer.close());
  await once(newer, 'listening');
  // Not awaited on purpose: the claim runs up to its first wait, by which time it must have made
  // the folder, since the link goes there. The newer client's live socket then appears as `2`
  // before the claim can go on.
  const slow = claimInstance(path, () => {});
  linkSync(join(folder, 'newer'), join(path, '2'));
  expect((await slow).isFirst).toBe(false);
});

test('a start ends where no number can be taken', async () => {
  mkdirSync(path);
  // Above 2 ** 53 a double can't hold each whole number, so adding 1 changes nothing. The claim
  // has to fail rather than try the same number for ever.
  writeFileSync(join(path, String(2 ** 53)), ''); // the next one is the same
  await expect(claimInstance(path, () => {})).rejects.toThrow('could take');
});

test.each(['instance', 'running/running-A1b2C3'])('an earlier version that runs at %s is the first', async (place) => {
  mkdirSync(path);
  // This server closes each connection without reading or answering, and `handOver` has to resolve
  // all the same.
  const earlier = createServer((connection) => connection.end()).listen(join(folder, place));
  await once(earlier, 'listening');
  const second = await claimInstance(path, () => {});
  expect(second.isFirst).toBe(false);
  if (!second.isFirst) await second.handOver(['client']);
  earlier.close();
  const next = await claimInstance(path, () => {});
  expect(next.isFirst).toBe(true);
  release(next);
});

test('a running client that stands still is waited for 5 s', async () => {
  const connections: Socket[] = [];
  // Accepts connections but never reads from them. They are collected because `close` doesn't end
  // those still open.
  const still = createServer({ pauseOnConnect: true }, (connection) => connections.push(connection));
  mkdirSync(path);
  still.listen(join(path, 'socket'));
  onTestFinished(() => {
    for (const connection of connections) connection.destroy();
    still.close();
  });
  await new Promise((resolve) => {
    still.once('listening', resolve);
  });
  const second = await claimInstance(path, () => {});
  if (second.isFirst) throw new Error('The other one is still there');
  // Only now, so that the claim above ran on real time. `setImmediate` stays real, as it is needed
  // below.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const settled = vi.fn();
  // The wait has to be started within this call: the clock is moved right after it, and a timer
  // set later would not be due at 4999 + 1 ms.
  const handedOver = second.handOver(['client']).finally(settled);
  vi.advanceTimersByTime(4999);
  // Gives promise callbacks a turn, so that a hand-over settled too early would show.
  await new Promise((resolve) => {
    setImmediate(resolve);
  });
  expect(settled).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  await expect(handedOver).rejects.toThrow('stands still');
});

test('a start that gave up waiting gets nothing done any more', async () => {
  const received = vi.fn();
  const first = await claimInstance(path, received);
  const impatient = connect(join(path, readdirSync(path)[0]!));
  // The text is complete when the connection is destroyed, so complete JSON alone must not make
  // the first act on it.
  impatient.write(JSON.stringify(['client', 'pelora://3001']), () => impatient.destroy());
  const second = await claimInstance(path, () => {});
  await (second.isFirst || second.handOver(['client']));
  await eventually(() => expect(received).toHaveBeenCalled());
  // One call with one argument: the command line of the second start, and nothing from the one
  // that left.
  expect(received.mock.calls).toEqual([[['client']]]);
  release(first);
});

test('a long path serves as well', async () => {
  // With 120 characters in one folder name the path exceeds what a Unix socket address holds,
  // which is little more than 100 bytes.
  const long = join(folder, 'x'.repeat(120));
  mkdirSync(long);
  path = join(long, 'running');
  const received = vi.fn();
  const first = await claimInstance(path, received);
  const second = await claimInstance(path, () => {});
  if (second.isFirst) throw new Error('Both think they are the first');
  await second.handOver(['client']);
  await eventually(() => expect(received).toHaveBeenCalledWith(['client']));
  release(first);
  // Whatever was used to get round the length must not be left beside the folder.
  expect(readdirSync(long)).toEqual(['running']);
});

test.each(['an empty folder', "a killed client's"])(
  'of many starts at once in %s exactly one is the first',
  async (place) => {
    if (place !== 'an empty folder') leaveSocket();
    const instances = await Promise.all(Array.from({ length: 8 }, () => claimInstance(path, () => {})));
    expect(instances.filter(({ isFirst }) => isFirst)).toHaveLength(1);
    // The others hand over while the first still runs, so the release has to wait for all of them.
    await Promise.all(instances.map(async (instance) => instance.isFirst || instance.handOver([])));
    instances.forEach(release);
    // One number is left whatever the folder held at the start, so the dead `socket` has been
    // cleared away too.
    expect(readdirSync(folder, { recursive: true })).toEqual(['running', 'running/1']);
  },
);

test('a folder that can not be written fails instead of letting two clients run', async () => {
  // A file as the parent makes the folder impossible, and unlike on the full disk above there is
  // none from before.
  writeFileSync(join(folder, 'file'), '');
  await expect(claimInstance(join(folder, 'file/running'), () => {})).rejects.toThrow('ENOTDIR');
});
