/*
 * Checks the recording store with its real ports, without the button. Each case starts or stops a
 * recording, has the request accepted or refused, and then lets a poll report the first state
 * again.
 */
import { noop } from '@pelora/utils';
import { expect, onTestFinished, test } from 'vitest';

import { ConferenceSettingsModel } from '../../store/ConferenceSettingsModel';
import { createConferenceRecordingStore } from './createConferenceRecordingStore';
import { createConferenceRecordingCoreApi, createConferenceRecordingServerApi, type RecordingSources } from './ports';

test.each([
  { recording: false, isAccepted: true },
  { recording: false, isAccepted: false },
  { recording: true, isAccepted: true },
  { recording: true, isAccepted: false },
])('the button follows its answer, and then the next poll: %j', async ({ recording, isAccepted }) => {
  // The store reads this as soon as it subscribes, so the machine starts in the state of the case.
  const settings = ConferenceSettingsModel.create({ recording });
  const answer = async () => isAccepted || Promise.reject(new Error('refused'));
  // Has just the one request that the case should send. The plain error is no 507, so no message
  // has to be shown.
  const sources = {
    notificator: { others: { errors: { insufficientStorageSpace: { hide: noop } } } },
    serverApi: { [recording ? 'requestStopRecording' : 'requestStartRecording']: answer },
    getConference: () => '1',
    getConferenceSettings: () => settings,
    hasRecordingInServer: () => settings.recording,
  } as unknown as RecordingSources;
  const { state, executableActions, destroy } = createConferenceRecordingStore({
    coreApi: createConferenceRecordingCoreApi(sources),
    serverApi: createConferenceRecordingServerApi(sources),
  });
  onTestFinished(destroy);

  executableActions[recording ? 'stopRecording' : 'startRecording'].execute();
  // Pending in the same tick as execute, before any answer.
  expect(state.hasLoading()).toBe(true);
  await expect.poll(state.hasLoading).toBe(false);
  // An accepted stop gives false; a refused one returns to true.
  expect(state.hasRecording()).toBe(isAccepted ? !recording : recording);

  // Another moderator has undone it meanwhile.
  settings.set({ number: 1, recording });
  // After an accepted start the settings hold true, so the reported false is a change and moves
  // the machine back. After a refusal the report brings nothing new.
  expect(state.hasRecording()).toBe(recording);
});
