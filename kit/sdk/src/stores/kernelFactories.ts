import type { KernelFactories } from '../application/facade/kernelModules';
import { createAppSettingsBindings } from './appSettings/createAppSettingsBindings';
import { createAppSettingsStore } from './appSettings/createAppSettingsStore';
import { createAppStateBinding } from './appState/createAppStateBinding';
import { createAppStateStore } from './appState/createAppStateStore';
import { createIntlStore } from './intl/createIntlStore';
import { createPictureInPictureRequester } from './pictureInPicture/createPictureInPictureRequester';
import { requestPictureInPictureNative } from './pictureInPicture/requestPictureInPictureNative';
import { createRemoteMedia } from './remoteMedia/createRemoteMedia';
import { createVideoPositioning } from './videoPositioning/createVideoPositioning';

/** The kernel's modules as the application runs with them. */
export const kernelFactories = {
  createPictureInPictureRequester,
  requestPictureInPictureNative,
  createAppSettingsBindings,
  createAppStateBinding,
  createIntlStore,
  createAppSettingsStore,
  createVideoPositioning,
  createAppStateStore,
  createRemoteMedia,
} satisfies KernelFactories;
