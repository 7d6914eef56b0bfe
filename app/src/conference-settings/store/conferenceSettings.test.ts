/*
 * Tests the dialog's logic through the presenter, as the views use it, with fake sources in place
 * of the server and the page. The helper open builds the presenter and a log, and load also waits
 * until the record has arrived. Tests then call the view's callbacks and compare the log, whose
 * order matters, or the view's getters. The clock is fixed, so proposed stop times can be written
 * out as literal values.
 */
import { createErrorByStatus, createNetworkError } from '@pelora/fetch-json';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import type { ConferenceSettingsSources } from '../contracts';
import { ConferenceSettingsModalPresenter } from './ConferenceSettingsModalPresenter';

/**
 * The hour ahead is 01:31:20, so the stop time proposed at this moment is 01:35:00.
 */
const NOW = Date.parse('2026-10-25T00:31:20Z');
const FLAGS = {
  openConference: true,
  shutdown: false,
  showSelfVideo: false,
  partsWithoutVideo: true,
  displayWatermark: false,
};
/**
 * Differs from the form's values on purpose-built points: the PIN is a number, the description has
 * a symbol that the form strips, and chat is no field of the form. None of them may count as a
 * change.
 */
const RECORD = { description: 'R&D', active: true, temporary: false, settings: { ...FLAGS, pin: 123, chat: true } };

beforeEach(() => void vi.useFakeTimers({ now: NOW }));
afterEach(() => void vi.useRealTimers());

/**
 * Advancing by zero lets the promises that are already settled run their callbacks, without moving
 * the clock.
 */
const settle = () => vi.advanceTimersByTimeAsync(0);

type Options = { record?: object; failing?: Partial<Record<string, object>>; isScheduled?: boolean };

/** `log` tells, in order, what has reached the server and the page. */
function open({ record = {}, failing = {}, isScheduled = false }: Options = {}) {
  const log: unknown[] = [];
  const answer = (name: string, value?: unknown) =>
    name in failing ? Promise.reject(failing[name]) : Promise.resolve(value);
  const request =
    (name: string, value?: unknown) =>
    ({ data }: { data?: object }) => {
      // A save is logged as the data it sends, other requests by name. The load is left out, so
      // the log begins with what the user does.
      if (name !== 'load') log.push(data ?? name);
      return { promise: answer(name, value), abort: () => {} };
    };
  const notice = (name: string) => ({
    show() {
      log.push(name);
      // Questions answer through the same table: a rejection of stop? plays the user's decline.
      return answer(name);
    },
    hide() {},
  });
  const sources = {
    getConference: () => '3001',
    hasScheduled: () => isScheduled,
    onClose: () => log.push('closed'),
    signalizatorChangeConferenceSettings: { offerRequest: () => log.push('signal') },
    serverApi: {
      requestConference: request('load', { ...RECORD, ...record }),
      requestEditConference: request('save'),
      requestConferencePin: request('pin', '555'),
      requestStartConference: request('start'),
      requestStopConference: request('stop'),
    },
    notificator: {
      conferences: {
        errors: { failedToEditMeeting: notice('failed') },
        notifications: { settingsSaved: notice('saved') },
      },
      confirms: {
        confirmRemoveConference: notice('remove?'),
        confirmStopAndRemoveConference: notice('stop and remove?'),
        confirmStopConference: notice('stop?'),
      },
    },
  };
  const presenter = new ConferenceSettingsModalPresenter(sources as unknown as ConferenceSettingsSources);
  // Runs after each test, also for a presenter that the test has destroyed itself.
  onTestFinished(() => presenter.destroy());
  return { log, presenter, view: presenter.createPropsView() };
}

async function load(options?: Options) {
  const opened = open(options);
  await settle();
  return opened;
}

// Limits are checked after cleaning: an ampersand with 130 letters passes, because 130 remain,
// while 131 letters are too long. A text of forbidden symbols alone becomes empty and is reported
// as required. Sixteen zeros give the error about the leading zero, not the one about length.
test.each([
  ['setPin', '12a3-4', undefined],
  ['setPin', '', undefined],
  ['setPin', '1'.repeat(15), undefined],
  ['setPin', '1'.repeat(16), 'pinIsTooLong'],
  ['setPin', '0'.repeat(16), 'pinShouldNotStartWithZero'],
  ['setDescription', '<&/>', 'fieldIsRequired'],
  ['setDescription', `&${'x'.repeat(130)}`, undefined],
  ['setDescription', 'x'.repeat(131), 'descriptionIsTooLong'],
] as const)('%s(%j) gives the error %s', async (setter, text, error) => {
  const { view } = await load();
  view[setter](text);
  expect([view.getErrorPin() ?? view.getErrorDescription(), view.hasDisabledSaveButton()]).toEqual([error, !!error]);
});

test('saving is offered after a change, sends nothing else, and closes before it tells', async () => {
  const { view, log } = await load();
  view.setShutdown(true);
  view.setShutdown(false);
  view.setPin('1-2-3');
  // All is as loaded again: the proposed time went with the switch, and 1-2-3 is cleaned to the
  // loaded 123.
  expect(view.hasDisabledSaveButton()).toBe(true);
  view.setPin('');
  view.onSaveSettings();
  expect([view.hasRequestLoading(), view.hasDisabledSaveButton()]).toEqual([true, true]);
  await settle();
  // An emptied PIN is sent as null, and no other value goes with it.
  expect(log).toEqual([{ pin: null }, 'closed', 'signal', 'saved']);
});

/**
 * Forty seconds ahead, at 00:32:00: near, but not passed, so it must be kept and not replaced by a
 * proposal.
 */
