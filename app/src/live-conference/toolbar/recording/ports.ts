/*
 * Gives the recording store its access to notifications, settings and server. The core side shows
 * or hides the storage error, notes a successful change and watches the reported flag. The server
 * side sends start and stop for the current conference and recognises the 507 error.
 */
import { has507Error } from '@pelora/fetch-json';
import type { ServerApiBinding } from '@pelora/sdk';
import type { ServerApi } from '@pelora/vcs-api';
import { reaction } from 'mobx';

import { catchNotificationCommandFailure as fire, type Notificator } from '../../../shared';
import type { ConferenceSettings } from '../../contracts';

export type RecordingSources = {
  notificator: Pick<Notificator, 'others'>;
  serverApi: Pick<ServerApiBinding<ServerApi>, 'requestStartRecording' | 'requestStopRecording'>;
  getConference: () => string | undefined;
  getConferenceSettings: () => Pick<ConferenceSettings, 'setRecording'>;
  /**
   * Read inside a MobX reaction, so it has to read observable data; otherwise changes would go
   * unnoticed.
   */
  hasRecordingInServer: () => boolean;
};

export type ConferenceRecordingCoreApi = ReturnType<typeof createConferenceRecordingCoreApi>;
export type ConferenceRecordingServerApi = ReturnType<typeof createConferenceRecordingServerApi>;

export function createConferenceRecordingCoreApi({
  notificator,
  getConferenceSettings,
  hasRecordingInServer,
}: RecordingSources) {
  const { insufficientStorageSpace } = notificator.others.errors;
  return {
    showInsufficientStorageSpaceError: () => fire(insufficientStorageSpace.show()),
    hideInsufficientStorageSpaceError: () => fire(insufficientStorageSpace.hide()),
    // For the button to follow a later undo, this has to reach the data that hasRecordingInServer
    // reads, as it does in the tests.
    noteRecording: (isRecording: boolean) => getConferenceSettings().setRecording(isRecording),
    /** Reports at once, too. Returns the end of the subscription. */
    onChangeRecording: (callbacks: {
      callbackStartRecording: () => void;
      callbackStopRecording: () => void;
    }): (() => void) =>
      reaction(
        hasRecordingInServer,
        (isRecording) => (isRecording ? callbacks.callbackStartRecording() : callbacks.callbackStopRecording()),
        { fireImmediately: true },
      ),
  };
}

export function createConferenceRecordingServerApi({ serverApi, getConference }: RecordingSources) {
  // Both requests differ only in the operation's name. The conference is looked up at each call.
  const ask = (operation: keyof RecordingSources['serverApi']) => async () => {
    const conference = getConference();
    // Without a conference the promise resolves and nothing is sent. A rejected request passes
    // through to the store, which needs the error for has507Error.
    if (conference) await serverApi[operation]({ conference });
  };
  return {
    requestStartRecording: ask('requestStartRecording'),
    requestStopRecording: ask('requestStopRecording'),
    has507Error,
  };
}
