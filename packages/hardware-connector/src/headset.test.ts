/*
 * Drives `HeadsetConnector` with fake headsets and checks both directions: which light reports the
 * device gets, and which callbacks its buttons cause. `connect` permits a headset, finds it by its
 * microphone label and connects it; from then on `headset.sent` and `events` gather what happens.
 * The clock is fake, so after a press a test must advance it, if only by 0 ms, before it looks at
 * the events. Both records grow until a test empties them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { findSupportedDevice, HeadsetConnector, type HeadsetDeviceState } from './index';
import { Button, FakeHeadset, Light } from './testing/FakeHeadset';

const IDLE = { isCallActive: false, isRingActive: false, isMuted: false };
const JABRA = 0x0b0e;
const [YAMAHA, LOGITECH, ROCWARE] = [0x0499, 0x046d, 0x2e7e];

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * Must run before `findSupportedDevice`, which looks through the permitted devices. A second call
 * replaces the earlier list.
 */
function permit(...devices: FakeHeadset[]) {
  vi.stubGlobal('navigator', { hid: { getDevices: () => Promise.resolve(devices) } });
}

/** Connects the headset and takes down what it makes the client do. */
async function connect(label: string, headset: FakeHeadset, state: Partial<HeadsetDeviceState> = {}) {
  permit(headset);
  const connector = new HeadsetConnector();
  const events: string[] = [];
  await connector.connect(await findSupportedDevice(label), {
    deviceState: { ...IDLE, ...state },
    isLockedToggleMute: false,
    subscriptions: {
      onAnswerIncomingCall: () => events.push('answer'),
      onRejectIncomingCall: () => events.push('reject'),
      onEndCall: () => events.push('end'),
      onPhoneMute: (isMuted) => events.push(isMuted ? 'mute' : 'unmute'),
    },
  });
  // Drops the reports sent while connecting, so that a test sees just those it causes itself.
  headset.sent = [];
  return { connector, events };
}

type Model = {
  label: string;
  ids: [vendorId: number, productId: number];
  /** Lights of a ringing call. */
  ringing: number[];
  /** What the hook does while it rings: lifted, and laid down. */
  lifted: string[];
  /**
   * Expected when a report with no button follows a new `startRing`.
   */
  laidDown: string[];
  /** Lights when a call begins and is muted. */
  muted: number[];
  /** What the hook does when it is laid down during a call. */
  hungUp: string[];
};

const { CALL, MUTE, RING } = Light;
/**
 * Each entry of `ringing` and `muted` is one report, and a sum stands for lights that are on
 * together. So `muted` expects two reports: first the call alone, then the call with mute.
 */
const jabra = {
  ringing: [RING],
  lifted: ['answer'],
  laidDown: ['reject'],
  muted: [CALL, CALL + MUTE],
  hungUp: ['end'],
};
/**
 * Here the hook answers in both directions.
 */
const yamaha = { ...jabra, laidDown: ['answer'] };
/**
 * Two rows may share a label and differ only in product id. For the Zone Receiver the hook causes
 * no event, and call and mute are expected in a single report.
 */
const models: Model[] = [
  { ...jabra, label: 'Jabra SPEAK 410 USB', ids: [JABRA, 0x0410] },
  { ...jabra, label: 'Jabra SPEAK 410 USB', ids: [JABRA, 0x0412] },
  { ...jabra, label: 'Jabra Speak 510 USB', ids: [JABRA, 0x0420] },
  { ...yamaha, label: 'Yamaha YVC-200', ids: [YAMAHA, 0x402d] },
  { ...yamaha, label: 'Yamaha YVC-300', ids: [YAMAHA, 0x4023] },
  { ...yamaha, label: 'Yamaha YVC-330', ids: [YAMAHA, 0x4037] },
  { ...yamaha, label: 'Yamaha YVC-1000', ids: [YAMAHA, 0x4021] },
  { ...yamaha, label: 'Headset (Logi Dock)', ids: [LOGITECH, 0x0898], ringing: [] },
  {
    label: 'Zone Receiver',
    ids: [LOGITECH, 0x0a90],
    ringing: [],
    lifted: [],
    laidDown: [],
    muted: [CALL + MUTE],
    hungUp: [],
  },
  { ...jabra, label: 'ROCWARE RC10', ids: [ROCWARE, 0x0c29], ringing: [], muted: [CALL, CALL + MUTE] },
];

