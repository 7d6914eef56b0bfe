/*
 * Connects the in-call views, the footer, the workspace, its top, its bottom and the floating
 * banner, to the app's stores. Every factory first turns the parts into the stores object through
 * takeStores and then returns a component that closes over it. That object is therefore built once
 * per factory call and stays the same between renders.
 */
import type { ComponentType } from 'react';

import { createPrepareNumber } from '../../contacts';
import {
  CallActionsFooter,
  createVideoPositioningSmart,
  type FooterSlots,
  type HeaderSlots,
  InCallHeader,
  type InCallStores,
  SpectatorBannerContent,
  type WhiteboardSlots,
  WorkspaceBottomContent,
  WorkspaceContent,
  type WorkspaceLayerSlots,
} from '../../in-call';
import type { FooterProps } from '../../layout';
import type { Needs } from '../parts';

/**
 * Leaves out the two members that takeStores makes itself, so callers can't be asked for them.
 */
type InCallNeeds = Needs<
  | Exclude<keyof InCallStores, 'setAutoPictureInPictureTarget' | 'getContactName'>
  | 'shellApi'
  | 'contactsStore'
  | 'addressBookStore'
>;

function takeStores(parts: InCallNeeds): InCallStores {
  const { shellApi, contactsStore, addressBookStore, connectionSettingsStore, userConnectionStateStore } = parts;
  // The two members after the spread are derived here. The picture-in-picture target is undefined
  // in a mocked shell, so views must allow for its absence.
  return {
    ...parts,
    setAutoPictureInPictureTarget: shellApi.isMocked ? undefined : shellApi.sendAutoPictureInPictureTarget,
    // The server URL and IP are read at each lookup, so number preparation follows a change of
    // server. Contacts take precedence, and the address book is asked only when they have no
    // match. With no match in either the name is undefined.
    getContactName(number) {
      const prepareNumber = createPrepareNumber({
        serverUrl: connectionSettingsStore.sipServerUrl,
        sipServerIp: userConnectionStateStore.state.getSipServerIp(),
      });
      const contact =
        contactsStore.getContactByNumber(number, { prepareNumber }) ??
        addressBookStore.getContactByNumber(number, { prepareNumber });
      return contact?.name;
    },
  };
}

export function createFooter(parts: InCallNeeds, slots: FooterSlots): ComponentType<FooterProps> {
  const stores = takeStores(parts);
  return (callbacks) => <CallActionsFooter stores={stores} slots={slots} callbacks={callbacks} />;
}

export function createWorkspace(parts: InCallNeeds & Needs<'application'>, slots: WorkspaceLayerSlots): ComponentType {
  const stores = takeStores(parts);
  // Created outside the returned component: a new Tile type on each render would make React
  // remount the videos.
  const Tile = createVideoPositioningSmart(parts.application);
  return () => <WorkspaceContent stores={stores} slots={slots} Tile={Tile} />;
}

export function createWorkspaceTop(parts: InCallNeeds, slots: HeaderSlots): ComponentType {
  const stores = takeStores(parts);
  return () => <InCallHeader stores={stores} slots={slots} />;
}

export function createWorkspaceBottom(parts: InCallNeeds, slots: WhiteboardSlots): ComponentType {
  const stores = takeStores(parts);
  return () => <WorkspaceBottomContent stores={stores} slots={slots} />;
}

export function createWorkspaceFloatContent(parts: InCallNeeds): ComponentType {
  const stores = takeStores(parts);
  return () => <SpectatorBannerContent stores={stores} />;
}
