/*
 * Plays a HID headset in memory. Input goes from `press` through a report to the registered
 * listeners; output goes from `sendReport` into `sent`. The two meet when `isConfirming` is true:
 * a report that newly sets the call light brings a hook press back. `opened` only records the last
 * call of `open` or `close`; reports pass whatever it says.
 */
import type { HidCollection, HidDevice, HidInputReport } from '../hid';
import { HeadsetInputUsage, HeadsetOutputUsage } from '../usages';

/**
 * The position of a usage decides its bit, lowest first: REJECT is the fifth in report 1, so 1 <<
 * 4 = 16, as in `Button`. Keep both orders alike.
 */
const oneBitEach = (...usages: number[]) =>
  usages.map((usage) => ({ reportSize: 1, logicalMinimum: 0, logicalMaximum: 1, usages: [usage] }));

/** The bits of the first byte of report 1. */
export const Button = { HOOK: 1, MUTE: 2, LINE_IS_BUSY: 4, FLASH: 8, REJECT: 16 };
/** The bits of the lights. */
export const Light = { CALL: 1, MUTE: 2, RING: 4 };

/** A headset on the desk: `press` plays the user, `sent` holds what its lights were told. */
export class FakeHeadset implements HidDevice {
  opened = false;
  readonly productName = 'Fake headset';
  sent: number[] = [];
  private readonly listeners = new Set<(report: HidInputReport) => void>();
  readonly collections: readonly HidCollection[] = [
    { inputReports: [{ reportId: 9, items: oneBitEach(0x0c_00e9) }] },
    {
      inputReports: [
        {
          reportId: 1,
          items: [
            ...oneBitEach(HeadsetInputUsage.HOOK_SWITCH, HeadsetInputUsage.MUTE, HeadsetInputUsage.LINE_IS_BUSY),
            ...oneBitEach(HeadsetInputUsage.FLASH, HeadsetInputUsage.REJECT),
          ],
        },
      ],
      outputReports: [
        {
          reportId: 3,
          items: oneBitEach(HeadsetOutputUsage.CALL, HeadsetOutputUsage.MUTE, HeadsetOutputUsage.RING),
        },
      ],
    },
  ];

  constructor(
    readonly vendorId: number,
    readonly productId: number,
    /** Answers with its hook switch when its call light goes on. */
    public isConfirming = true,
  ) {}

  get listenerCount(): number {
    return this.listeners.size;
  }

  open(): Promise<void> {
    this.opened = true;
    return Promise.resolve();
  }

  close(): Promise<void> {
    this.opened = false;
    return Promise.resolve();
  }

  sendReport(_reportId: number, [lights = 0]: Uint8Array): Promise<void> {
    // Must be read before the push, or the new byte would be compared with itself. With nothing
    // sent yet it is 0.
    const wasInCall = (this.sent.at(-1) ?? 0) & Light.CALL;
    this.sent.push(lights);
    // Only a change from off to on is confirmed: 2 then 3 presses the hook, 1 then 5 does not. The
    // microtask lets `sendReport` return before the listeners hear the press.
    if (this.isConfirming && lights & Light.CALL && !wasInCall) queueMicrotask(() => this.press(Button.HOOK));
    return Promise.resolve();
  }

  press(...data: number[]): void {
    const report = { reportId: 1, data: new DataView(Uint8Array.from(data).buffer) };
    this.listeners.forEach((listener) => listener(report));
  }

  addEventListener(_type: 'inputreport', listener: (report: HidInputReport) => void): void {
    this.listeners.add(listener);
  }

  removeEventListener(_type: 'inputreport', listener: (report: HidInputReport) => void): void {
    this.listeners.delete(listener);
  }
}
