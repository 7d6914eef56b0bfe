/*
 * Declares the conference parts of the root and supplies them without a conference behind them.
 * Questions are answered with no, actions are refused with a rejected promise, and hooks return
 * values that callers can use without a check. The user and session stores are one shared
 * constant.
 */
import { noop } from '@pelora/utils';

import type { ConnectionKind, ConnectionState } from '../../connection';
import type { ConferenceStore } from '../../live-conference';
import type { Needs, Parts } from '../parts';
import { emptySlot } from './standIns';

/**
 * What a hook learns about one call, so the same hook can serve both kinds of connection.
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
    /** Of the conference's features and of its settings. They run while the call's server knows the user. */
    createConferenceSynchronizers: (call: Call) => { start(): void; stop(): void }[];
    /** Returns the end of it. */
    bindWatermark: (call: Call) => () => void;
    temporaryConferenceRequester: {
      request(call: { participants: string[] }): Promise<unknown>;
      cancelRequest(): void;
    };
    copyUserConferenceLink: (conference: { room: string }) => Promise<unknown>;
    copyStreamConferenceLink: (conference: { room: string }) => Promise<unknown>;
  }
}

const no = () => false;
/**
 * Makes a new rejected promise at each call, so the refusal arrives as a rejection and not as a
 * synchronous throw. Callers have to handle it.
 */
const refuse = () => Promise.reject(new Error('Action is not available'));
const noConference: ConferenceStore = {
  conferenceSettings: { isAvailable: false, isTemporary: false },
  conferenceFeatures: { isEnabledWatermarkVideo: false },
  hasEnabledRequestWord: no,
  hasEnabledReactions: no,
  hasEnabledSurfo: no,
  hasEnabledWhiteboard: no,
  hasEnabledStream: no,
  hasRecordingConference: no,
  hasShutdown: no,
  hasTemporaryConference: no,
  // Zero is a constant here, not a time that was worked out.
  getStopTime: () => 0,
};

export const createSessionConferenceStore = (): Needs<'sessionConferenceStore'> => ({
  sessionConferenceStore: noConference,
});
export const createUserConferenceStore = (): Needs<'userConferenceStore'> => ({ userConferenceStore: noConference });
export const createConferenceHooks = (): Needs<'createConferenceSynchronizers' | 'bindWatermark'> => ({
  // With an empty list, a caller that loops over the synchronizers starts and stops nothing.
  createConferenceSynchronizers: () => [],
  // The end still has to be a function, since the caller may call it without a check.
  bindWatermark: () => noop,
});
/**
 * A request rejects, while cancelling is harmless even when nothing was requested.
 */
export const createTemporaryConferenceRequester = (): Needs<'temporaryConferenceRequester'> => ({
  temporaryConferenceRequester: { request: refuse, cancelRequest: noop },
});
export const createLinkShortcuts = (): Needs<'copyUserConferenceLink' | 'copyStreamConferenceLink'> => ({
  copyUserConferenceLink: refuse,
  copyStreamConferenceLink: refuse,
});
export const createModeratorToolbar = emptySlot;
export const createStreamModeratorToolbar = emptySlot;
export const createStopTimeNotices = emptySlot;
