/*
 * Keeps a settings store filled from the server for as long as there is a conference to read. One
 * shared factory ties an observable conference number to a requester: a new number restarts the
 * polling, none stops it, and an offered request reads at once. The stream variant takes the
 * number of the watched stream, and the call variant takes the connection's room. For calls a
 * further layer subscribes the poller when a room is entered, unsubscribes it when the room is
 * left, and asks for an update when moderation changes.
 */
import { createDebugLogger } from '@pelora/features';
import { reaction } from 'mobx';

import type { ConnectionState } from '../../connection';
import type { UserProfile } from '../../user-profile';
import type { ConferenceSettings, ConferenceSettingsSignal, ConferenceStore } from '../contracts';
import { createLoggedStarter } from './createLoggedStarter';
import { RequesterConferenceSettings, type SettingsRequestPorts } from './RequesterConferenceSettings';

type PollerInputs = Pick<SettingsRequestPorts, 'serverApi' | 'requestInterval'> & {
  appState: { readonly isReadyApp: boolean };
  signalizatorChangeConferenceSettings: Pick<ConferenceSettingsSignal, 'onOfferRequest'>;
};
/**
 * Just the part that the poller writes to, so the store of a call and the store of the streams
 * both fit.
 */
type SettingsHolder = { readonly conferenceSettings: Pick<ConferenceSettings, 'set' | 'setNumber' | 'reset'> };

export type ConferenceSettingsPoller = {
  /** Polls whenever there is a conference, and follows it to the next one. */
  subscribe(): void;
  unsubscribe(): void;
  /** Reads at once, also after a failure. */
  update(): void;
};

function createSettingsPoller(
  name: string,
  { serverApi, requestInterval, appState, signalizatorChangeConferenceSettings }: PollerInputs,
  holder: SettingsHolder,
  getConference: () => string | undefined,
): ConferenceSettingsPoller {
  const debug = createDebugLogger(name);
  const requester = new RequesterConferenceSettings({
    serverApi,
    requestInterval,
    // Handed over as a function, so the answer is that of the moment when the requester asks, not
    // of its creation.
    hasIncreaseInterval: () => !appState.isReadyApp,
    whenPossibleRequest: async () => {
      if (!getConference()) throw new Error('Conference request is not possible');
    },
    set: (values) => holder.conferenceSettings.set(values),
    reset: () => holder.conferenceSettings.reset(),
  });
  // Holds the functions that end the two watches; it is empty while the poller isn't subscribed.
  const ends: (() => void)[] = [];

  const run = (conference: string | undefined) => {
    debug('run', conference);
    // The former polling ends before the number changes, so it doesn't run on under the next
    // conference. When there is no next one, the settings stay as they were last read.
    requester.stop();
    if (!conference) return;
    // Done before the first answer: another number clears the old conference's values, while the
    // same number keeps them. The text '0042' counts as 42 here.
    holder.conferenceSettings.setNumber(Number(conference));
    requester.start({ conference });
  };
  const update = () => {
    const conference = getConference();
    if (conference) requester.restart({ conference });
  };
  const unsubscribe = () => {
    // Taking the functions out of the list while calling them means that a second unsubscribe
    // finds none left to call.
    for (const end of ends.splice(0)) end();
    requester.stop();
  };
  const subscribe = () => {
    // Subscribing twice must not leave two sets of watches, as both would start requests.
    unsubscribe();
    ends.push(
      reaction(getConference, run, { fireImmediately: true }),
      signalizatorChangeConferenceSettings.onOfferRequest(update),
    );
  };
  return { subscribe, unsubscribe, update };
}

type CallInputs = PollerInputs & {
  connection: Pick<ConnectionState, 'state' | 'executableActions'>;
  conferenceStore: Pick<ConferenceStore, 'conferenceSettings'>;
};

/** A call between two people has no settings. */
function createCallRequesterConferenceSettings({ connection: { state }, conferenceStore, ...inputs }: CallInputs) {
  // The check and the room are read inside the reaction, so a change in what they observe stops or
  // restarts the polling.
  return createSettingsPoller('createCallRequesterConferenceSettings', inputs, conferenceStore, () =>
    state.hasPeerToPeerCall() ? undefined : state.getRoom(),
  );
}

export function createStreamRequesterConferenceSettings({
  streamsStore,
  getActiveStreamNumber,
  ...inputs
}: PollerInputs & { streamsStore: SettingsHolder; getActiveStreamNumber: () => string | undefined }) {
  return createSettingsPoller('createStreamRequesterConferenceSettings', inputs, streamsStore, getActiveStreamNumber);
}

/** Keeps the settings of a connection's room fresh. A change of the user's rights reads them at once. */
export function defineSyncCallConferenceSettings({
  profileStore,
  ...inputs
}: CallInputs & { profileStore: UserProfile }) {
  const { state, executableActions } = inputs.connection;
  const poller = createCallRequesterConferenceSettings(inputs);
  const ends: (() => void)[] = [];

  const stop = () => {
    for (const end of ends.splice(0)) end();
    poller.unsubscribe();
  };
  const start = () => {
    stop();
    // The poller's functions use no this, so they can be handed over bare.
    ends.push(
      executableActions.subscribeChangeRoom.subscribe({
        onChangeRoom: poller.subscribe,
        onLeaveRoom: poller.unsubscribe,
      }),
      profileStore.executableActions.subscribeRoomModeration.subscribe({
        getCurrentRoom: state.getRoom,
        onChange: poller.update,
      }),
    );
  };
  return createLoggedStarter({ start, stop }, createDebugLogger('defineSyncCallConferenceSettings'));
}
