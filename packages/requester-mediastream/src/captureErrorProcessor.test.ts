/*
 * Checks which notification a capture failure leads to, and when the callback for an unknown
 * reason runs. Every failure in the table goes through two processors, one whose picture is a
 * device and one whose picture is a screen. The expected kinds depend on the name and message of
 * the failure, so both have to match what captureErrors.ts compares.
 */
import { expect, test, vi } from 'vitest';

import { createCaptureErrorProcessor } from './index';

/**
 * The two busy failures share a name, as do the two refusals: only the message tells them apart.
 * `silent` is a plain `Error`, whose name is `Error`.
 */
const failures = {
  silent: new Error('No answer within the time limit'),
  missing: new DOMException('Requested device not found', 'NotFoundError'),
  busyCamera: new DOMException('Device in use', 'NotReadableError'),
  busyMicrophone: new DOMException('Could not start audio source', 'NotReadableError'),
  refusedBySystem: new DOMException('Permission denied by system', 'NotAllowedError'),
  refused: new DOMException('Permission denied', 'NotAllowedError'),
};

function createProcessor(isScreen: boolean) {
  const notifications = { publish: vi.fn(), clear: vi.fn() };
  const onFailedDueUnknownReason = vi.fn();
  const hasShowScreenShareError = () => isScreen;
  return {
    notifications,
    onFailedDueUnknownReason,
    ...createCaptureErrorProcessor({ notifications, hasShowScreenShareError, onFailedDueUnknownReason }),
  };
}

test.each<{ failure: keyof typeof failures; device: string; screen: string }>([
  { failure: 'silent', device: 'cameraOrMicrophoneError', screen: 'requestedDeviceNotFound' },
  { failure: 'missing', device: 'cameraOrMicrophoneError', screen: 'requestedDeviceNotFound' },
  { failure: 'busyCamera', device: 'notReadableErrorVideo', screen: 'shareScreenSourceNotAvailable' },
  { failure: 'busyMicrophone', device: 'notReadableErrorAudio', screen: 'requestedDeviceNotFound' },
  {
    failure: 'refusedBySystem',
    device: 'permissionDeniedBySystem',
    screen: 'screenRecordingPermissionDeniedBySystem',
  },
  { failure: 'refused', device: 'requestedDeviceNotFound', screen: 'screenRecordingPermissionDenied' },
])('$failure: "$device" for a device, "$screen" for a screen', ({ failure, device, screen }) => {
  const { name } = failures[failure];
  const ofDevice = createProcessor(false);
  ofDevice.processFailedDueCamera(failures[failure]);
  expect(ofDevice.notifications.publish.mock.calls).toEqual([[{ source: 'devices', kind: device, name }]]);
  expect(ofDevice.notifications.clear).not.toHaveBeenCalled();

  const ofScreen = createProcessor(true);
  // The microphone's method is used on purpose of contrast: `hasShowScreenShareError` decides that
  // this is a screen failure, not the method called.
  ofScreen.processFailedDueMic(failures[failure]);
  // A failure with no screen kind of its own, such as `busyMicrophone`, falls back to
  // `requestedDeviceNotFound`, which is published under `devices` even for a screen.
  const source = screen === 'requestedDeviceNotFound' ? 'devices' : 'screenShare';
  expect(ofScreen.notifications.publish.mock.calls).toEqual([[{ source, kind: screen, name }]]);
  // Clearing hides errors of both sources, so done after publishing it would hide the new one as
  // well.
  expect(ofScreen.notifications.clear).toHaveBeenCalledBefore(ofScreen.notifications.publish);
});

test('a refusal is shown, but is no unknown reason', () => {
  const { processFailedDueUnknownReason, notifications, onFailedDueUnknownReason } = createProcessor(false);
  processFailedDueUnknownReason(failures.refused);
  expect(onFailedDueUnknownReason).not.toHaveBeenCalled();
  // `undefined` is read as a failure with an empty name, which isn't `NotAllowedError`: it is
  // published and the callback runs, giving two notifications but one call.
  processFailedDueUnknownReason(undefined);
  expect([notifications.publish.mock.calls.length, onFailedDueUnknownReason.mock.calls.length]).toEqual([2, 1]);
});
