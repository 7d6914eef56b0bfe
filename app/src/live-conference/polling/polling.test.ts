/*
 * Drives the settings poller and the stream's features poller against real stores, with fake
 * timers and a server whose answers are scripted. An observable page stands for the app: changing
 * its number or readiness is what makes the pollers react. The tests count requests and aborts as
 * the clock moves, and check which values the store keeps, replaces or drops when the conference
 * changes or a request fails. A scripted answer has to be in place before the change or the tick
 * that sends the request.
 */
import { createErrorByStatus } from '@pelora/fetch-json';
import { OfferRequestEmitter } from '@pelora/framework';
import type { ConferenceFeatures, ConferenceRecord } from '@pelora/vcs-api';
import { msPerHour } from '@pelora/utils';
import { observable, runInAction } from 'mobx';
import { getSnapshot } from 'mobx-state-tree';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import { ConferenceSettingsModel } from '../store/ConferenceSettingsModel';
import { createConferenceSettingsAndFeatures } from '../store/createConferenceSettingsAndFeatures';
import { bindStreamConferenceFeatures } from './featuresPollers';
import { createStreamRequesterConferenceSettings } from './settingsPollers';

const INTERVAL = 10_000;
/**
 * The number arrives as text with leading zeros and the stop time as null; the store is expected
 * to hold 42 and 0.
 */
const RECORD = { number: '0042', webcast: true, stopTime: null, settings: { mosaic: '106' } };

/**
 * With no argument the clock stands still, but promise callbacks that are waiting get to run, so
 * an answer can reach the store.
 */
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
const refusal = (status: number, message?: string) => createErrorByStatus(status, { status, json: { message } });
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Settings and features share one fake request, so the answer mock counts the calls of whichever
 * poller the test starts.
 */
function watchStream() {
  const page = observable<{ number?: string; isReadyApp: boolean }>({ number: '42', isReadyApp: true });
  const answer = vi.fn<(conference: string) => Promise<object>>();
  const abort = vi.fn();
  const request = ({ conference }: { conference: string }) => ({
    promise: answer(conference) as Promise<ConferenceRecord & ConferenceFeatures>,
    abort,
  });
  return {
    answer,
    abort,
    // The action groups the changes, so reactions run after the last of them and see the new
    // number and readiness together.
    change: (changes: Partial<typeof page>) => runInAction(() => Object.assign(page, changes)),
    inputs: {
      appState: page,
      getActiveStreamNumber: () => page.number,
      requestInterval: INTERVAL,
      serverApi: { requestConference: request, requestConferenceFeaturesOrFail: request },
      conferenceStore: createConferenceSettingsAndFeatures(),
      signalizatorChangeConferenceSettings: new OfferRequestEmitter(),
    },
  };
}

async function pollSettings() {
  const { inputs, ...stream } = watchStream();
  stream.answer.mockResolvedValue(RECORD);
  const poller = createStreamRequesterConferenceSettings({ ...inputs, streamsStore: inputs.conferenceStore });
  // Subscribing sends the first request at once; the pass below lets its answer land, so a test
  // begins with one call counted and the record stored.
  poller.subscribe();
  onTestFinished(poller.unsubscribe);
  await pass();
  return {
    ...stream,
    settings: inputs.conferenceStore.conferenceSettings,
    signal: inputs.signalizatorChangeConferenceSettings,
  };
}

test('the settings follow the conference, less often while the page isn’t ready, and outlast it', async () => {
  const { settings, answer, abort, change, signal } = await pollSettings();
  expect(settings).toMatchObject({ number: 42, isEnabledStream: true, isCurrentLayoutAutoFocus: true, stopTime: 0 });

  // The answer has no webcast field and an unknown layout, which must become false and the
  // automatic code 108 and not keep the values of 42.
  answer.mockResolvedValue({ number: '43', recording: true, settings: { mosaic: '7' } });
  change({ number: '43', isReadyApp: false });
  // The change itself sends the second request. While the page isn't ready the next one comes
  // after three intervals, so one millisecond earlier there are still two calls.
  await pass(3 * INTERVAL - 1);
  expect(answer.mock.calls).toEqual([['42'], ['43']]);
  expect(settings).toMatchObject({ number: 43, isEnabledStream: false, recording: true, mosaic: '108' });

  // The third request never settles, so it is still open when the conference goes and there is
  // something to abort.
  answer.mockReturnValue(new Promise(() => {}));
  await pass(1);
  abort.mockClear();
  change({ number: undefined });
  // Without a conference an offered request must send nothing, so the count stays at three.
  signal.offerRequest();
  await pass(9 * INTERVAL);
  expect([answer.mock.calls.length, abort.mock.calls.length, settings.number]).toEqual([3, 1, 43]);
});