test.each(models)('$label ($ids): buttons and lights follow the call', async (model) => {
  const headset = new FakeHeadset(...model.ids);
  const { connector, events } = await connect(model.label, headset);
  await connector.startRing();
  expect(headset.sent).toEqual(model.ringing);
  headset.press(Button.HOOK, 0);
  await vi.advanceTimersByTimeAsync(300);
  // `splice(0)` also empties the list, so the next check sees only newer events.
  expect(events.splice(0)).toEqual(model.lifted);

  // Rings anew, so that the hook is laid down during a ring too.
  await connector.startRing();
  headset.press(0, 0);
  await vi.advanceTimersByTimeAsync(300);
  expect(events.splice(0)).toEqual(model.laidDown);

  await connector.stopRing();
  // The reports up to the end of the ring don't belong to the call's lights.
  headset.sent = [];
  await connector.startCall();
  await connector.mute();
  expect(headset.sent).toEqual(model.muted);
  await vi.advanceTimersByTimeAsync(300);
  // The call is muted by now, so this press is told as 'unmute'. The hook is then laid down twice,
  // at once and 300 ms later, yet at most one 'end' may come of it.
  headset.press(Button.MUTE + Button.HOOK, 0);
  headset.press(0, 0);
  await vi.advanceTimersByTimeAsync(300);
  headset.press(0, 0);
  await vi.advanceTimersByTimeAsync(0);
  expect(events).toEqual(['unmute', ...model.hungUp]);

  headset.sent = [];
  await connector.disconnect();
  // One last report puts out all lights, and neither an open device nor a listener may stay
  // behind.
  expect([headset.sent, headset.opened, headset.listenerCount]).toEqual([[0], false, 0]);
});

test('a Jabra hook that lies down rejects a ringing call', async () => {
  const headset = new FakeHeadset(JABRA, 0x0420);
  const { events } = await connect('Jabra SPEAK 510', headset, { isRingActive: true });
  // With 0 as the second argument the same button answers the call, as the model test shows.
  headset.press(Button.HOOK, 1);
  await vi.advanceTimersByTimeAsync(0);
  expect(events).toEqual(['reject']);
});

test('a mute press that may not count is undone on the device', async () => {
  const headset = new FakeHeadset(LOGITECH, 0x0a90);
  const { connector, events } = await connect('Zone Receiver', headset);
  headset.press(Button.MUTE);
  await vi.advanceTimersByTimeAsync(0);
  // Without a call the client hears nothing. The device gets its mute light and then loses it
  // again, which brings it back to the client's state.
  expect([events, headset.sent]).toEqual([[], [MUTE, 0]]);
  await connector.startCall();
  await connector.setIsLockedToggleMute(true);
  headset.sent = [];
  headset.press(Button.MUTE);
  await vi.advanceTimersByTimeAsync(0);
  // The same during a locked call, where the call's light stays on: first both lights, then the
  // call alone.
  expect([events, headset.sent]).toEqual([[], [CALL + MUTE, CALL]]);
});

// The empty report between the two mute presses follows too quickly to end the call; the one after
// 300 ms does end it. Both mute presses count, though no time lies between them.
test('one press counts once, but a mute press always', async () => {
  const headset = new FakeHeadset(YAMAHA, 0x402d);
  const { connector, events } = await connect('Yamaha YVC-200', headset, { isCallActive: true });
  headset.press(Button.MUTE);
  headset.press(0);
  headset.press(Button.MUTE);
  await vi.advanceTimersByTimeAsync(300);
  headset.press(0);
  await vi.advanceTimersByTimeAsync(0);
  expect(events).toEqual(['mute', 'unmute', 'end']);
  await connector.disconnect();
});

test('one mute press is one change, also when the client answers it at once', async () => {
  const headset = new FakeHeadset(LOGITECH, 0x0898);
  permit(headset);
  const connector = new HeadsetConnector();
  // Calls the connector from within its own callback; that must not come back as a second mute
  // event.
  const onPhoneMute = vi.fn((isMuted: boolean) => void (isMuted ? connector.mute() : connector.unmute()));
  const subscriptions = { onAnswerIncomingCall() {}, onRejectIncomingCall() {}, onEndCall() {}, onPhoneMute };
  await connector.connect(await findSupportedDevice('Logi'), {
    deviceState: IDLE,
    isLockedToggleMute: false,
    subscriptions,
  });
  headset.press(Button.MUTE);
  await vi.advanceTimersByTimeAsync(0);
  // There is no call here, and still this model's mute press counts, unlike the Zone Receiver's.
  expect([onPhoneMute.mock.calls, headset.sent.at(-1)]).toEqual([[[true]], MUTE]);
});

