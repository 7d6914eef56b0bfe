import type { ComponentType } from 'react';

import { createVideoPositioningSmart } from '../../in-call';
import type { SharingStores } from '../stores';
import { ScreenShareMediaContainer } from './ScreenShareMediaContainer';

type Stores = SharingStores & {
  application: Parameters<typeof createVideoPositioningSmart>[0];
  hasActiveShare: () => boolean;
};

export function createSharePreview(stores: Stores): ComponentType {
  const properties = {
    store: stores.mediaDevicesStore,
    hasActiveShare: stores.hasActiveShare,
    actionsOrchestrator: stores.actionsOrchestrator,
    Tile: createVideoPositioningSmart(stores.application),
    requestPictureInPicture: stores.remoteMediaStore.requestPictureInPicture,
    isAvailablePIP: stores.appState.componentsManager.hasAvailablePIP(),
    hasCompactOrSuperCompactMode: () => stores.appSettingsState.isCompactOrSuperCompactMode,
  };
  return () => <ScreenShareMediaContainer {...properties} />;
}
