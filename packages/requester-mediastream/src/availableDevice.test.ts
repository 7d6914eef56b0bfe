/*
 * Checks the search for a working microphone against a stubbed `getUserMedia`. Each row gives the
 * listed devices, the current one and those that open; the test then compares the ids tried, in
 * order, with the device selected.
 */
import { afterEach, expect, test, vi } from 'vitest';

import { resolveInitAvailableDevice } from './index';

afterEach(() => void vi.unstubAllGlobals());

// The list is walked from its end: with `c` current, `b` fails and `a` is taken. In the fourth row
// `c` fails and the empty id ends the search, so `a` is never tried though it works.
test.each([
  { devices: ['a', 'b', 'c'], current: 'a', working: ['a', 'b', 'c'], tried: ['c'], found: 'c' },
  { devices: ['a', 'b', 'c'], current: 'c', working: ['a'], tried: ['b', 'a'], found: 'a' },
  { devices: ['a', 'b'], current: 'a', working: [], tried: ['b'], found: undefined },
  { devices: ['a', '', 'c'], current: 'b', working: ['a'], tried: ['c'], found: undefined },
  { devices: ['a', 'b'], current: undefined, working: ['b'], tried: [], found: undefined },
])('of $devices, with $current selected and $working working, it takes $found', async (row) => {
  const tried: string[] = [];
  const tracks = [{ readyState: 'live', stop: vi.fn(() => (tracks[0]!.readyState = 'ended')) }];
  const getUserMedia = ({ audio, video }: { audio: { deviceId: { exact: string } }; video: boolean }) => {
    const { exact } = audio.deviceId;
    tried.push(exact);
    // Asking for video would be refused too, so a success also proves that only audio was
    // requested.
    return !video && row.working.includes(exact)
      ? Promise.resolve({ getTracks: () => tracks })
      : Promise.reject(new Error('Could not start audio source'));
  };
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia } });

  const processSetDevice = vi.fn();
  const hasFound = await resolveInitAvailableDevice({
    type: 'audio',
    getDevices: () => row.devices.map((deviceId) => ({ deviceId })),
    getCurrentDeviceId: () => row.current,
    processSetDevice,
  });
  expect([hasFound, tried]).toEqual([row.found !== undefined, row.tried]);
  expect(processSetDevice.mock.calls).toEqual(row.found ? [[row.found]] : []);
  // The stream opened as a trial is closed again; failed trials have none to close.
  expect(tracks[0]!.stop).toHaveBeenCalledTimes(row.found ? 1 : 0);
});
