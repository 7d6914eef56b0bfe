/*
 * Drives the headset feature through the store's actions against a fake HID device, with button
 * reports going in and light reports coming out. plugHeadset prepares the devices once, and its
 * start builds a store on them; a second start shares headset and preferences, as after a page
 * reload. Connecting and lighting are asynchronous, so results are mostly polled. Where a test
 * takes the clock, it must also move the time past the pauses itself.
 */
import { Button, FakeHeadset, Light } from '@pelora/hardware-connector/testing';
import { expect, onTestFinished, test, vi } from 'vitest';

import type { HardwareCommand, HardwareDisplayState } from '../contracts';
import { inventDevices } from '../testing/inventDevices';
import { createPreferencesStorage, startMediaDevices, takeClock } from '../testing/startMediaDevices';

/** How long a headset's call buttons rest after a press, and how long its call light outlasts the call. */
const PAUSE = 300;

/** The microphone "Headset" belongs to a supported speakerphone, which the page may use. */
async function plugHeadset() {
  const devices = await inventDevices();
  // Taken before the mock is replaced: the new implementation wraps this one and would call itself
  // if it went through devices.enumerateDevices.
  const list = devices.enumerateDevices.getMockImplementation()!;
  devices.enumerateDevices.mockImplementation(async () => {
    const listed = await list();
    return listed.map((device) =>
      device.label === 'Headset' ? Object.assign(device, { label: 'Jabra SPEAK 510 USB' }) : device,
    );
  });
  const headset = new FakeHeadset(0x0b0e, 0x0420);
  // Without configurable, the deletion at the end of the test would fail and the fake would leak
  // into the next one.
  Object.defineProperty(navigator, 'hid', { configurable: true, value: { getDevices: async () => [headset] } });
  onTestFinished(() => void Reflect.deleteProperty(navigator, 'hid'));
  // Created outside start, so that a second start finds what the first one saved.
  const systemDevicesPreferences = createPreferencesStorage();

  async function start() {
    const { store, actions, state } = await startMediaDevices({ systemDevicesPreferences });
    const owner = Symbol('calls');
    const commands: HardwareCommand[] = [];
    actions.selectAudioInputDevice.execute(devices.idOf('Headset'));
    actions.bindHardwareCommands.execute({ owner, onCommand: (command) => commands.push(command) });
    const sync = () => state.systemDevices.getHardwareSync();
    // Waits until no request is pending, whichever way it ended. A headset that is switched off
    // passes too, on which the restart test relies.
    await expect.poll(sync).toMatchObject({ isSupportedHardware: true, isRequestedHardware: false });
    // Fields left out are false, so show({}) means neither a call nor a ring.
    const show = (display: Partial<HardwareDisplayState>) =>
      actions.updateHardwareDisplay.execute({
        owner,
        state: { isCallActive: false, isRingActive: false, isLockedToggleMute: false, ...display },
      });
    return { store, actions, state, owner, commands, sync, show };
  }
  return { devices, headset, lights: () => headset.sent.at(-1), start };
}

