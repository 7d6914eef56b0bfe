/*
 * Describes, as data, the actions that the call bar and the stream bar offer. Slot components are
 * paired with conditions, which stay functions so that the component drawing the groups evaluates
 * them at render. Both builders return new arrays on each call and change no state.
 */
import type { ConnectionKind } from '../../connection';
import { hasModeratorIn, hasSendingMedia } from '../conditions';
import type { CallBarSlots, StreamBarSlots } from '../slots';
import { getConference, getConnection, type InCallStores } from '../stores';
import type { ActionGroup } from './CallActionsBar';

/**
 * Reactions need space: super compact mode drops them even where the components manager allows
 * them.
 */
const hasRoomForReactions = ({ appSettingsState, appState }: InCallStores) =>
  !appSettingsState.isSuperCompactMode && appState.componentsManager.hasAvailableReactions();

export function createCallGroups(stores: InCallStores, kind: ConnectionKind, slots: CallBarSlots): ActionGroup[] {
  const { state } = getConnection(stores, kind);
  const conference = getConference(stores, kind);
  const hasIdentity = () => Boolean(state.getAuthorizationUser() && state.getRoom() && state.getSipServerUrl());
  // The sharing actions part ways here: with an active call that sends no media, a share still
  // available keeps `ActionScreenShare` in the bar, while `ActionWhiteBoard` goes.
  const canSend = () => state.hasCallActive() && hasSendingMedia(stores, kind);
  // A share that is sent as the main video outlives a move to the spectators.
  const hasShareToStop = () => state.hasCallActive() && stores.mediaSharingManager.state.hasShareAvailable();
  // Takes the component and the key from one name, so they cannot drift apart.
  // `AudioChannelSettings` is excluded because the footer places it in the right slot itself.
  const action = (key: Exclude<keyof CallBarSlots, 'AudioChannelSettings'>, hasAvailableRender: () => boolean) => ({
    key,
    Component: slots[key],
    hasAvailableRender,
  });
  return [
    {
      key: 'communication',
      actions: [
        action('RequestWord', () => hasIdentity() && conference.hasEnabledRequestWord()),
        action(
          'ReactionsSender',
          () => state.hasCallActive() && hasRoomForReactions(stores) && conference.hasEnabledReactions(),
        ),
      ],
    },
    {
      key: 'sharing',
      actions: [
        action('ActionScreenShare', () => canSend() || hasShareToStop()),
        action('ActionWhiteBoard', () => canSend() && conference.hasEnabledWhiteboard()),
      ],
    },
  ];
}

/** While a stream is watched, the user's conference store holds the features of the stream's conference. */
export function createStreamGroups(stores: InCallStores, slots: StreamBarSlots): ActionGroup[] {
  const { userConferenceStore: conference, userConnectionStateStore, connectionSettingsStore } = stores;
  // The server address comes from the settings, not from the connection state as for a call, and
  // no room is asked for.
  const hasIdentity = () =>
    Boolean(userConnectionStateStore.state.getAuthorizationUser() && connectionSettingsStore.sipServerUrl);
  const actions = [
    {
      key: 'RequestWord',
      Component: slots.RequestWord,
      hasAvailableRender: () => hasIdentity() && conference.hasEnabledRequestWord(),
    },
    {
      key: 'ReactionsSender',
      Component: slots.ReactionsSender,
      hasAvailableRender: () =>
        hasModeratorIn(stores, 'streamParticipantsStore') &&
        hasRoomForReactions(stores) &&
        conference.hasEnabledReactions(),
    },
  ];
  return [{ key: 'stream', actions }];
}
