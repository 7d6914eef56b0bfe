/*
 * Runs the real store and both ports against fake sources and a fake clock. The settings are
 * observable, so a change travels the same way as in the app, through the core API into the model
 * and on to the notices. The tests then look at which notices are shown and what was sent to the
 * server.
 */
import { observable, runInAction } from 'mobx';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import type { EndTimeSettings } from './ConferenceEndTimeModel';
import { createConferenceEndTimeStore } from './createConferenceEndTimeStore';
import {
  type ConferenceEndTimeSources,
  createConferenceEndTimeCoreApi,
  createConferenceEndTimeServerApi,
} from './ports';

const NOW = 1_800_000_000;

const passSeconds = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);
beforeEach(() => void vi.useFakeTimers({ now: NOW * 1000 }));
afterEach(() => void vi.useRealTimers());

/**
 * By default the conference ends right now and every condition for an offer is met, so a single
 * changed value is enough to prevent it.
 */
function start(given: Partial<EndTimeSettings>) {
  const settings = observable({
    stopTime: NOW,
    isShutdown: true,
    isModerator: true,
    isConferenceActive: true,
    ...given,
  });
  // Holds what is on the screen: show adds a notice under its name and hide removes it, so the
  // size is the number of visible notices.
  const shown = new Map<string, { minutesToEnd: number; onClick(): void }>();
  const notice = (name: string) => ({
    show: (values: never) => shown.set(name, values),
    hide: () => shown.delete(name),
  });
  const change = (changes: Partial<EndTimeSettings>) => runInAction(() => Object.assign(settings, changes));
  // The server's value is kept apart from the settings and reaches them only through offerRequest.
  // Without that request the model would keep the old end.
  let stopTimeAtServer = settings.stopTime;
  const send = vi.fn(async ({ stopTime }: { stopTime: number }) => (stopTimeAtServer = stopTime));
  const sources = {
    notificator: {
      extensionOfTheConference: {
        notifications: { theMeetingWillEndInMinutes: notice('offer') },
        errors: { failedToExtendMeeting: notice('error') },
        success: { theMeetingWasSuccessfullyExtended: notice('success') },
      },
    },
    signalizatorChangeConferenceSettings: { offerRequest: () => change({ stopTime: stopTimeAtServer }) },
    serverApi: { requestEditConference: ({ data }: { data: { stopTime: number } }) => ({ promise: send(data) }) },
    getConference: () => '1',
    getStopTime: () => settings.stopTime,
    hasShutdown: () => settings.isShutdown,
    hasModerator: () => settings.isModerator,
    hasConferenceActive: () => settings.isConferenceActive,
  } as unknown as ConferenceEndTimeSources;
  const coreApi = createConferenceEndTimeCoreApi(sources);
  const store = createConferenceEndTimeStore({ coreApi, serverApi: createConferenceEndTimeServerApi(sources) });
  onTestFinished(store.destroy);
  return { shown, send, change, store };
}

// The offer also stands for 600 seconds after the end, so 601 is the first full second outside.
test.each([
  { isShutdown: false },
  { stopTime: 0 },
  { stopTime: NOW - 601 },
  { isModerator: false },
  { isConferenceActive: false },
])('nothing is offered with %j', (given) => expect(start(given).shown.size).toBe(0));

// With the end 900 seconds away the offer is due after 300. The extension moves the end to 1500,
// so the next offer is due at 900, which is 599 and 1 seconds after the click.
test('the offer comes ten minutes before the end, and after an extension ten minutes before the new one', async () => {
  const { shown, send, store } = start({ stopTime: NOW + 900 });
  await passSeconds(299);
  expect(shown.size).toBe(0);
  await passSeconds(1);
  expect(shown.get('offer')).toMatchObject({ minutesToEnd: 10, extendTimeInMinutes: 10 });

  shown.get('offer')!.onClick();
  await passSeconds(599);
  expect(send.mock.calls).toEqual([[{ stopTime: NOW + 1500, shutdown: true }]]);
  expect([...shown.keys()]).toEqual(['success']);
  await passSeconds(1);
  expect(shown.has('offer')).toBe(true);

  store.destroy();
  // No timer may be left, so destroying the store must also stop the clock of its model.
  expect(vi.getTimerCount()).toBe(0);
});

// 421 seconds are a little over 7 minutes and are rounded up to 8. Zero and overdue ends are
// raised to 1.
test.each([
  [421, 8],
  [0, 1],
  [-90, 1],
])('with %i seconds left the offer names %i minutes', (seconds, minutesToEnd) => {
  expect(start({ stopTime: NOW + seconds }).shown.get('offer')?.minutesToEnd).toBe(minutesToEnd);
});

test.each([
  { when: 'in a conference without an end', change: { stopTime: 0, isShutdown: false } },
  { when: 'after another moderator has extended it', change: { stopTime: NOW + 1021 } },
  { when: 'without the rights', change: { isModerator: false } },
  { when: 'after the call', change: { isConferenceActive: false } },
])('an offer that is clicked $when does nothing', async ({ change: changes }) => {
  const { shown, send, change } = start({ stopTime: NOW + 421 });
  // The handler is kept from before the change, like an offer that is still on the desktop after
  // the store has hidden it.
  const { onClick } = shown.get('offer')!;
  change(changes);
  onClick();
  // Lets pending promises finish, so that a request or a late notice would show up in the check.
  await passSeconds(0);
  expect([send.mock.calls, shown.size]).toEqual([[], 0]);
});

test('a refused extension shows an error in the offer’s place, which goes with the rights', async () => {
  const { shown, send, change } = start({ stopTime: NOW + 421 });
  send.mockRejectedValue(new Error('refused'));
  shown.get('offer')!.onClick();
  await passSeconds(5);
  expect([...shown.keys()]).toEqual(['error']);
  // Losing the rights turns the flag off, and the reaction then hides the error together with the
  // offer.
  change({ isModerator: false });
  expect(shown.size).toBe(0);
});