test('the buttons of a headset decline, answer, mute and hang up, and its lights follow', async () => {
  const { headset, lights, start } = await plugHeadset();
  takeClock();
  const { actions, state, commands, sync, show } = await start();
  const isMuted = () => state.systemDevices.getUserMediaSettings().isMutedAudio;
  // Steps over the rest that follows the previous press, so that this one counts. The argument is
  // the full set of buttons in the report, not a change to it.
  const press = (buttons: number) => {
    vi.advanceTimersByTime(PAUSE);
    headset.press(buttons);
  };
  expect(sync()).toMatchObject({ isSyncedHardware: true, isAnswerAnIncomingCall: true, isActiveAutoSync: true });

  show({ isRingActive: true });
  await expect.poll(lights).toBe(Light.RING);
  // Both bits arrive in one report, and only the decline may come of it, not an answer as well.
  press(Button.HOOK | Button.REJECT);
  await expect.poll(() => commands).toEqual(['decline']);
  show({});
  await expect.poll(lights).toBe(0);

  show({ isRingActive: true });
  await expect.poll(lights).toBe(Light.RING);
  press(Button.HOOK);
  await expect.poll(() => commands).toEqual(['decline', 'answer']);
  show({ isCallActive: true });
  await expect.poll(lights).toBe(Light.CALL);

  actions.muteAudioFromUser.execute();
  await expect.poll(lights).toBe(Light.CALL | Light.MUTE);
  // HOOK stays set, as leaving it out would hang up. The same report sent twice first lifts the
  // mute that the app has set and then sets it again.
  press(Button.HOOK | Button.MUTE);
  await expect.poll(() => [isMuted(), lights()]).toEqual([false, Light.CALL]);
  press(Button.HOOK | Button.MUTE);
  await expect.poll(() => [isMuted(), lights()]).toEqual([true, Light.CALL | Light.MUTE]);

  // HOOK is gone from the report, which ends the call.
  press(0);
  await expect.poll(() => commands).toEqual(['decline', 'answer', 'hangup']);
  show({});
  // The mute outlives the call, so its light is the one that remains.
  await expect.poll(lights).toBe(Light.MUTE);
});

test('the call light stays on between two calls that follow each other at once', async () => {
  const { headset, lights, start } = await plugHeadset();
  takeClock();
  const { actions, show } = await start();
  show({ isCallActive: true });
  await expect.poll(lights).toBe(Light.CALL);
  // Drops the earlier reports, so that the last check sees only those sent from here on.
  headset.sent = [Light.CALL];

  show({});
  show({ isCallActive: true });
  // An end still pending from show({}) would go out during this step.
  vi.advanceTimersByTime(PAUSE);
  // Causes one more report to wait for; without it, nothing would show that the headset had been
  // served.
  actions.muteAudioFromUser.execute();
  await expect.poll(lights).toBe(Light.CALL | Light.MUTE);
  // Lists each report without the call bit. A lone Light.MUTE, for example, would fail the test.
  expect(headset.sent.filter((sent) => !(sent & Light.CALL))).toEqual([]);
});

test.each(['another microphone', 'the end of its owner', 'a call that it does not confirm', 'the end of the store'])(
  'a headset goes dark and is closed on %s',
  async (cause) => {
    const { devices, headset, lights, start } = await plugHeadset();
    const { store, actions, owner, sync, show } = await start();
    // Lights something first, so that going dark is a visible change.
    actions.muteAudioFromUser.execute();
    await expect.poll(lights).toBe(Light.MUTE);

    if (cause === 'another microphone') actions.selectAudioInputDevice.execute(devices.idOf('Desk'));
    else if (cause === 'the end of its owner') actions.unbindHardwareCommands.execute(owner);
    else if (cause === 'the end of the store') store.destroy();
    else {
      // The call light now goes unconfirmed, and that failure has to close the headset.
      headset.isConfirming = false;
      show({ isCallActive: true });
    }
    await expect.poll(() => [lights(), headset.opened, headset.listenerCount]).toEqual([0, false, 0]);
    if (cause !== 'the end of the store') expect(sync()).toMatchObject({ isNotSyncedHardware: true, isMic: false });
  },
);

test('a headset that the user has switched off stays so after a restart, until it is switched on', async () => {
  const { headset, start } = await plugHeadset();
  const first = await start();
  first.actions.disableHardwareAutoSync.execute();
  await expect.poll(() => headset.opened).toBe(false);
  // Ends the first store, so that the two don't work the same headset.
  first.store.destroy();

  const { actions, sync } = await start();
  expect(sync()).toMatchObject({ isActiveAutoSync: false, devicesWithoutAutoSync: [headset.productName] });
  // start has already waited for the request to settle, so a headset still closed here was left
  // alone.
  expect(headset.opened).toBe(false);
  actions.enableHardwareAutoSync.execute();
  await expect.poll(sync).toMatchObject({ isSyncedHardware: true, devicesWithoutAutoSync: [] });
  expect(headset.opened).toBe(true);
});
