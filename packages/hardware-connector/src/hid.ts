// What this package uses of the browser's access to HID devices, for which TypeScript has no types.

export type HidReportItem = {
  /** Bits of each usage. */
  reportSize?: number;
  logicalMinimum?: number;
  logicalMaximum?: number;
  /** Usage page × 65536 + usage, as the USB HID Usage Tables number them. */
  usages?: readonly number[];
};

export type HidReport = { reportId?: number; items?: readonly HidReportItem[] };

export type HidCollection = { inputReports?: readonly HidReport[]; outputReports?: readonly HidReport[] };

/** `data` doesn't contain the report's id. */
export type HidInputReport = { reportId: number; data: DataView };

export type HidDevice = {
  readonly opened: boolean;
  readonly vendorId: number;
  readonly productId: number;
  readonly productName: string;
  readonly collections: readonly HidCollection[];
  open(): Promise<void>;
  close(): Promise<void>;
  sendReport(reportId: number, data: Uint8Array<ArrayBuffer>): Promise<void>;
  addEventListener(type: 'inputreport', listener: (report: HidInputReport) => void): void;
  removeEventListener(type: 'inputreport', listener: (report: HidInputReport) => void): void;
};

/** The devices that the user has permitted before. Asks for no new permission. */
export async function getPermittedHidDevices(): Promise<readonly HidDevice[]> {
  const { hid } = navigator as { hid?: { getDevices(): Promise<HidDevice[]> } };
  return (await hid?.getDevices()) ?? [];
}

/** The byte at `index`; a report that ends before it has 0 there. */
export function readByte({ data }: HidInputReport, index: number): number {
  return index < data.byteLength ? data.getUint8(index) : 0;
}
