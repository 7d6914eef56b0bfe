import type { HidCollection, HidDevice, HidReport, HidReportItem } from './hid';
import { HeadsetInputUsage, HeadsetOutputUsage } from './usages';

/** Where a signal sits in the reports of a device. All zeros when the device doesn't have it. */
export type InputSignal = {
  reportId: number;
  /** The signal's bit in the first byte, as a mask. */
  bitOffset: number;
  logicalMinimum: number;
  logicalMaximum: number;
};

const USAGES_BY_INPUT = {
  headsetMute: HeadsetInputUsage.HEADSET_MUTE,
  hookSwitch: HeadsetInputUsage.HOOK_SWITCH,
  lineIsBusy: HeadsetInputUsage.LINE_IS_BUSY,
  redial: HeadsetInputUsage.REDIAL,
  programmableButton: HeadsetInputUsage.PROGRAMMABLE_BUTTON,
  mute: HeadsetInputUsage.MUTE,
  reject: HeadsetInputUsage.REJECT,
  flash: HeadsetInputUsage.FLASH,
};

export type InputConfiguration = Record<keyof typeof USAGES_BY_INPUT, InputSignal>;

/** `mute`, `call` and `ring` are the lights' bits; 0 for one that the device doesn't have. */
export type OutputConfiguration = { reportId: number; mute: number; call: number; ring: number };

export type SignalsConfiguration = {
  inputConfiguration: InputConfiguration;
  outputConfiguration: OutputConfiguration;
};

/** Reads from a device's own description where its buttons and lights sit. */
export function parseSignalsConfiguration({ collections }: Pick<HidDevice, 'collections'>): SignalsConfiguration {
  return {
    inputConfiguration: getInputSignalsConfiguration(collections),
    outputConfiguration: getOutputSignalsConfiguration(collections),
  };
}

export function getOutputSignalsConfiguration(collections: readonly HidCollection[]): OutputConfiguration {
  const report = findLightsReport(collections);
  if (!report) throw new Error('failed to create output signals configuration: output report is not found');
  const masks = new Map(findUsages(report).map(({ usage, mask }) => [usage, mask]));
  return {
    reportId: report.reportId ?? 0,
    mute: masks.get(HeadsetOutputUsage.MUTE) ?? 0,
    call: masks.get(HeadsetOutputUsage.CALL) ?? 0,
    ring: masks.get(HeadsetOutputUsage.RING) ?? 0,
  };
}

export function findLightsReport(collections: readonly HidCollection[]): HidReport | undefined {
  const lights = new Set<number>(Object.values(HeadsetOutputUsage));
  return collections
    .flatMap(({ outputReports = [] }) => outputReports)
    .find((report) => findUsages(report).some(({ usage }) => lights.has(usage)));
}

function getInputSignalsConfiguration(collections: readonly HidCollection[]): InputConfiguration {
  const signals = new Map<number, InputSignal>();
  for (const report of collections.flatMap(({ inputReports = [] }) => inputReports))
    for (const { usage, mask, item } of findUsages(report))
      signals.set(usage, {
        reportId: report.reportId ?? 0,
        bitOffset: mask,
        logicalMinimum: item.logicalMinimum ?? 0,
        logicalMaximum: item.logicalMaximum ?? 0,
      });
  const absent: InputSignal = { reportId: 0, bitOffset: 0, logicalMinimum: 0, logicalMaximum: 0 };
  const entries = Object.entries(USAGES_BY_INPUT).map(([name, usage]) => [name, signals.get(usage) ?? absent]);
  return Object.fromEntries(entries) as InputConfiguration;
}

/** The usages of a report in their order, each with its lowest bit. */
function findUsages({ items = [] }: HidReport) {
  const found: { usage: number; mask: number; item: HidReportItem }[] = [];
  let position = 0;
  for (const item of items)
    for (const usage of item.usages ?? []) {
      found.push({ usage, mask: 2 ** position, item });
      position += item.reportSize ?? 1;
    }
  return found;
}
