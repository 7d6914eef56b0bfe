/*
 * Wires what a running conference needs: its settings stores, the synchronizers that keep them
 * current, the watermark, the request for a temporary group call, the moderator toolbars and the
 * stop time notices. Calls and streams use the same views but get them with different sources, the
 * conference store for a call and the streams store for a stream. One settings-change signal is
 * shared between the synchronizers and the notices. The views themselves are loaded late, while
 * the stores and requesters are created at once.
 */
import { OfferRequestEmitter } from '@pelora/framework';
import type { ComponentType } from 'react';

import type { ConnectionKind, ConnectionState } from '../../connection';
import {
  type ConferenceEndTimeSources,
  type ConferenceSettingsSignal,
  type ConferenceStore,
  createConferenceSettingsAndFeatures,
  createTemporaryConferenceAndCallRequester,
  defineSyncCallConferenceFeatures,
  defineSyncCallConferenceSettings,
  type ModeratorToolbarSlots,
  type ModeratorToolbarSources,
  resolveCreateTemporaryConferenceAndCallParticipants,
  showGroupCallParticipantsError,
  type ToolbarKind,
} from '../../live-conference';
import { createLateView } from '../../shared';
import type { Needs, Parts } from '../parts';

/**
 * Describes one call as a unit: the connection, the API and the store must belong to the same
 * call, because the synchronizers take them all together. Mixing them would fill one call's store
 * with another's data.
 */
type Call = {
  kind: ConnectionKind;
  connection: ConnectionState;
  serverApi: Parts['settingsServerApi'];
  conferenceStore: ConferenceStore;
};

declare module '../parts' {
  interface Parts {
    sessionConferenceStore: ConferenceStore;
    userConferenceStore: ConferenceStore;
    signalizatorChangeConferenceSettings: ConferenceSettingsSignal;
    /** Of the conference's features and of its settings. They run while the call's server knows the user. */
    createConferenceSynchronizers: (call: Call) => { start(): void; stop(): void }[];
    /** Returns the end of it. */
    bindWatermark: (call: Call) => () => void;
    /**
     * Callers get just these two operations. There is one requester for the app, so cancelling
     * doesn't need to say which request is meant.
     */
    temporaryConferenceRequester: {
      request(call: { participants: string[] }): Promise<unknown>;
      cancelRequest(): void;
    };
    /** A group call without the user's own call. Its failure is for the next one to show. */
    createTemporaryConferenceAndCallParticipants: ReturnType<
      typeof resolveCreateTemporaryConferenceAndCallParticipants
    >;
    handleErrorCallParticipantsFromConference: (error: unknown) => void;
  }
}

const loadViews = () => import('../../live-conference/late');

/**
 * The session and the user's call each get their own store from the same constructor, so the
 * settings of one never overwrite those of the other.
 */
export function createSessionConferenceStore({
  constructOwnedModel,
}: Needs<'constructOwnedModel'>): Needs<'sessionConferenceStore'> {
  return { sessionConferenceStore: constructOwnedModel(() => createConferenceSettingsAndFeatures()) };
}

export function createUserConferenceStore({
  constructOwnedModel,
}: Needs<'constructOwnedModel'>): Needs<'userConferenceStore'> {
  return { userConferenceStore: constructOwnedModel(() => createConferenceSettingsAndFeatures()) };
}

/**
 * Creates nothing that runs by itself. The synchronizers and the watermark binding are returned as
 * functions that are given a call later.
 */
export function createConferenceHooks({
  application,
  appState,
  configuration,
  profileStore,
}: Needs<'application' | 'appState' | 'configuration' | 'profileStore'>): Needs<
  'signalizatorChangeConferenceSettings' | 'createConferenceSynchronizers' | 'bindWatermark'
