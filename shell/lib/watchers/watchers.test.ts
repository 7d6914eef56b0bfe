/*
 * Exercises the watchers against a fake platform with fake timers, so that each look happens just
 * when a test moves the clock. `open` provides the window, log and mocks, and `watchNetwork` adds
 * a network that a test can alter between looks. Most checks read what was sent to the page on one
 * channel, or the log lines. A timer count of zero shows that the polling has really ended.
 */
import { FakePlatform } from '@pelora/desktop/fake';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { createTrustedIpc } from '../createTrustedIpc';
import { defineSleepEvents, defineSystemWatchers } from './defineSystemWatchers';
import { type CpuTimes, HighLoadChecker } from './HighLoadChecker';
import { defineClearDnsCacheHandler, resolveClearHostResolverCache } from './hostResolverCache';
import { NetworkInterfaceChecker } from './NetworkInterfaceChecker';
import { defineCallStatus } from './preventSleepMode';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function open() {
  const platform = new FakePlatform();
  const window = platform.createWindow({ title: '', width: 1, height: 1, page: {} });
  const lines: string[] = [];
  // All log levels go into one array, so a test sees the order of the lines but not their level.
  const write = (text: string) => void lines.push(text);
  const log = { info: write, warn: write, error: write };
  // Picks by channel because other watchers send as well: the default load checker runs in the
  // network tests too. Only the first value of each message is kept.
  const told = (channel: string) =>
    window.page.sent.filter((message) => message.channel === channel).map(({ values: [value] }) => value);
  const clearHostResolverCache = vi.fn<(reason: string) => void>();
  return { platform, window, lines, log, told, clearHostResolverCache };
}

/** The processors have worked for `busy` and rested for `idle` ms since the last look. */
function createProcessors() {
  // Starts away from zero on purpose: measured against nothing, 500 of 600 ms busy would be 83
  // percent and count as high, while the first look is expected to say false.
  const times: CpuTimes = { user: 500, nice: 0, sys: 0, idle: 100, irq: 0 };
  return {
    pass: (busy: number, idle: number) => {
      times.user += busy / 2;
      times.sys += busy / 2;
      times.idle += idle;
    },
    // A copy is needed because the checker keeps the reading. With the same object, the previous
    // and current times would be equal and the load 0.
    getCpuTimes: () => ({ ...times }),
  };
}

test('the load is told after each look, and is high above 80 percent', async () => {
  const processors = createProcessors();
  const told: boolean[] = [];
  const checker = new HighLoadChecker({ getCpuTimes: processors.getCpuTimes });
  checker.subscribe({ onSuccess: (isHighLoad) => told.push(isHighLoad), onFail: () => expect.unreachable() });
  for (const [busy, idle] of [
    [800, 200],
    [801, 199],
    [0, 0],
    [1000, 0],
  ] as const) {
    // Stops 1 ms short of the next look, so the first look has read the old counters before they
    // move.
    await vi.advanceTimersByTimeAsync(2999);
    processors.pass(busy, idle);
    await vi.advanceTimersByTimeAsync(1);
  }
  // Five answers to four steps, as the first look comes at the start. Then 80 percent is not above
  // the limit, 80.1 is, no time passed counts as 0, and 100 is high.
  expect(told).toEqual([false, false, true, false, true]);
  checker.unsubscribe();
  expect(vi.getTimerCount()).toBe(0);
});

const address = (text: string, internal = false) => ({ mac: '0a', family: 'IPv4' as const, address: text, internal });

function watchNetwork({ isBroken = false } = {}) {
  const client = open();
  // The functions below read this object at every look, so a test changes the network by assigning
  // to its fields.
  const network = {
    isOnline: true,
    table: { lo: [address('127.0.0.1', true)], eth0: [address('10.0.0.1')] },
    isBroken,
  };
  const stop = defineSystemWatchers({
    ...client,
    isOnline: () => network.isOnline,
    networkInterfaceChecker: new NetworkInterfaceChecker({
      isOnline: () => network.isOnline,
      getNetworkInterfaces: () => {
        if (network.isBroken) throw new Error('no table');
        return network.table;
      },
    }),
  });
  return { ...client, network, stop };
}

