/*
 * Maps the public device actions onto the selections in the store. Most of them just change a
 * choice. Choosing a camera with `selectVideoDevice`, or a resolution for it, also restarts the
 * preview, and refreshing is passed to the updater service as the one asynchronous action.
 */
import type { DeviceActions } from '../contracts';
import type { MediaContext } from '../store/context';
import { asyncAction, syncAction, type ActionFactories } from '../store/defineAction';

/**
 * Looked up from the context at each call, so no action holds on to a selection.
 */
const choices = ({ instance }: MediaContext) => instance.systemDevices.userDevices;

export const deviceActions: ActionFactories<DeviceActions> = {
  refreshSystemDevices: asyncAction(({ services }, wanted) => services.devicesUpdaterService.refreshDevices(wanted)),
  selectAudioInputDevice: syncAction((context, id) => choices(context).audioInputDevice.selectDeviceFromId(id)),
  selectVideoDevice: syncAction((context, id) => {
    choices(context).selectVideoDeviceFromId(id);
    // Comes after the choice is stored, so the preview restarts with the new camera in place.
    context.services.videoPreviewService.restart();
  }),
  selectVideoDeviceAsCamera: syncAction((context, id) => {
    choices(context).selectVideoDeviceFromId(id);
    // The camera is set first, so by the time the source becomes "cam" it is already the chosen
    // one. The preview isn't restarted from here.
    choices(context).selectVideoSource('cam');
  }),
  selectVideoResolution: syncAction((context, id) => {
    choices(context).videoDevice.setResolutionFromId(id);
    // As with the camera, the new resolution has to be stored before the restart.
    context.services.videoPreviewService.restart();
  }),
  selectVideoSource: syncAction((context, source) => choices(context).selectVideoSource(source)),
  selectSecondCameraDevice: syncAction((context, id) =>
    choices(context).videoDeviceSecondCamera.selectDeviceFromId(id),
  ),
  selectSecondCameraResolution: syncAction((context, id) =>
    choices(context).videoDeviceSecondCamera.setResolutionFromId(id),
  ),
  setEchoCancellation: syncAction((context, isOn) => choices(context).audioInputDevice.setEchoCancellation(isOn)),
  setNoiseSuppression: syncAction((context, isOn) => choices(context).audioInputDevice.setNoiseSuppression(isOn)),
  setMirrorViewMode: syncAction((context, isOn) => choices(context).videoDevice.setMirrorViewMode(isOn)),
};