> {
  // The defaults apply separately and only to undefined. If the configuration sets just the
  // feature interval to 5,000, features are requested at 5,000 and settings still at 10,000. The
  // names are easy to swap: the one with FEATURE is for features, the other for settings.
  const { INTERVAL_REQUEST_CONFERENCE_FEATURE = 10_000, INTERVAL_CONFERENCE_REQUEST = 10_000 } = configuration;
  // Made once and both returned as a part and given to the settings synchronizer. The stop time
  // notices receive that part, so a separate emitter for either side would cut them off from each
  // other.
  const signalizatorChangeConferenceSettings = new OfferRequestEmitter();
  return {
    signalizatorChangeConferenceSettings,
    // Builds a new pair for every call and starts neither. Whoever asks for them has to start them
    // and later stop both.
    createConferenceSynchronizers: (call) => [
      defineSyncCallConferenceFeatures({ ...call, requestInterval: INTERVAL_REQUEST_CONFERENCE_FEATURE }),
      defineSyncCallConferenceSettings({
        ...call,
        appState,
        profileStore,
        signalizatorChangeConferenceSettings,
        requestInterval: INTERVAL_CONFERENCE_REQUEST,
      }),
    ],
    // What connectAppSettings returns is passed on as the function that ends the binding, so the
    // caller must keep it for the end of the call.
    bindWatermark: ({ connection, conferenceStore }) =>
      application.bindings.connectAppSettings({
        watermark: {
          getParticipantName: connection.state.getParticipantName,
          getAuthUserNumber: () => profileStore.state.data.authUserNumber,
          // Read through a function, so the watermark follows the conference's features as the
          // synchronizer updates them.
          isEnabled: () => conferenceStore.conferenceFeatures.isEnabledWatermarkVideo,
        },
      }),
  };
}

/**
 * Prepares two ways of starting a group call on the user's connection: the requester, which also
 * works with the profile and the conference store, and the plain function, which has neither. Must
 * run after the user's conference store has been made.
 */
export function createTemporaryConferenceRequester(
  parts: Needs<
    | 'effect'
    | 'notificator'
    | 'profileStore'
    | 'userConnectionStateStore'
    | 'userServerApi'
    | 'userConferenceStore'
    | 'describeTemporaryConference'
    | 'signalizatorCancelGroupCall'
  >,
): Needs<
  | 'temporaryConferenceRequester'
  | 'createTemporaryConferenceAndCallParticipants'
  | 'handleErrorCallParticipantsFromConference'
> {
  const { notificator } = parts;
  // Shared by both ways, so they report to the same notificator and go through the same connection
  // and API.
  const groupCall = { notificator, connection: parts.userConnectionStateStore, serverApi: parts.userServerApi };
  const temporaryConferenceRequester = createTemporaryConferenceAndCallRequester({
    ...groupCall,
    profileStore: parts.profileStore,
    conferenceStore: parts.userConferenceStore,
    describeTemporaryConference: parts.describeTemporaryConference,
  });
  // The double arrow matters: the effect itself does nothing and returns the cancellation as its
  // cleanup. With a single arrow the cancellation would run as the effect's body, at the start and
  // not at the end.
  parts.effect(() => () => temporaryConferenceRequester.cancelRequest());
  // Lets other features cancel the request through the signal, without knowing the requester; the
  // home screen is given the same signal. The result of the subscription is returned to the
  // effect, so it can be released with it.
  parts.effect(() => parts.signalizatorCancelGroupCall.onOfferRequest(temporaryConferenceRequester.cancelRequest));
  return {
    temporaryConferenceRequester,
    createTemporaryConferenceAndCallParticipants: resolveCreateTemporaryConferenceAndCallParticipants(groupCall),
    handleErrorCallParticipantsFromConference: showGroupCallParticipantsError(notificator),
  };
}

/**
 * The module is imported when the late view loads, and only then is the toolbar built from its
 * sources. Until that happens a user who never moderates needs none of this code.
 */
const createToolbar = (kind: ToolbarKind, sources: ModeratorToolbarSources, slots: ModeratorToolbarSlots) =>
  createLateView(async () => (await loadViews()).createModeratorToolbar(kind, sources, slots));