const AHEAD = { stopTime: NOW / 1000 + 40 };
const ENDING = { ...AHEAD, settings: { ...RECORD.settings, shutdown: true } };
test.each([
  ['none, once it is to end', {}, true, '2026-10-25T01:35:00Z'],
  ['one that has passed', { stopTime: NOW / 1000 - 1 }, true, '2026-10-25T01:35:00Z'],
  ['one ahead', AHEAD, true, '2026-10-25T00:32:00Z'],
  ['one ahead, but not running', { ...AHEAD, active: false }, true, undefined],
  ['one ahead that is moved', ENDING, new Date('2026-10-25T03:00:30Z'), '2026-10-25T03:00:00Z'],
])('the stop time that is sent for a conference with %s', async (_, record, change, expected) => {
  const { view, log } = await load({ record });
  if (change instanceof Date) view.onChangeStopTime(change);
  else view.setShutdown(change);
  // No waiting is needed before the log is read, since the request goes out within this call.
  view.onSaveSettings();
  const stopTime = expected && Date.parse(expected) / 1000;
  // For the conference that is not running the expected time is undefined, which toEqual treats
  // the same as a missing key.
  expect(log).toEqual([{ shutdown: true, stopTime }]);
});

test.each([
  ['that was proposed', undefined],
  ['that was chosen', new Date('2026-10-25T02:00:00Z')],
])('an end %s and has passed when it is saved is proposed anew', async (_, chosen) => {
  const { view, log } = await load();
  view.setShutdown(true);
  if (chosen) view.onChangeStopTime(chosen);
  // Jumps past both 01:35 and 02:00. The new proposal is an hour after 07:31:20, rounded up to
  // 08:35.
  vi.setSystemTime('2026-10-25T07:31:20Z');
  view.onSaveSettings();
  expect(log).toEqual([{ shutdown: true, stopTime: Date.parse('2026-10-25T08:35:00Z') / 1000 }]);
});

test('an end that is as it was loaded is not sent with another change', async () => {
  const { view, log } = await load({ record: ENDING });
  view.setDescription('Typed');
  view.onSaveSettings();
  // The switch is on and the conference runs, yet neither the switch nor the time was changed, so
  // neither is sent.
  expect(log).toEqual([{ description: 'Typed' }]);
});

test('a refused save leaves the form, and one that outlives its dialog still tells', async () => {
  const refused = await load({ failing: { save: new Error('No') } });
  refused.view.setDescription('Typed');
  refused.view.onSaveSettings();
  const left = await load();
  left.view.onSaveSettings();
  // The dialog goes while the save is still under way; its answer must nevertheless be reported.
  left.presenter.destroy();
  await settle();
  // The first entry is the data that was sent, so it is cut off; no closed may follow it.
  expect([refused.log.slice(1), refused.view.getDescription()]).toEqual([['failed'], 'Typed']);
  expect(refused.view.hasDisabledSaveButton()).toBe(false);
  expect(left.log.at(-1)).toBe('saved');
});

test.each([
  ['a lost answer', createNetworkError(), [{ openConference: true }]],
  ['a refusal', createErrorByStatus(422, { status: 422 }), []],
])('after %s, what is taken back can be saved if the server may have stored it', async (_, save, sent) => {
  const { view, log } = await load({ failing: { save } });
  view.setOpenConference(false);
  view.onSaveSettings();
  await settle();
  view.setOpenConference(true);
  // The value equals the loaded one again. After a refusal that leaves nothing to save, but after
  // a lost answer it still counts as a change.
  expect(view.hasDisabledSaveButton()).toBe(sent.length === 0);
  if (!view.hasDisabledSaveButton()) view.onSaveSettings();
  expect(log).toEqual([{ openConference: false }, 'failed', ...sent]);
});

// The question depends on the conference: permanent, temporary, or scheduled and not begun. A stop
// that fails closes the dialog all the same, and a decline sends nothing and leaves it open.
test.each([
  [{}, ['stop?', 'stop', 'closed']],
  [{ record: { temporary: true }, failing: { stop: new Error('No') } }, ['stop and remove?', 'stop', 'closed']],
  [{ record: { temporary: true, active: false }, isScheduled: true }, ['remove?', 'stop', 'closed']],
  [{ failing: { 'stop?': new Error('action canceled') } }, ['stop?']],
])('stopping with %j', async (options, expected) => {
  const { view, log } = await load(options);
  view.onStopConference();
  await settle();
  // Only the declined row has a single entry, and only there is the model still in SUCCESS; the
  // others ended in the loading state.
  expect([log, view.hasSuccess()]).toEqual([expected, expected.length === 1]);
});

test('a denied load closes the dialog, another failure shows, and neither counts once the dialog has gone', async () => {
  const denied = { failing: { load: new Error('Access denied') } };
  // Uses open and not load, so that the answer is still on its way when the presenter is
  // destroyed.
  const gone = open(denied);
  gone.presenter.destroy();
  const [closed, failed] = [await load(denied), await load({ failing: { load: new Error('Away') } })];
  expect([gone.log, closed.log, failed.log, failed.view.hasFail()]).toEqual([[], ['closed'], [], true]);
});

test.each([
  [{}, /^555$/],
  [{ pin: new Error('Away') }, /^[1-9]\d{6}$/],
])('a PIN is generated, with the failures %j too', async (failing, expected) => {
  const { view } = await load({ failing });
  view.onGeneratePinCode();
  await settle();
  // The server's 555 is taken as it is. When the request fails, seven digits are made up, the
  // first of them not zero.
  expect(view.getPin()).toMatch(expected);
});
