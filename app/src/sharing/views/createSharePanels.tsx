/*
 * Makes one component that holds a share panel for the user connection and one for the session
 * connection, each drawn while its call is active.
 */
import { RenderIf } from '@pelora/clients-ui';
import type { ComponentType } from 'react';

import type { ConnectionKind } from '../../connection';
import { takeShareContentInputs } from '../panel/takeShareContentInputs';
import { getConnection, type SharingStores } from '../stores';
import { ShareContentWiring } from './ShareContentWiring';

function createPanel(stores: SharingStores, kind: ConnectionKind): ComponentType {
  // Taken once for each panel and not while drawing: the wiring compares these inputs by identity,
  // and new ones would replace its store.
  const inputs = takeShareContentInputs(stores, kind);
  return () => (
    <RenderIf hasRender={getConnection(stores, kind).state.hasCallActive}>
      <ShareContentWiring {...inputs} />
    </RenderIf>
  );
}

/** One panel for each connection, there for the whole of its call. */
export function createSharePanels(stores: SharingStores): ComponentType {
  // Made outside the returned component, since new component types on each drawing would make
  // React remount both panels.
  const ShareContentForUser = createPanel(stores, 'user');
  const ShareContentForSession = createPanel(stores, 'session');
  return () => (
    <>
      <ShareContentForUser />
      <ShareContentForSession />
    </>
  );
}