/** The header mounts it for a moderator only, and so the next one. */
export function createModeratorToolbar(
  parts: Needs<
    | 'notificator'
    | 'withUserCallGuard'
    | 'userServerApi'
    | 'userConferenceStore'
    | 'getUserRoom'
    | 'copyUserConferenceLink'
  >,
  slots: ModeratorToolbarSlots,
): ComponentType {
  const { userConferenceStore } = parts;
  const sources = {
    notificator: parts.notificator,
    serverApi: parts.userServerApi,
    getConference: parts.getUserRoom,
    // The store's methods are called through arrows, so they keep their receiver and read the
    // current settings at each call.
    getConferenceSettings: () => userConferenceStore.getConferenceSettings(),
    hasRecordingInServer: () => userConferenceStore.hasRecordingConference(),
    copyConnectionLink: parts.copyUserConferenceLink,
  };
  return parts.withUserCallGuard(createToolbar('conference', sources, slots));
}

/**
 * The counterpart for streams: regular authorization replaces the guard of the user's call, and
 * the settings API replaces the user's API.
 */
export function createStreamModeratorToolbar(
  parts: Needs<
    | 'notificator'
    | 'withRegularAuthGuard'
    | 'settingsServerApi'
    | 'streamsStore'
    | 'getActiveStreamNumber'
    | 'copyStreamConferenceLink'
  >,
  slots: ModeratorToolbarSlots,
): ComponentType {
  const { streamsStore } = parts;
  const sources = {
    notificator: parts.notificator,
    serverApi: parts.settingsServerApi,
    getConference: parts.getActiveStreamNumber,
    // The settings object is fetched from the store at each call, so a replaced object is noticed.
    // Holding it in a variable here would leave the toolbar with the old one.
    getConferenceSettings: () => streamsStore.conferenceSettings,
    hasRecordingInServer: () => streamsStore.conferenceSettings.recording,
    copyConnectionLink: parts.copyStreamConferenceLink,
  };
  return parts.withRegularAuthGuard(createToolbar('stream', sources, slots));
}

/**
 * Shows the notices about the end of a conference for the user's call and for a stream side by
 * side. Both sets of sources have the same shape, so one host component serves them.
 */
export function createStopTimeNotices(
  parts: Needs<
    | 'notificator'
    | 'signalizatorChangeConferenceSettings'
    | 'withUserCallGuard'
    | 'userServerApi'
    | 'userConferenceStore'
    | 'getUserRoom'
    | 'hasUserRoomModerator'
    | 'hasUserConferenceActive'
    | 'withRegularAuthGuard'
    | 'settingsServerApi'
    | 'streamsStore'
    | 'getActiveStreamNumber'
    | 'hasStreamModerator'
    | 'hasActiveStream'
  >,
): ComponentType {
  const { notificator, signalizatorChangeConferenceSettings, userConferenceStore, streamsStore } = parts;
  // For the call, the stop time, the shutdown, the moderator right and the activity all refer to
  // the user's room. They have to change together, or a notice could combine one conference's time
  // with another's rights.
  const ofCall: ConferenceEndTimeSources = {
    notificator,
    signalizatorChangeConferenceSettings,
    serverApi: parts.userServerApi,
    getConference: parts.getUserRoom,
    getStopTime: () => userConferenceStore.getStopTime(),
    hasShutdown: () => userConferenceStore.hasShutdown(),
    hasModerator: parts.hasUserRoomModerator,
    hasConferenceActive: parts.hasUserConferenceActive,
  };
  const ofStream: ConferenceEndTimeSources = {
    notificator,
    signalizatorChangeConferenceSettings,
    serverApi: parts.settingsServerApi,
    getConference: parts.getActiveStreamNumber,
    // Streams keep these values as fields of their settings, where the conference store offers
    // methods; the functions hide that difference from the host.
    getStopTime: () => streamsStore.conferenceSettings.stopTime,
    hasShutdown: () => streamsStore.conferenceSettings.isShutdown,
    hasModerator: parts.hasStreamModerator,
    hasConferenceActive: parts.hasActiveStream,
  };
  // Loaded as one late view and wrapped twice below. Each guard decides for itself, and nothing
  // here makes the two exclude each other.
  const Host = createLateView(async () => (await loadViews()).ConferenceStopTimeNotifierHost);
  const CallHost = parts.withUserCallGuard(Host);
  const StreamHost = parts.withRegularAuthGuard(Host);
  // The guards were applied before this component, so their types are stable and a new render
  // doesn't remount the hosts or lose what they have already shown.
  return () => (
    <>
      <CallHost sources={ofCall} />
      <StreamHost sources={ofStream} />
    </>
  );
}
