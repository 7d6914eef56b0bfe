/*
 * Translates the first byte of an input report into one signal. Apart from the headset mute, which
 * goes by range, the byte must equal a known sum of masks exactly, and a combination that isn't
 * listed is UNKNOWN. The checks run in order of precedence, and the first match wins.
 */
import { readByte, type HidInputReport } from './hid';
import type { InputConfiguration, InputSignal } from './signalsConfiguration';

/** What a report of a headset means. */
export const HeadsetSignal = {
  HEADSET_MUTE: 'HEADSET_MUTE',
  MUTE: 'MUTE',
  HOOK_SWITCH: 'HOOK_SWITCH',
  ANSWER: 'ANSWER',
  REJECT: 'REJECT',
  HOOK_OFF: 'HOOK_OFF',
  UNKNOWN: 'UNKNOWN',
} as const;
export type HeadsetSignal = (typeof HeadsetSignal)[keyof typeof HeadsetSignal];

export function getTypeHidSignal(report: HidInputReport, configuration: InputConfiguration): HeadsetSignal {
  const { headsetMute, hookSwitch, mute, lineIsBusy, flash, reject, programmableButton, redial } = configuration;
  const signal = readByte(report, 0);
  /** These signals together make up the byte. One that the device doesn't have is in no report. */
  const isSumOf = (...parts: InputSignal[]) =>
    parts.every(({ bitOffset }) => bitOffset !== 0) &&
    parts.reduce((sum, { bitOffset }) => sum + bitOffset, 0) === signal;
  const isReportOf = ({ bitOffset, reportId }: InputSignal) => bitOffset !== 0 && reportId === report.reportId;

  // Comes first because its range may include 0, which the hook switch would take for HOOK_OFF if
  // both shared a report id.
  if (isReportOf(headsetMute) && isWithin(signal, headsetMute)) return HeadsetSignal.HEADSET_MUTE;
  if (isReportOf(mute) && (isSumOf(mute) || isSumOf(mute, hookSwitch) || isSumOf(mute, hookSwitch, lineIsBusy)))
    return HeadsetSignal.MUTE;
  if (isReportOf(hookSwitch)) {
    if (isSumOf(hookSwitch) || isSumOf(hookSwitch, lineIsBusy) || isSumOf(hookSwitch, lineIsBusy, mute))
      return HeadsetSignal.HOOK_SWITCH;
    if (isSumOf(hookSwitch, flash)) return HeadsetSignal.ANSWER;
    if (isSumOf(hookSwitch, reject) || isSumOf(hookSwitch, programmableButton) || isSumOf(hookSwitch, mute, redial))
      return HeadsetSignal.REJECT;
    if (signal === 0) return HeadsetSignal.HOOK_OFF;
  }
  if (isReportOf(lineIsBusy) && isSumOf(lineIsBusy)) return HeadsetSignal.HOOK_OFF;
  return HeadsetSignal.UNKNOWN;
}

function isWithin(value: number, { logicalMinimum, logicalMaximum }: InputSignal): boolean {
  // Works with the two limits in either order; both ends belong to the range.
  return value >= Math.min(logicalMinimum, logicalMaximum) && value <= Math.max(logicalMinimum, logicalMaximum);
}
