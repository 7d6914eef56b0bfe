/*
 * Holds the store of streams, starts the background work that keeps it current, and creates the
 * stream views. The store comes first, because the requester, the pollers and the views all read
 * it. The three requesters of `followStreams` run behind the authorization gate, while leaving a
 * stream for a call and following its conference features are plain effects. The views share one
 * late import.
 */
import { messagesDescriptors } from '@pelora/translations';
import type { ComponentType } from 'react';

import type { FacadeSubscriber } from '../../connection';
import {
  bindStreamConferenceFeatures,
  type ConferenceSettingsPoller,
  createStreamRequesterConferenceSettings,
} from '../../live-conference';
import { createAsideContentObserver, createLateView, runCallAction } from '../../shared';
import {
  deactivateStreamOnCall,
  defineMoveParticipantToStreamFromConference,
  defineRequestConferenceSettingsWhenStreamIsActive,
  defineRequestWebcastStatus,
  RequestUpdateStreams,
  type StreamsStore,
  StreamsStoreModel,
} from '../../streams';
import type { Needs } from '../parts';

declare module '../parts' {
  interface Parts {
    streamsStore: StreamsStore;
    /** For the user connection: the server may send a participant from the call to its stream. */
    followMoveToStream: FacadeSubscriber;
    streamRequesterConferenceSettings: ConferenceSettingsPoller;
  }
}

const loadViews = () => import('../../streams/late');

export function createStreamsStore({
  constructOwnedModel,
  userConnectionReference: user,
  sessionConnectionReference: session,
  settingsServerApi: serverApi,
}: Needs<
  'constructOwnedModel' | 'userConnectionReference' | 'sessionConnectionReference' | 'settingsServerApi'
>): Needs<'streamsStore' | 'followMoveToStream'> {
  const streamsStore = constructOwnedModel(() => StreamsStoreModel.create());
  // Ends the session's call first and the user's after it, one at a time. If the first step
  // rejects, the second is not reached. `require` is used because hanging up needs a connection,
  // and it is looked up only when the move happens.
  const hangUp = async () => {
    await runCallAction(session.require().executableActions.hangUp);
    await runCallAction(user.require().executableActions.hangUp);
  };
  return {
    streamsStore,
    // Called with a connector facade, so each facade gets its own subscription while they share
    // the store. `user.get` is passed uncalled, so the connection is read when it is needed.
    followMoveToStream: (sipConnectorFacade) =>
      defineMoveParticipantToStreamFromConference({
        getConnection: user.get,
        hangUp,
        streamsStore,
        serverApi,
        sipConnectorFacade,
      }),
  };
}

export function createStreamSettingsRequester(
  parts: Needs<
    | 'configuration'
    | 'appState'
    | 'settingsServerApi'
    | 'signalizatorChangeConferenceSettings'
    | 'streamsStore'
    | 'getActiveStreamNumber'
  >,
): Needs<'streamRequesterConferenceSettings'> {
  // The spread hands over the parts under their own names; `serverApi` and `requestInterval` are
  // added because the requester knows those by other names. The interval is 10 seconds unless the
  // configuration gives one.
  return {
    streamRequesterConferenceSettings: createStreamRequesterConferenceSettings({
      ...parts,
      serverApi: parts.settingsServerApi,
      requestInterval: parts.configuration.INTERVAL_CONFERENCE_REQUEST ?? 10_000,
    }),
  };
}

/**
 * Expects the store and the settings requester to exist already, since it only starts work on
 * them. Everything runs inside effects, so stopping is left to the owner of `effect`.
 */
