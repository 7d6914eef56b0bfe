/*
 * Narrows the app's sources to the two interfaces that the end time store works with. The core API
 * turns the observable getters into one settings object with a change callback, and gives each
 * notice a function of its own. The server API sends the new end. The store reaches the
 * notificator and the server only through these two.
 */
import type { ServerApiBinding } from '@pelora/sdk';
import type { ServerApi } from '@pelora/vcs-api';
import { compareStructural, reaction } from 'mobx';

import { catchNotificationCommandFailure as fire, type Notificator } from '../../shared';
import type { ConferenceSettingsSignal } from '../contracts';
import type { EndTimeSettings } from './ConferenceEndTimeModel';

/** The getters are observable. */
export type ConferenceEndTimeSources = {
  notificator: Pick<Notificator, 'extensionOfTheConference'>;
  signalizatorChangeConferenceSettings: Pick<ConferenceSettingsSignal, 'offerRequest'>;
  serverApi: Pick<ServerApiBinding<ServerApi>, 'requestEditConference'>;
  getConference: () => string | undefined;
  getStopTime: () => number;
  hasShutdown: () => boolean;
  hasModerator: () => boolean;
  hasConferenceActive: () => boolean;
};

/**
 * Derived from the factories, so a change to what they return is at once a change to what the
 * store may call.
 */
export type ConferenceEndTimeCoreApi = ReturnType<typeof createConferenceEndTimeCoreApi>;
export type ConferenceEndTimeServerApi = ReturnType<typeof createConferenceEndTimeServerApi>;

export function createConferenceEndTimeCoreApi(sources: ConferenceEndTimeSources) {
  const { notifications, errors, success } = sources.notificator.extensionOfTheConference;
  // Builds a new object on each call. That is why the subscription compares by structure: by
  // identity, every run would count as a change, even with equal values.
  const getSettings = (): EndTimeSettings => ({
    stopTime: sources.getStopTime(),
    isShutdown: sources.hasShutdown(),
    isModerator: sources.hasModerator(),
    isConferenceActive: sources.hasConferenceActive(),
  });
  return {
    getSettings,
    /** Reports changes only. Returns the end of the subscription. */
    onChangeConferenceSettings: (onChange: (settings: EndTimeSettings) => void): (() => void) =>
      reaction(getSettings, (settings) => onChange(settings), { equals: compareStructural }),
    showTheConferenceWillEndInMinutes: (offer: {
      minutesToEnd: number;
      extendTimeInMinutes: number;
      onClick: () => void;
    }) => fire(notifications.theMeetingWillEndInMinutes.show(offer)),
    hideTheConferenceWillEndInMinutes: () => fire(notifications.theMeetingWillEndInMinutes.hide()),
    showErrorFailedToExtendConference: () => fire(errors.failedToExtendMeeting.show()),
    hideErrorFailedToExtendConference: () => fire(errors.failedToExtendMeeting.hide()),
    showSuccessTheConferenceWasSuccessfullyExtended: () => fire(success.theMeetingWasSuccessfullyExtended.show()),
    // Carries no values itself. A new end arrives later, through the getters and
    // onChangeConferenceSettings.
    offerRequestChangeConferenceSettings: () => sources.signalizatorChangeConferenceSettings.offerRequest(),
  };
}

export function createConferenceEndTimeServerApi({ serverApi, getConference }: ConferenceEndTimeSources) {
  return {
    async sendStopTime({ stopTime }: { stopTime: number }): Promise<void> {
      // Read when the request is sent rather than when the API is created, so it names the
      // conference the user is in at that moment.
      const conference = getConference();
      // Inside an async function this becomes a rejection, which the store handles like a refusal
      // by the server.
      if (!conference) throw new Error('Missing conference');
      // Waiting for the promise is what lets a refusal reach the caller; without it the store
      // would report success at once.
      await serverApi.requestEditConference({ conference, data: { stopTime, shutdown: true } }).promise;
    },
  };
}