test('a call that the device does not confirm fails, whatever was asked for after it', async () => {
  const headset = new FakeHeadset(JABRA, 0x0420, false);
  const { connector } = await connect('Jabra SPEAK 510', headset);
  // Both outcomes are collected before the clock moves, so the rejection has a handler when it
  // comes. The 1000 ms are the whole limit for a confirmation.
  const outcome = Promise.allSettled([connector.startCall(), connector.stopRing()]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(await outcome).toMatchObject([
    { status: 'rejected', reason: { message: 'Device is not received confirm signal' } },
    { status: 'fulfilled' },
  ]);
});

// Both delays lie within the 1000 ms limit, so the connector is let go before the missing
// confirmation can fail it.
test.each([0, 500])('a headset let go %i ms after it began to connect can be connected anew', async (delay) => {
  const headset = new FakeHeadset(JABRA, 0x0420, false);
  permit(headset);
  const found = await findSupportedDevice('Jabra SPEAK 510');
  const connector = new HeadsetConnector();
  const onEndCall = vi.fn();
  const subscriptions = { onAnswerIncomingCall() {}, onRejectIncomingCall() {}, onPhoneMute() {}, onEndCall };
  const options = { deviceState: { ...IDLE, isCallActive: true }, isLockedToggleMute: false, subscriptions };
  const first = connector.connect(found, options);
  if (delay) await vi.advanceTimersByTimeAsync(delay);
  await connector.disconnect();
  // The interrupted attempt has to resolve; a rejection would fail the test here.
  await first;
  // With no delay there may have been no report yet, which counts as lights out. A timer count of
  // 0 shows that no time limit is left running.
  expect([headset.sent.at(-1) ?? 0, headset.opened, headset.listenerCount, vi.getTimerCount()]).toEqual([
    0,
    false,
    0,
    0,
  ]);
  await expect(connector.mute()).rejects.toThrow('device is not connected');

  headset.isConfirming = true;
  await connector.connect(found, options);
  headset.press(0);
  await vi.advanceTimersByTimeAsync(0);
  // A listener left over from the first attempt would make this two calls.
  expect(onEndCall).toHaveBeenCalledTimes(1);
});

test('a device that takes no more reports holds nothing up', async () => {
  const headset = new FakeHeadset(LOGITECH, 0x0898);
  const { connector, events } = await connect('Logi', headset);
  // Replaced only after connecting, so every later report stays pending forever.
  headset.sendReport = () => new Promise(() => {});
  const muted = connector.mute();
  headset.press(Button.MUTE);
  // The clock has to move before `muted` is awaited: on a fake clock no time limit would run out
  // by itself. The same holds for the disconnect below.
  await vi.advanceTimersByTimeAsync(2000);
  await muted;
  expect(events).toEqual(['unmute']);
  const disconnected = connector.disconnect();
  await vi.advanceTimersByTimeAsync(2000);
  await disconnected;
  expect(headset.opened).toBe(false);
});

// The first label matches no model. The others do, but the permitted device has another product
// id, or there is none at all.
test.each([
  { label: 'Built-in microphone', devices: [], message: 'Device Built-in microphone is not supported' },
  { label: 'Logitech BRIO', devices: [new FakeHeadset(LOGITECH, 1)], message: 'No HID permissions' },
  { label: 'Jabra SPEAK 410', devices: [], message: 'No HID permissions' },
])('no headset for "$label": $message', async ({ label, devices, message }) => {
  permit(...devices);
  await expect(findSupportedDevice(label)).rejects.toThrow(message);
});

test('of two models with one name the permitted one is found', async () => {
  const headset = new FakeHeadset(JABRA, 0x0412);
  // The first device has the right product id under another vendor, so both numbers must match.
  // The label is in lower case, which must not matter.
  permit(new FakeHeadset(LOGITECH, 0x0412), headset);
  const { hidDevice, deviceConfiguration } = await findSupportedDevice('jabra speak 410 usb');
  expect([hidDevice, deviceConfiguration.productId]).toEqual([headset, 0x0412]);
});
