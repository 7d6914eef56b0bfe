import { messagesDescriptors as texts } from '@pelora/translations';

import type { routes as allRoutes } from '../navigation';
import { TOUR_TEST_IDS } from '../test-ids';

/** The screens of the devices section. */
export const createDeviceSettingsMenuItems = (routes: typeof allRoutes) => [
  {
    id: 'camera-settings',
    route: routes.SETTINGS_DEVICES_VIDEO_ROUTE,
    label: texts.cam,
    icon: 'videocam',
    testid: TOUR_TEST_IDS.settings.videoSettingsEntry,
  },
  {
    id: 'audio-settings',
    route: routes.SETTINGS_DEVICES_AUDIO_ROUTE,
    label: texts.voiceAndSound,
    icon: 'headset_mic',
    testid: TOUR_TEST_IDS.settings.audioSettingsEntry,
  },
  { id: 'remote-control', route: routes.REMOTE_CONTROL_ROUTE, label: texts.permissions, icon: 'sync_alt' },
];
