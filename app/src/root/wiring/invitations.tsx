/*
 * Provides the ways to bring people into a conference: copying its link, inviting by email and
 * calling participants from the menu. The room kind, user, session or stream, selects the
 * connection, the server API and the source of the room number. Rooms and rights are mostly looked
 * up through functions at the time of the action, so the entries can be created before there is a
 * call.
 */
import type { ComponentType } from 'react';

import type { CopyLinkButtonProps, RoomKind } from '../../in-call';
import {
  CopyConferenceLinkButton,
  createEmailInvitationCoreApi,
  createEmailInvitationServerApi,
  createEmailInvitationStore,
  createFastCallListItem,
  emailInvitationTemplatePolicy,
  InviteByEmailAction,
} from '../../invitations';
import { routes } from '../../navigation';
import type { ParticipantsMenuEntry } from '../../participants';
import { ACTIONS_PRIORITY, executeAction } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { Needs } from '../parts';

declare module '../parts' {
  interface Parts {
    /** Like the next one, it includes the PIN for a moderator. */
    copyUserConferenceLink: (conference: { room: string }) => Promise<unknown>;
    copyStreamConferenceLink: (conference: { room: string }) => Promise<unknown>;
  }
}

/**
 * Both shortcuts run the same profile action and differ in whose moderator right decides about the
 * PIN and which server URL goes into the link.
 */
export function createLinkShortcuts(
  parts: Needs<
    'profileStore' | 'connectionSettingsStore' | 'hasUserRoomModerator' | 'hasStreamModerator' | 'getUserServerUrl'
  >,
): Needs<'copyUserConferenceLink' | 'copyStreamConferenceLink'> {
  const copy = (room: string, withPin: boolean, serverUrl: string | undefined) =>
    executeAction(parts.profileStore.executableActions.copyConnectionLink, { room, withPin, serverUrl });
  return {
    // The moderator check and the server URL are evaluated when the link is copied, so a right
    // gained or lost during the call is respected.
    copyUserConferenceLink: ({ room }) => copy(room, parts.hasUserRoomModerator(), parts.getUserServerUrl()),
    copyStreamConferenceLink: ({ room }) =>
      copy(room, parts.hasStreamModerator(), parts.connectionSettingsStore.sipServerUrl),
  };
}

export function createCopyLinkButton({ profileStore }: Needs<'profileStore'>): ComponentType<CopyLinkButtonProps> {
  // Here the caller decides about the PIN and the server, unlike in the shortcuts above, which
  // work them out themselves. The kind serves only to pick the test id.
  return ({ kind, room, withPin, serverUrl }) => (
    <CopyConferenceLinkButton
      room={room}
      testid={TOUR_TEST_IDS.invitations.copyLinkAction[kind]}
      copyConnectionLink={() =>
        executeAction(profileStore.executableActions.copyConnectionLink, { room, withPin, serverUrl })
      }
    />
  );
}

export function createInviteByEmailEntry(
  parts: Needs<
    | 'constructOwned'
    | 'shellApi'
    | 'serverApiInstance'
    | 'userConnectionStateStore'
    | 'sessionConnectionStateStore'
    | 'getActiveStreamNumber'
    | 'notificator'
  >,
  kind: RoomKind,
): ParticipantsMenuEntry {
  const { shellApi } = parts;
  // A stream has no connection store of its own here, so it shares the user's; only the session
  // has a separate one.
  const connectionStateStore = kind === 'session' ? parts.sessionConnectionStateStore : parts.userConnectionStateStore;
  // The kinds differ in three options. A stream supplies its own room getter, the user's call
  // supplies an email template, and a session is the one kind that needs no PIN. An undefined
  // getter leaves the choice to the core API.
  const coreApi = createEmailInvitationCoreApi({
    connectionStateStore,
    getServerUrl: connectionStateStore.state.getSipServerUrl,
    getRoom: kind === 'stream' ? parts.getActiveStreamNumber : undefined,
    getEmailInvitationTemplate: kind === 'user' ? () => emailInvitationTemplatePolicy(shellApi) : undefined,
    openExternalUrl: (url) => shellApi.sendOpenExternalUrl(url),
    loadError: parts.notificator.conferences.errors.failedToLoadData,
    needsPin: kind !== 'session',
  });
  const serverApi = createEmailInvitationServerApi(parts.serverApiInstance);
  // One store is made per call of this function and closed over by the item, so it survives
  // closing and reopening the menu, and entries of different kinds don't share state.
  const store = parts.constructOwned(() => createEmailInvitationStore({ coreApi, serverApi }));
  const InviteByEmailAside: ParticipantsMenuEntry['Item'] = (menu) => <InviteByEmailAction {...menu} store={store} />;
  return { Item: InviteByEmailAside };
}

/** A guest can't have anybody called: the session's menu gets the entry of the user's call, which hides itself there. */
export function createFastCallEntry(
  parts: Needs<
    | 'actionsOrchestrator'
    | 'navigationStore'
    | 'userConnectionStateStore'
    | 'userServerApi'
    | 'settingsServerApi'
    | 'hasAnyAuthForUserServer'
    | 'hasAvailableRegularAuth'
    | 'getActiveStreamNumber'
  >,
  kind: RoomKind,
): ParticipantsMenuEntry {
  const { state } = parts.userConnectionStateStore;
  // A route unknown to the navigation store counts as unavailable, so the lookup gives a boolean
  // in every case.
  const isAvailable = (route: { id: string }) => parts.navigationStore.getRouteById(route.id)?.available ?? false;
  const ofCall = {
    serverApi: parts.userServerApi,
    // The number is given only with authorization for the user's server, an available route for
    // adding participants and a call in progress. Otherwise it is undefined, meaning there is no
    // conference to call people into.
    getConferenceNumber: () =>
      parts.hasAnyAuthForUserServer() && isAvailable(routes.ADD_PARTICIPANTS_ROUTE) && state.hasCallInProgress()
        ? state.getRoom()
        : undefined,
  };
  const ofStream = {
    serverApi: parts.settingsServerApi,
    // Requires regular authorization, which is a different check from the one for a call. There is
    // no test for a running call, as the active stream's number already stands for that.
    getConferenceNumber: () =>
      parts.hasAvailableRegularAuth() && isAvailable(routes.ADD_STREAM_PARTICIPANTS_ROUTE)
        ? parts.getActiveStreamNumber()
        : undefined,
  };
  return createFastCallListItem({
    ...(kind === 'stream' ? ofStream : ofCall),
    actionsOrchestrator: parts.actionsOrchestrator,
    actionsPriority: ACTIONS_PRIORITY.modals,
  });
}