export function followStreams(
  parts: Needs<
    | 'effect'
    | 'configuration'
    | 'regularAuthToggle'
    | 'appState'
    | 'profileStore'
    | 'streamsStore'
    | 'getActiveStreamNumber'
    | 'streamRequesterConferenceSettings'
    | 'settingsServerApi'
    | 'userServerApi'
    | 'userConferenceStore'
    | 'userConnectionStateStore'
    | 'sessionConnectionStateStore'
  >,
): void {
  const { effect, streamsStore } = parts;
  // These defaults, in milliseconds, apply only where the configuration leaves the value
  // undefined. A configured 0 is kept and passed on as it is.
  const {
    INTERVAL_STREAM_REQUEST = 60_000,
    INTERVAL_WEBCAST_STATUS_REQUEST = 10_000,
    INTERVAL_REQUEST_CONFERENCE_FEATURE = 10_000,
  } = parts.configuration;
  const polling = { streamsStore, appStateStore: parts.appState, serverApi: parts.settingsServerApi };

  // Nothing in this list runs yet: these are starters, and the gate decides when each is started
  // and stopped.
  const whileSignedIn = [
    defineRequestConferenceSettingsWhenStreamIsActive({
      streamsStore,
      profileStore: parts.profileStore,
      requesterConferenceSettings: parts.streamRequesterConferenceSettings,
    }),
    new RequestUpdateStreams({
      ...polling,
      connectionStateStore: parts.userConnectionStateStore,
      requestInterval: INTERVAL_STREAM_REQUEST,
    }),
    defineRequestWebcastStatus({ ...polling, requestInterval: INTERVAL_WEBCAST_STATUS_REQUEST }),
  ];
  // Each starter gets its own gate in its own effect, so one can be disposed without the others.
  // The returned function closes the gate; without it the polling would outlive the effect.
  for (const starter of whileSignedIn)
    effect(() => {
      const gate = parts.regularAuthToggle(starter);
      return () => gate.dispose();
    });
  effect(() => deactivateStreamOnCall(parts));
  // Unlike the polling above, this asks the user's server and writes to the user's conference
  // store, with the active stream's number saying which conference is meant.
  effect(() =>
    bindStreamConferenceFeatures({
      getActiveStreamNumber: parts.getActiveStreamNumber,
      serverApi: parts.userServerApi,
      conferenceStore: parts.userConferenceStore,
      requestInterval: INTERVAL_REQUEST_CONFERENCE_FEATURE,
    }),
  );
}

/**
 * `goToStream` comes from outside, so the panel only passes the choice on and does not switch
 * calls itself.
 */
export const createStreamsPanel = ({ streamsStore, goToStream }: Needs<'streamsStore' | 'goToStream'>): ComponentType =>
  createLateView(async () => {
    const { StreamsPanelContent } = await loadViews();
    return createAsideContentObserver({
      title: messagesDescriptors.activeStreams,
      isIndentationContainer: false,
      Content: () => <StreamsPanelContent streamsStore={streamsStore} goToStream={goToStream} />,
    });
  });

export const createStreamPlayer = ({
  streamsStore,
  mediaDevicesStore,
  appSettingsState,
  notificator,
}: Needs<'streamsStore' | 'mediaDevicesStore' | 'appSettingsState' | 'notificator'>): ComponentType =>
  createLateView(async () => {
    const { StreamPlayerContainer } = await loadViews();
    // Collected once after the import, so the player gets the same references on each render.
    const stores = { streamsStore, mediaDevicesStore, appSettingsState, notificator };
    return () => <StreamPlayerContainer {...stores} />;
  });

/**
 * The controls, the menu below and the player are separate views that meet only in the streams
 * store, so they can be placed apart but must be given the same store.
 */
export const createStreamPlaybackControls = ({ streamsStore }: Needs<'streamsStore'>): ComponentType =>
  createLateView(async () => {
    const { StreamPlaybackControls } = await loadViews();
    return () => <StreamPlaybackControls streamsStore={streamsStore} />;
  });

export const createStreamResolutionMenu = ({ streamsStore }: Needs<'streamsStore'>): ComponentType =>
  createLateView(async () => {
    const { StreamResolutionMenu } = await loadViews();
    return () => <StreamResolutionMenu streamsStore={streamsStore} />;
  });
