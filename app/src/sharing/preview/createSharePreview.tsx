/*
 * Binds the stores once and returns a component without properties that draws the share preview.
 * The tile is made outside that component, so its type stays the same between drawings and React
 * keeps what is mounted in it.
 */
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
    // An arrow, so that the mode is read at each call.
    hasCompactOrSuperCompactMode: () => stores.appSettingsState.isCompactOrSuperCompactMode,
  };
  // Read when it is drawn: this file may arrive after the application has ended.
  return () => (
    <ScreenShareMediaContainer {...properties} isAvailablePIP={stores.appState.componentsManager.hasAvailablePIP()} />
  );
}
