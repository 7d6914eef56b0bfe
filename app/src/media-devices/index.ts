export type * from './contracts';

export { backgroundVideoCatalog } from './background/backgroundVideoCatalog';
export type { ApplicationLifecycle } from './core/coreApi';
export { createMediaDevicesFromCore } from './core/createMediaDevicesFromCore';
export { hasAutoResolution } from './devices/resolutions';
export { readFileAsDataUrl } from './images/readFileAsDataUrl';
export { createHardwareNotificationStore } from './serial-signal/createHardwareNotificationStore';
export { applySizeLimits, createCaptureRequest, DesktopCaptureRequester } from './share/DesktopCaptureRequester';
