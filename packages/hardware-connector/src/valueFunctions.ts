import { readByte, type HidInputReport } from './hid';
import type { HeadsetSignal } from './hidSignal';

export type HeadsetDeviceState = { isCallActive: boolean; isRingActive: boolean; isMuted: boolean };

/**
 * What a press means on devices of one maker: of a mute button, whether the sound is off from now on, and of the hook,
 * whether it answers a ringing call or rejects it.
 */
export type GetValueFromHidSignal = (
  report: HidInputReport,
  state: HeadsetDeviceState,
  signal: HeadsetSignal,
) => boolean;

export const getJabraValue: GetValueFromHidSignal = (report, state, signal) => {
  if (signal === 'MUTE') return !state.isMuted;
  return signal === 'HOOK_SWITCH' && readByte(report, 1) === 0;
};

export const getLogitechValue: GetValueFromHidSignal = (report, state, signal) => {
  if (signal === 'MUTE') return !state.isMuted;
  if (signal === 'HEADSET_MUTE') return readByte(report, 5) !== 0;
  return (signal === 'HOOK_SWITCH' || signal === 'HOOK_OFF') && state.isRingActive;
};

export const getYamahaValue: GetValueFromHidSignal = (_report, state, signal) => {
  if (signal === 'MUTE') return !state.isMuted;
  return (signal === 'HOOK_SWITCH' || signal === 'HOOK_OFF') && state.isRingActive;
};

export const getRocwareValue: GetValueFromHidSignal = (_report, state, signal) => {
  if (signal === 'MUTE') return !state.isMuted;
  return signal === 'HOOK_SWITCH' && state.isRingActive;
};
