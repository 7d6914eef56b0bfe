/*
 * Tests the store of the camera controls against a fake camera, through its public actions and
 * getters. The fake records which tracks are still live and which constraints were sent, and each
 * test can replace its answer to delay or refuse a track. Timers are faked, so delays pass only
 * through `settle`. Covered are moves and their limits, resets, the joining of quick changes and
 * the release of tracks.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import type { Capabilities, Constraints } from './cameraControls';
import { createExtendedVideoSettingsStore } from './ExtendedVideoSettingsStore';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const range = (min: number, max: number, step = 1) => ({ min, max, step });
/**
 * Even with 0 ms it lets pending promises run, which the asynchronous requests need.
 */
const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

async function createCamera(capabilities: Capabilities, settings: object) {
  // `live` holds the tracks handed out and not yet stopped. `answer` is looked up at each request,
  // so a test may swap it at any time.
  const camera = { live: new Set<MediaStreamTrack>(), sent: [] as Constraints[], answer: () => Promise.resolve() };
  const store = createExtendedVideoSettingsStore({
    coreApi: {
      async requestPanTiltZoomTrack() {
        await camera.answer();
        // A new object for each request lets the set tell tracks apart.
        const track = { getCapabilities: () => capabilities, getSettings: () => settings } as MediaStreamTrack;
        camera.live.add(track);
        return track;
      },
      stopVideoTrack: async (track) => camera.live.delete(track),
      sendVideoConstraints: async (_, constraints) => void camera.sent.push(constraints),
    },
  });
  // The last test destroys its store itself, so `destroy` has to bear a second call.
  onTestFinished(store.destroy);
  // Lets the store's first check for controls finish before the test starts.
  await settle();
  const open = async () => {
    store.executableActions.openVideoConstraints.execute();
    await settle();
  };
  return { camera, open, ...store, actions: store.executableActions };
}

// A move goes 18 on either axis and stops at the end of the range: from 170 and 7, up and right
// would give 188 and 25, and becomes 180 and 10. A move is possible while at least one axis can
// still change. So from the lower left corner up-left works, and down-left doesn't.
test.each([
  { direction: 'left', isMirrored: false, from: [0, 0], to: [-18, 0] },
  { direction: 'left', isMirrored: true, from: [0, 0], to: [18, 0] },
  { direction: 'upRight', isMirrored: false, from: [170, 7], to: [180, 10] },
  { direction: 'upLeft', isMirrored: false, from: [-180, -10], to: [-180, 8] },
  { direction: 'downLeft', isMirrored: false, from: [-180, -10], to: undefined },
  { direction: 'left', isMirrored: true, from: [180, 0], to: undefined },
] as const)(
  '$direction from $from (mirrored: $isMirrored) leads to $to',
  async ({ direction, isMirrored, from, to }) => {
    const capabilities = { pan: range(-180, 180, 0), tilt: range(-10, 10) };
    const { open, state, actions } = await createCamera(capabilities, { pan: from[0], tilt: from[1] });
    await open();
    const move = { direction, isActiveMirrorViewMode: isMirrored };
    expect(actions.movePanTilt.canExecute(move)).toBe(to !== undefined);
    actions.movePanTilt.execute(move);
    const { pan, tilt } = state.getConstraints();
    expect([pan?.value, tilt?.value]).toEqual(to ?? from);
  },
);

test('a camera without 0 in its range is reset to the nearest place', async () => {
  const { open, state, actions } = await createCamera(
    { pan: range(100, 400), tilt: range(-9, -3) },
    { pan: 250, tilt: -5 },
  );
  await open();
  actions.resetPanTilt.execute();
  // 0 lies below 100 to 400 and above -9 to -3, so the nearest ends are 100 and -3. Standing there
  // counts as unchanged.
  expect(state.getConstraints()).toEqual({ pan: { value: 100 }, tilt: { value: -3 } });
  expect(actions.resetPanTilt.canExecute()).toBe(false);
});

test('quick changes of colour are sent once, and the reset hands the white balance back to the camera', async () => {
  const { camera, open, actions } = await createCamera(
    { brightness: range(0, 255), colorTemperature: range(2000, 6000) },
    { brightness: 127, colorTemperature: 3100, whiteBalanceMode: 'continuous' },
  );
  await open();
  // 3100 is not the reset value 4000, yet nothing counts as changed while the white balance is
  // continuous.
  expect(actions.resetColorPaletteConstraints.canExecute()).toBe(false);
  actions.setColorTemperature.execute(5000);
  // The changes come at 0, 200 and 400 ms, each before the pause that triggers sending is over. At
  // 700 ms, 300 after the last one, a single message with 150 has gone out.
  for (const value of [130, 140, 150]) {
    actions.setBrightness.execute(value);
    await settle(200);
  }
  await settle(100);
  actions.resetColorPaletteConstraints.execute();
  await settle(300);
  // The reset goes to the middle of each range: 4000 for 2000 to 6000, and 127 for 0 to 255.
  expect(camera.sent).toEqual([
    { brightness: { value: 150 }, colorTemperature: { value: 5000, mode: { whiteBalanceMode: 'manual' } } },
    { brightness: { value: 127 }, colorTemperature: { value: 4000, mode: { whiteBalanceMode: 'continuous' } } },
  ]);
});

test('a failed request can be tried again, and no track outlives the dialog or the store', async () => {
  const { camera, open, state, actions, destroy } = await createCamera({ zoom: range(1, 4) }, { zoom: 1 });
  // The first check has taken a track and given it back.
  expect([state.hasModalAvailable(), camera.live.size]).toEqual([true, 0]);
  camera.answer = () => Promise.reject(new Error('busy'));
  await open();
  expect(state.hasPanTiltZoomTrackFailed()).toBe(true);

  // The dialog is closed and released while this request is still waiting; the track that arrives
  // after 1000 ms must be stopped and not kept.
  camera.answer = () => new Promise((resolve) => setTimeout(resolve, 1000));
  actions.requestPanTiltZoomTrack.execute();
  actions.closeVideoConstraints.execute();
  actions.releasePanTiltZoomTrack.execute();
  await settle(1000);
  expect([state.getPanTiltZoomTrack(), camera.live.size]).toEqual([undefined, 0]);

  await open();
  await settle(1000);
  actions.releasePanTiltZoomTrack.execute();
  // Releasing doesn't stop the track at once. Destroying the store in that gap must still end it,
  // and nothing may be sent.
  expect(camera.live.size).toBe(1);
  destroy();
  await settle(300);
  expect([camera.live.size, camera.sent]).toEqual([0, []]);
});
