/*
 * Makes the browser calls for one camera. It opens a further track of the same device with pan,
 * tilt and zoom requested, stops such a track and sends it constraints. The track given at
 * creation serves only to identify the device and its size; the other two methods work on the
 * track they are passed.
 */
import { createDebugLogger } from '@pelora/features';
import { applyAdvancedCapabilities, hasSomeCapability, stopTrack } from '@pelora/mediastream';

import { type Constraints, CONTROLS } from './cameraControls';

/** Bound to one camera. */
export type ExtendedVideoSettingsCoreApi = {
  /** Rejects for a camera without any control. */
  requestPanTiltZoomTrack(): Promise<MediaStreamTrack>;
  stopVideoTrack(track: MediaStreamTrack): Promise<unknown>;
  sendVideoConstraints(track: MediaStreamTrack, constraints: Constraints): Promise<void>;
};

const debug = createDebugLogger('requestVideoTrackWithPanTiltZoomPermissions');

/** Browsers have called this right by several names. */
const CAMERA_CONTROL = {
  name: 'camera',
  panTiltZoom: true,
  'pan-tilt': true,
  ExposeAllUvcControls: true,
  exposeAllUvcControls: true,
} as const;

async function requestVideoTrackWithPanTiltZoomPermissions(cameraTrack: MediaStreamTrack): Promise<MediaStreamTrack> {
  const { deviceId, width, height } = cameraTrack.getSettings();
  if (!deviceId) throw new Error('Invalid video track: deviceId has not found');
  // The permission's state is only logged; a denial shows up as a failure of the request below.
  debug('panTiltZoomPermissionStatus:', (await navigator.permissions.query(CAMERA_CONTROL)).state);

  try {
    // `exact` ties the request to the same camera, while the bare width and height are only
    // preferences to the browser.
    const video = { width, height, deviceId: { exact: deviceId }, pan: true, tilt: true, zoom: true };
    const stream = await navigator.mediaDevices.getUserMedia({ audio: false, video });
    const track = stream.getVideoTracks()[0]!;
    debug('capabilities', {
      deviceId,
      capabilities: track.getCapabilities(),
      settings: track.getSettings(),
      constraints: track.getConstraints(),
    });
    // A track may be granted by a camera that has none of the controls. It is stopped before the
    // error, or the camera would stay in use with nobody holding the track.
    if (hasSomeCapability(track, CONTROLS)) return track;
    await stopTrack(track);
    throw new Error('Invalid video track: video constraints are not supported');
  } catch (error) {
    debug('error:', error);
    throw error;
  }
}

export const createExtendedVideoSettingsCoreApi = (cameraTrack: MediaStreamTrack): ExtendedVideoSettingsCoreApi => ({
  requestPanTiltZoomTrack: () => requestVideoTrackWithPanTiltZoomPermissions(cameraTrack),
  stopVideoTrack: (track) => stopTrack(track),
  // Leaves out controls without an entry: zoom set and pan undefined sends zoom alone. An entry
  // with the value 0 is an object and is kept.
  sendVideoConstraints: (track, constraints) =>
    applyAdvancedCapabilities(track, Object.fromEntries(Object.entries(constraints).filter(([, value]) => value))),
});
