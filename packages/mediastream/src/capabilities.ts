import { runSequentially } from '@pelora/async';

import { mediaStreamLogger } from './logger';

/** `mode`: what the camera must be switched to before it takes the value, {focusMode: 'manual'} for example. */
export type AdvancedSettings = Record<string, { value: unknown; mode?: Record<string, unknown> }>;

export function hasCapability(capabilities: object, name: string): boolean {
  return Boolean((capabilities as Record<string, unknown>)[name]);
}

export function hasSomeCapability(track: MediaStreamTrack, names: readonly string[]): boolean {
  const capabilities = track.getCapabilities();
  return names.some((name) => hasCapability(capabilities, name));
}

/** Applies what the camera offers and has set otherwise, one after another. What it refuses is skipped. */
export async function applyAdvancedCapabilities(track: MediaStreamTrack, settings: AdvancedSettings): Promise<void> {
  const capabilities = track.getCapabilities();
  const current = track.getSettings() as Record<string, unknown>;
  const changes = Object.entries(settings)
    .filter(([name, { value }]) => hasCapability(capabilities, name) && current[name] !== value)
    .map(
      ([name, { value, mode }]) =>
        () =>
          track.applyConstraints({ advanced: [{ ...mode, [name]: value }] }),
    );
  const { errors } = await runSequentially(changes);
  if (errors.length > 0) mediaStreamLogger('refused capabilities', errors);
}

export type PanTiltZoomStep = {
  capabilities: { min: number; max: number };
  currentPosition: number;
  panSpeed: number;
  isMoveToLeft: boolean;
};

/** The next position of a camera that moves by one step, within its range. */
export function resolvePanTiltZoomPosition(step: PanTiltZoomStep): number {
  const { capabilities, currentPosition, panSpeed, isMoveToLeft } = step;
  return isMoveToLeft
    ? Math.max(currentPosition - panSpeed, capabilities.min)
    : Math.min(currentPosition + panSpeed, capabilities.max);
}