test('a conference begins with nothing of the last one, and with what is known of itself', async () => {
  const { settings, answer, change } = await pollSettings();
  settings.set({ number: 42, recording: true, isShutdown: true, stopTime: 1_800_000_000, mosaic: '106' });
  // With no answer ever arriving, what the store shows below comes from the change of number
  // alone.
  answer.mockReturnValue(new Promise(() => {}));
  // Leaving 42 and coming back to it keeps the stop time, since the stored number is still the
  // same.
  change({ number: undefined });
  change({ number: '42' });
  expect(settings.stopTime).toBe(1_800_000_000);
  // A different number puts the other fields back to their defaults, before any answer for 43.
  change({ number: '43' });
  expect(getSnapshot(settings)).toEqual(getSnapshot(ConferenceSettingsModel.create({ number: 43 })));

  // As a group call does before it calls in.
  settings.setNumber(44);
  settings.setIsTemporary(true);
  change({ number: '44' });
  expect([settings.number, settings.isTemporary]).toEqual([44, true]);
});

test.each([
  [404, 'This conference does not exist'],
  [422, 'Access denied'],
  [403, undefined],
])(
  'a second refusal %i "%s" in a row resets the settings, which are read on ever more seldom',
  async (status, message) => {
    const { settings, answer, signal } = await pollSettings();
    // One refusal followed by a good answer must not count towards the two in a row, which is why
    // the settings are still there after it.
    answer.mockRejectedValueOnce(refusal(status, message));
    await pass(INTERVAL);
    expect(settings.isAvailable).toBe(true);
    await pass(INTERVAL);

    answer.mockClear();
    answer.mockRejectedValue(refusal(status, message));
    await pass(2 * INTERVAL);
    expect(settings.isAvailable).toBe(false);
    // At the steady pace an hour would hold 360 reads of ten seconds each. Fewer than 40 shows
    // that the waits have grown, and more than 12 that reading hasn't stopped.
    await pass(msPerHour);
    expect(answer.mock.calls.length).toBeGreaterThan(12);
    expect(answer.mock.calls.length).toBeLessThan(40);

    answer.mockResolvedValue(RECORD);
    // An offered request doesn't wait for the long pause to end, and the good answer brings back
    // the normal pace: three reads in three intervals.
    signal.offerRequest();
    await pass();
    expect(settings.isAvailable).toBe(true);
    answer.mockClear();
    await pass(3 * INTERVAL);
    expect(answer).toHaveBeenCalledTimes(3);
  },
);

test('after any other failure the settings stay, and are read again at the next turn', async () => {
  const { settings, answer } = await pollSettings();
  answer.mockRejectedValueOnce(refusal(500, 'Try later'));
  await pass(INTERVAL);
  // The second call has failed, yet the number and the recording flag of the first answer are
  // still there.
  expect([answer.mock.calls.length, settings.recording, settings.number]).toEqual([2, false, 42]);
  answer.mockResolvedValue({ ...RECORD, recording: true });
  await pass(INTERVAL);
  expect([answer.mock.calls.length, settings.recording]).toEqual([3, true]);
});

test('features stay through any number of failures once they are known, and go with the conference', async () => {
  const { inputs, answer, change } = watchStream();
  const features = inputs.conferenceStore.conferenceFeatures;
  // Both getters need a successful status, so two times false means that nothing is known, not
  // that the server has refused reactions.
  const read = () => [features.isEnabledReactions, features.isDisabledWhiteboardByServer];
  // The answers are used in order: a failure, then one good record, then failures for the rest of
  // the test.
  answer.mockRejectedValueOnce(refusal(500)).mockResolvedValueOnce({ allowReactions: true, allowWhiteboard: false });
  answer.mockRejectedValue(refusal(500));
  onTestFinished(bindStreamConferenceFeatures(inputs));
  expect(read()).toEqual([false, false]);
  await pass();
  expect([...read(), features.isFailRequestStatus]).toEqual([false, false, true]);
  await pass(INTERVAL);
  expect(read()).toEqual([true, true]);
  // Calls three, four and five all fail, and the flags of the second call remain.
  await pass(3 * INTERVAL);
  expect([...read(), answer.mock.calls.length]).toEqual([true, true, 5]);

  change({ number: '43' });
  await pass();
  expect([...read(), features.isFailRequestStatus]).toEqual([false, false, true]);
  // With no conference the store goes back to idle, and the count stays at six however long the
  // clock runs.
  change({ number: undefined });
  await pass(5 * INTERVAL);
  expect([...read(), features.isIdleRequestStatus, answer.mock.calls.length]).toEqual([false, false, true, 6]);
});
