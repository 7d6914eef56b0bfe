/*
 * Connects the audio channel logic to the user's profile, the server API and the notices through
 * one port. Reads from the profile are handed out as fresh plain objects, and writes go through
 * the profile's actions. Requests can be aborted, and the one for a private channel first waits
 * until the authorization is ready.
 */
import { when } from 'mobx';

import { createAbortableRequest } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import { isServerTrouble } from '@pelora/fetch-json';
import type { Notificator } from '@pelora/notifications';
import type { ServerApiBinding } from '@pelora/sdk';
import type { ServerApi } from '@pelora/vcs-api';

import { catchNotificationCommandFailure as fire } from '../../shared';
import type { ChannelChoice, UserProfile } from '../../user-profile';
import type { AudioChannelsPort } from '../audioChannels/audioChannelsPort';

const logError = createDebugLogger('AudioChannels').resolveDebugByMessage('error');

/**
 * The two effects left out are supplied by the adapter itself: one shows a notice, the other
 * writes to the debug log.
 */
export type AudioChannelsInputs = AudioChannelsPort['options'] &
  Omit<AudioChannelsPort['effects'], 'onIncorrectConfiguration' | 'onError'> & {
    profileStore: UserProfile;
    serverApi: ServerApiBinding<ServerApi>;
    /**
     * Awaited with MobX `when`, so it must read observable state; a change in anything else would
     * go unnoticed.
     */
    hasReadyAuth: () => boolean;
  };

export function createAudioChannelsAdapter(notificator: Notificator, inputs: AudioChannelsInputs): AudioChannelsPort {
  // Whatever isn't picked out by name here ends up in the port's `options`, so an input added to
  // the type has to be listed unless it is an option.
  const {
    profileStore,
    serverApi,
    hasReadyAuth,
    onSendingChannels,
    onSyncedChannels,
    temporaryHideChannelSettings,
    ...options
  } = inputs;
  return {
    profile: createAudioChannelsProfileAdapter(profileStore),
    serverApi: {
      requestAudioChannels: (room) => createAbortableRequest(() => serverApi.requestAudioChannels(room)),
      requestPrivateChannel(member) {
        // There is no time limit: the request is held back until the authorization is ready or the
        // caller aborts.
        const ready = when(hasReadyAuth);
        // An answer without an interpreter channel gives `undefined`, and so does a refusal.
        const answer = ready
          .then(() => serverApi.participantsAPI.requestAudioChannelsParticipant(member))
          .then(({ interpreterChannel }) => interpreterChannel ?? undefined)
          .catch((error: unknown) => {
            // Trouble at the server says nothing about whether a channel exists, so it goes on to
            // the caller instead of passing for "none".
            if (isServerTrouble(error)) throw error;
            // Refused: there is none.
            return undefined;
          });
        // The chain is already running; the wrapper adds the means to abort it.
        const request = createAbortableRequest(() => answer);
        // Both parts are needed. Cancelling `ready` ends the wait, so an abort before the
        // authorization is there keeps the server from being asked at all. Once `ready` has
        // resolved, cancelling it changes nothing.
        const abort = () => {
          request.abort();
          ready.cancel();
        };
        return { promise: request.promise, abort };
      },
    },
    effects: {
      onSendingChannels,
      onSyncedChannels,
      temporaryHideChannelSettings,
      onIncorrectConfiguration: () => fire(notificator.others.errors.incorrectAudioChannelsConfiguration.show()),
      onError: logError,
    },
    options,
  };
}

function createAudioChannelsProfileAdapter({
  state,
  executableActions: actions,
}: UserProfile): AudioChannelsPort['profile'] {
  // Takes over just these fields, and of the channel its id alone. A choice without a channel
  // keeps its empty value.
  const copy = ({ id, channel, isQuieter }: ChannelChoice) => ({
    id,
    channel: channel && { id: channel.id },
    isQuieter,
  });
  return {
    getSelection() {
      const { channelsSettings, isUsingPrivateChannel, isInterpreter } = state.data;
      return {
        inputChannels: channelsSettings.inputChannels.map(copy),
        outputChannels: channelsSettings.outputChannels.map(copy),
        isUsingPrivateChannel,
        isInterpreter,
      };
    },
    getChannels: () =>
      state.data.channelsSettings.channels.map(({ id, title, tag, floor }) => ({ id, title, tag, floor })),
    // `undefined` if there is no floor channel.
    getFloorChannelId: () => state.data.channelsSettings.floorChannel?.id,
    setAudioChannels: (channels) => actions.setAudioChannels.execute(channels),
    updateChannels: (channels) => actions.updateChannels.execute(channels),
    updatePrivateChannels: (channels) => actions.updatePrivateChannels.execute(channels),
    setPrivateAudioChannel: (id) => actions.setPrivateAudioChannel.execute(id),
    setIsUsingPrivateChannel: (isUsing) => actions.setIsUsingPrivateChannel.execute(isUsing),
    setPrimaryTranslationDirection: (id) => actions.setPrimaryTranslationDirection.execute(id),
    setSecondaryTranslationDirection: (id) => actions.setSecondaryTranslationDirection.execute(id),
    setAvailable: () => actions.setChannelsAvailable.execute(),
    setRequested: () => actions.setChannelsRequested.execute(),
    setNotAvailable: () => actions.setChannelsNotAvailable.execute(),
  };
}