test('only changes of the network are told, and servers are looked up anew', async () => {
  const { network, told, clearHostResolverCache, stop } = watchNetwork();
  // Covers two intervals in which nothing changes; the state found at the start must not be told.
  await vi.advanceTimersByTimeAsync(6000);
  expect([told('change-network-interfaces'), told('change-network-online-status')]).toEqual([[], []]);

  network.table = { ...network.table, eth0: [address('10.0.0.1'), address('10.0.0.2')] };
  // Two more looks see the new table, but the second is a duplicate, hence a single message with
  // both ids.
  await vi.advanceTimersByTimeAsync(6000);
  expect(told('change-network-interfaces')).toEqual([['eth0-0a-IPv4-10.0.0.1', 'eth0-0a-IPv4-10.0.0.2']]);

  network.isOnline = false;
  await vi.advanceTimersByTimeAsync(3000);
  // The computer is offline by now, and still only the change of interfaces has cleared the cache.
  expect(clearHostResolverCache.mock.calls).toEqual([['network interfaces changed']]);
  network.isOnline = true;
  await vi.advanceTimersByTimeAsync(3000);
  expect(told('change-network-online-status')).toEqual([false, true]);
  expect(clearHostResolverCache).toHaveBeenLastCalledWith('network online status changed to online');
  stop();
  // Counts the timers of both checkers, so the returned function must have stopped the load
  // checker as well.
  expect(vi.getTimerCount()).toBe(0);
});

test('when the first look at the network fails, the first one that succeeds is news', async () => {
  const { network, told, lines } = watchNetwork({ isBroken: true });
  // Moves no time, but lets the rejected first look reach `onFail` before the table recovers.
  await vi.advanceTimersByTimeAsync(0);
  network.isBroken = false;
  await vi.advanceTimersByTimeAsync(3000);
  expect(lines).toContain(
    'failed to request active or default network interface: {"name":"Error","message":"no table"}',
  );
  // `true` is told although the online state never changed: with no first snapshot there was
  // nothing to compare it with.
  expect([told('change-network-interfaces'), told('change-network-online-status')]).toEqual([
    [['eth0-0a-IPv4-10.0.0.1']],
    [true],
  ]);
});

test('watchers that end before their first look is answered stay silent', async () => {
  // Stops in the same turn, while the first snapshot is still awaited; that subscription must then
  // not start its polling.
  watchNetwork().stop();
  await vi.advanceTimersByTimeAsync(0);
  expect(vi.getTimerCount()).toBe(0);
});

test('the page hears of sleep at once, before the cache is cleared', () => {
  const { platform, window, told, clearHostResolverCache } = open();
  defineSleepEvents({ power: platform.power, window, clearHostResolverCache });
  platform.power.emit('suspend');
  expect(told('suspended-to-sleep-mode')).toHaveLength(1);
  platform.power.emit('resume');
  expect(told('resumed-from-sleep-mode')).toHaveLength(1);
  expect(clearHostResolverCache).toHaveBeenCalledWith('resume from sleep mode');
});

test('only the page may have the cache cleared, and a failure is no failure of its request', async () => {
  const { platform, window, lines, log } = open();
  const { page } = window;
  defineClearDnsCacheHandler({ messages: platform.messages, window, log });
  await expect(platform.messages.request({ page, isMainFrame: false }, 'clear-dns-cache')).rejects.toThrow(
    'Blocked DNS cache request from an untrusted renderer',
  );
  // The refused request must not have reached the session.
  expect(platform.callsOf('session.clearHostCache')).toEqual([]);
  // Makes both ways of clearing fail, the page's request and the shell's own call.
  page.session.clearHostCache = () => Promise.reject(new Error('busy'));
  // The bare `await` is itself a check: it would throw if the failure were passed on to the page.
  await platform.messages.request({ page, isMainFrame: true }, 'clear-dns-cache');
  resolveClearHostResolverCache({ window, log })('a change');
  // The call above returns no promise, so this gives its rejection time to be logged.
  await vi.advanceTimersByTimeAsync(0);
  expect(lines).toEqual([
    'Error occurred: {"name":"Error","message":"busy"}',
    'failed to clear host resolver cache: {"name":"Error","message":"busy"}',
  ]);
});

test('the display stays awake during a call, and no blocker is left behind', () => {
  const { platform, window, log } = open();
  const { activeBlockers } = platform.power;
  // Checks the order from within: when the window is shown, the blocker must still be active.
  const showWindow = vi.fn(() => expect(activeBlockers.size).toBe(1));
  const ipc = createTrustedIpc(platform.messages, window, log);
  defineCallStatus({ platform, window, ipc, showWindow });
  const report = (isCallActive: boolean) =>
    platform.messages.receive({ page: window.page, isMainFrame: true }, 'call-status', { isCallActive });
  report(true);
  // A repeated start has to release the earlier blocker first, or two would be active.
  report(true);
  expect(activeBlockers.size).toBe(1);
  report(false);
  expect([activeBlockers.size, showWindow.mock.calls.length]).toEqual([0, 1]);
  report(true);
  window.page.reload();
  // The reload released the blocker, but the count of 1 is still the one from the ended call: the
  // window did not come forward again.
  expect([activeBlockers.size, showWindow.mock.calls.length]).toEqual([0, 1]);
});
