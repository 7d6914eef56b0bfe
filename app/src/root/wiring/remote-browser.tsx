/*
 * Builds the components that let a moderator open the remote browser or add a Surfo participant,
 * for the user's call or for a stream. Each factory turns its arguments into one stream flag,
 * picks stores and APIs by it, and wraps the component in a render guard that joins a feature
 * check with a moderator check. The same flag has to reach the guard and the sources, or the guard
 * would judge one room while the action goes to another.
 */
import type { ComponentType } from 'react';

import type { RoomKind } from '../../in-call';
import type { ParticipantsMenuEntry } from '../../participants';
import { createAddSurfoParticipantButton, RemoteBrowserButton, RemoteBrowserModal } from '../../remote-browser';
import { ACTIONS_PRIORITY, subscribeOpenRemoteBrowser } from '../../shared';
import type { Needs } from '../parts';
import { createRenderGuard } from '../stores/renderGuards';

type Offering = Needs<'appState' | 'userConferenceStore'>;
type Moderating = Needs<'userConnectionStateStore' | 'participantsStore' | 'streamParticipantsStore'>;
type Reaching = Needs<
  | 'actionsOrchestrator'
  | 'notificator'
  | 'getUserRoom'
  | 'userServerApi'
  | 'getActiveStreamNumber'
  | 'settingsServerApi'
>;

/** Like the next one it asks the user's conference, also for a stream. */
export const resolveHasAvailableOpenRemoteBrowser =
  ({ appState, userConferenceStore }: Offering) =>
  () =>
    appState.componentsManager.hasAvailableRemoteBrowser() && userConferenceStore.hasEnabledSurfo();

const resolveHasAvailableSurfoCall =
  ({ appState, userConferenceStore }: Offering) =>
  () =>
    appState.componentsManager.hasAvailableSurfoCall() && userConferenceStore.hasEnabledSurfo();

/**
 * The participants store is fixed when the guard is built, but the user and the moderator role are
 * read on each evaluation. The feature check runs first, so with the feature off no participants
 * are consulted.
 */
function createModeratorGuard(parts: Moderating, isStream: boolean, hasAvailable: () => boolean) {
  const store = isStream ? parts.streamParticipantsStore : parts.participantsStore;
  return createRenderGuard({
    guardName: isStream ? 'StreamModeratorGuard' : 'UserCallModeratorGuard',
    shouldContainerBeRendered: () =>
      hasAvailable() && store.hasModerator(parts.userConnectionStateStore.state.getUser()),
  });
}

/**
 * The getter and the API change together: a stream is addressed by its active number through the
 * settings server, a call by the user's room through the user server. The getter is handed over
 * uncalled, so the room is looked up at the time of use.
 */
const toSources = (parts: Reaching, isStream: boolean) => ({
  actionsOrchestrator: parts.actionsOrchestrator,
  notificator: parts.notificator,
  getConference: isStream ? parts.getActiveStreamNumber : parts.getUserRoom,
  serverApi: isStream ? parts.settingsServerApi : parts.userServerApi,
});

export function createRemoteBrowserModals(parts: Offering & Moderating & Reaching): ComponentType {
  const createModal = (isStream: boolean) => {
    const withGuard = createModeratorGuard(parts, isStream, resolveHasAvailableOpenRemoteBrowser(parts));
    const sources = toSources(parts, isStream);
    return withGuard(() => (
      <RemoteBrowserModal
        {...sources}
        actionsPriority={ACTIONS_PRIORITY.modals}
        subscribeOpenRemoteBrowser={subscribeOpenRemoteBrowser}
      />
    ));
  };
  // Both components are made once, outside the returned one. Made inside the render they would be
  // new types for React each time, and an open modal would be remounted and lose its state.
  const CallModal = createModal(false);
  const StreamModal = createModal(true);
  return () => (
    <>
      <CallModal />
      <StreamModal />
    </>
  );
}

export function createAddSurfoParticipantEntry(
  parts: Offering & Moderating & Reaching,
  kind: RoomKind,
): ParticipantsMenuEntry {
  // In the session's call the user is a guest.
  if (kind === 'session') return { Item: () => null };
  const withGuard = createModeratorGuard(parts, kind === 'stream', resolveHasAvailableSurfoCall(parts));
  const { Item, Dialog } = createAddSurfoParticipantButton(toSources(parts, kind === 'stream'));
  // The menu item and its dialog pass through the same guard, so the dialog is tied to the
  // moderator role as well and not just the item that opens it.
  return { Item: withGuard(Item), Dialog: withGuard(Dialog) };
}

export function createRemoteBrowserButton(parts: Offering & Moderating, kind: 'conference' | 'stream'): ComponentType {
  const withGuard = createModeratorGuard(parts, kind === 'stream', resolveHasAvailableOpenRemoteBrowser(parts));
  return withGuard(RemoteBrowserButton);
}
