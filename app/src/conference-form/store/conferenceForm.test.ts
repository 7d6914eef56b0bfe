/*
 * Tests the form through its real stores and server ports, with a fake server beneath them.
 * `openForm` loads a form and flattens its fields into one object; a test sets fields, saves, and
 * compares the data that reached the server. The fake reads its answers from a mutable `present`,
 * so a test can play another user who changes the conference between loading and saving. Tests
 * that depend on the date fix the clock and the time zone before they open a form.
 */
import { createErrorByStatus, createNetworkError } from '@pelora/fetch-json';
import type { ServerApiBinding } from '@pelora/sdk';
import { createMessageFormatter, uiCatalogs } from '@pelora/translations';
import type { ConferenceData, ConferenceSchedule, ConferenceSettings, ServerApi } from '@pelora/vcs-api';
import { when } from 'mobx';
import { afterEach, describe, expect, onTestFinished, test, vi } from 'vitest';

import { formatRepeatRule } from '../schedule/formatRepeatRule';
import type { ConferenceFormCoreApi } from './ConferenceFormCoreApi';
import { CreateConferenceServerApi, EditConferenceServerApi } from './serverPorts';
import { createConferenceFormStores } from './useConferenceFormStores';

/**
 * Used both as the defaults of a new conference and as the settings of a loaded one.
 */
const SWITCHES = {
  openConference: false,
  customLayoutLecturer: false,
  partsWithoutVideo: true,
  micOff: true,
  displayWatermark: false,
  chat: true,
};

/**
 * Its start and end have passed by June 2026, when most schedule tests play. The weekdays are out
 * of order and the duration of 1200 exceeds the 999 the field keeps, so a value rebuilt from the
 * fields is told from one that was sent back as loaded.
 */
const WEEKLY: ConferenceSchedule = {
  enabled: true,
  startDate: '2026-01-05T09:30:00.000+01:00',
  duration: 1200,
  repeat: true,
  frequency: 'weekly',
  interval: 2,
  weekDays: [3, 1],
  intervalTypeDays: 'every_n_days',
  intervalTypeMonths: 'by_first_weekday_in_month',
  endType: 'until',
  endDate: '2026-02-01',
};

/**
 * Has the shape of a request: a promise and an `abort`, which does nothing here because the
 * promise is already resolved.
 */
const answer = <Value>(value: Value) => ({ promise: Promise.resolve(value), abort() {} });

/**
 * Call it before opening the form, so that the form reads this clock and starts its timers on it.
 */
function travelTo(zone: string, now: string) {
  vi.stubEnv('TZ', zone);
  vi.useFakeTimers({ now: new Date(now) });
}

afterEach(() => {
  // Tests that do not travel run on the real clock, so a fake one must not carry over.
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

type Present = Partial<ConferenceSettings> & { participants?: string[]; isAway?: boolean };

/**
 * With a schedule it edits a permanent conference; without one it makes a new conference. `present` is what the server has
 * at each moment. The first saves fail with `failures`.
 */
async function openForm(schedule?: Partial<ConferenceSchedule>, present: Present = {}, failures: unknown[] = []) {
  const sent: Partial<ConferenceData>[] = [];
  // Records the data before it decides the outcome, so a save that fails still counts as sent.
  // With one failure given, the first save is rejected and the second succeeds.
  const take = ({ data }: { data: Partial<ConferenceData> }) => {
    sent.push(data);
    return failures.length > 0 ? { promise: Promise.reject(failures.shift()), abort() {} } : answer({});
  };
  // Has just the requests these tests need. Typed as `unknown` so that it can be cast to the full
  // binding below.
  const server: unknown = {
    requestConferenceCreateInfo: () =>
      answer({
        defaultSetting: SWITCHES,
        moderators: [{ number: '1001', description: 'Anna' }],
        pin: 1234,
        email: 'anna@example.org',
        emailEnabled: true,
        permanentConferenceExists: false,
      }),
    requestConference: () => {
      // Looked up at each request, so a test can load the form first and cut the connection
      // afterwards.
      if (present.isAway) return { promise: Promise.reject(createNetworkError()), abort() {} };
      // Built anew for each request with `present` spread last, so a changed setting appears in
      // the next answer.
      return answer({
        number: '3001',
        description: 'R&D <weekly>',
        temporary: false,
        active: false,
        settings: {
          ...SWITCHES,
          pin: 77,
          creatorEmail: '',
          invitedEmails: [],
          sendEmailNotification: false,
          moderators: [],
          schedule,
          ...present,
        },
      });
    },
    // Fails on purpose, which leads to the PIN that the form makes up itself.
    requestConferencePin: () => ({ promise: Promise.reject(new Error('No PIN')), abort() {} }),
    participantsAPI: {
      requestParticipants: () => answer({ participants: (present.participants ?? []).map((number) => ({ number })) }),
    },
    requestAddConference: take,
    requestEditConference: take,
  };
  const sources = {
    serverApi: server as ServerApiBinding<ServerApi>,
    statusSynchronization: { onChangeStatuses: () => () => {} },
    getConferenceNumber: () => '3001',
    getUserNumber: () => '1001',
  };
  // Covers the notices that loading and saving call for. A test that triggers another one has to
  // add it here.
  const notices: Partial<ConferenceFormCoreApi> = {
    hideAllNotifications() {},
    showSuccessSavingForm() {},
    showFailedToSaveFormError() {},
  };
  const stores = createConferenceFormStores({
    coreApi: notices as ConferenceFormCoreApi,
    serverApi: schedule ? new EditConferenceServerApi(sources) : new CreateConferenceServerApi(sources),
  });
  // Registered before the load is awaited, so the stores are destroyed even when the load or an
  // assertion fails.
  onTestFinished(() => stores.destroy());
  const { state, executableActions } = stores.formStore;
  // Until the load has landed, the fields have no loaded values to compare a change with.
  await when(state.hasSynced);
  return {
    ...state,
    ...state.getIdentityFields(),
    ...state.getStartFields(),
    ...state.getEmailFields(),
    ...state.getSettingsFields(),
    executableActions,
    close: stores.destroy,
    async save() {
      // Waits for `onFinally` and not `onSuccess`, so that a failed save ends the wait as well.
      await new Promise<void>((onFinally) => executableActions.save.execute(undefined, { onFinally }));
      // Gives undefined when nothing has gone out yet. After an earlier save, it would give that
      // save's data again.
      return sent.at(-1);
    },
  };
}

async function openRepeatingForm() {
  const form = await openForm();
  form.nameField.setValue('Stand-up');
  // The order counts: repetition is lost when the conference is not permanent, so that switch is
  // turned on first and repetition last.
  for (const field of [form.permanentConferenceField, form.enableScheduleField, form.repeatEnabledField])
    field.setValue(true);
  form.endTypeField.setValue('after_end_date');
  return form;
}

describe('schedules', () => {
  // The proposed start is the first five-minute mark more than four minutes ahead: at 10:00:59
  // that is 10:05, but at 10:01:00 it is 10:10. The proposed last day is not counted from that
  // start. At 23:58 on New Year's Eve both fall on 1 January, whereas at 23:59:10 on 28 February
  // 2028 the start is on the 29th and the last day is 1 March.
  test.each([
    ['an ordinary minute', 'Europe/Berlin', '2026-06-10T10:00:59+02:00', '2026-06-10T10:05:00.000+02:00', '2026-06-11'],
    ['a mark too near', 'Europe/Berlin', '2026-06-10T10:01:00+02:00', '2026-06-10T10:10:00.000+02:00', '2026-06-11'],
    ['the skipped hour', 'Europe/Berlin', '2026-03-29T01:58:00+01:00', '2026-03-29T03:05:00.000+02:00', '2026-03-30'],
    ['the repeated hour', 'Europe/Berlin', '2026-10-25T02:30:20+01:00', '2026-10-25T02:35:00.000+01:00', '2026-10-26'],
    ['a day of 25 hours', 'Europe/Berlin', '2026-10-25T00:10:00+02:00', '2026-10-25T00:15:00.000+02:00', '2026-10-26'],
    ['half hours', 'America/St_Johns', '2026-01-15T20:00:00-03:30', '2026-01-15T20:05:00.000-03:30', '2026-01-16'],
    ['the new year', 'Asia/Kolkata', '2026-12-31T23:58:00+05:30', '2027-01-01T00:05:00.000+05:30', '2027-01-01'],
    ['the last minute', 'Asia/Tokyo', '2028-02-28T23:59:10+09:00', '2028-02-29T00:05:00.000+09:00', '2028-03-01'],
    ['no midnight', 'America/Santiago', '2026-09-05T12:00:00-04:00', '2026-09-05T12:05:00.000-04:00', '2026-09-06'],
  ])('what is proposed and sent at %s', async (_, zone, now, startDate, endDate) => {
    travelTo(zone, now);
    const form = await openRepeatingForm();
    expect((await form.save())?.schedule).toMatchObject({ startDate, endDate });
  });

  // The start is a moment and the last day is a calendar date, so they have to survive a change of
  // zone in different ways. The dates include the day summer time ends and a leap day.
  test.each([
    ['2026-03-31T09:00:00.000+02:00', '2026-10-25'],
    ['2028-02-29T23:55:00.000+01:00', '2028-03-20'],
  ])('a start at %s and the last day %s hold in every zone, and go back as they came', async (startDate, endDate) => {
    travelTo('Europe/Berlin', '2026-03-01T12:00:00+01:00');
    const form = await openRepeatingForm();
    form.timestampField.setValue(Date.parse(startDate));
    // Without an offset this is read as local time, so the field gets midnight in the zone of the
    // moment.
    form.endDateField.setValue(new Date(`${endDate}T00:00`).getTime());
    const schedule = (await form.save())?.schedule;
    expect(schedule).toMatchObject({ startDate, endDate, endType: 'until' });

    for (const zone of ['America/Los_Angeles', 'Pacific/Kiritimati', 'Asia/Kathmandu']) {
      // Changes the zone and leaves the clock alone, so the same schedule is opened at the same
      // moment elsewhere.
      vi.stubEnv('TZ', zone);
      // oxlint-disable-next-line no-await-in-loop -- a process has one zone at a time
      const other = await openForm(schedule);
      expect(other.timestampField.getValue()).toBe(Date.parse(startDate));
      // The `sv` locale writes a date as year-month-day, which makes the local day comparable with
      // `endDate`.
      expect(new Date(other.endDateField.getValue()).toLocaleDateString('sv')).toBe(endDate);
      // An unrelated change, without which there would be no schedule to send. The dates must
      // still go back with the offset they came with.
      other.durationField.setValue('60');
      expect((await other.save())?.schedule).toMatchObject({ startDate, endDate });
    }
  });

  // At 02:02 the mark 02:05 is too near, so 02:10 is proposed. Seven minutes later it is exactly
  // one minute ahead and still holds; one second more and it gives way to 02:15.
  test('the dates stay ahead in a form that is left open, also in the repeated hour', async () => {
    travelTo('Europe/Berlin', '2026-10-25T02:02:00+01:00');
    const { timestampField, endDateField } = await openRepeatingForm();
    vi.advanceTimersByTime(7 * 60_000);
    // The offset is spelled out because 02:10 comes twice in this night.
    expect(timestampField.getValue()).toBe(Date.parse('2026-10-25T02:10+01:00'));
    vi.advanceTimersByTime(1000);
    expect(timestampField.getValue()).toBe(Date.parse('2026-10-25T02:15+01:00'));
    // Today is too early for a last day, so the field answers with tomorrow.
    endDateField.setValue(new Date('2026-10-25T00:00').getTime());
    expect(endDateField.getValue()).toBe(Date.parse('2026-10-26T00:00+01:00'));
  });

  // On waking at 08:05 a start that has passed becomes 08:10, whether it was proposed or chosen. A
  // chosen 08:07 is still more than a minute ahead and is left alone.
  test.each([
    ['that is proposed moves on', undefined, '2026-06-11T08:10:00.000+02:00'],
    ['that was chosen and has passed moves on, too', '2026-06-11T08:00+02:00', '2026-06-11T08:10:00.000+02:00'],
    ['that was chosen and lies ahead stays', '2026-06-11T08:07+02:00', '2026-06-11T08:07:00.000+02:00'],
  ])('while the computer sleeps no timer runs, and yet a start %s', async (_, chosen, startDate) => {
    travelTo('Europe/Berlin', '2026-06-10T17:00:00+02:00');
    const form = await openRepeatingForm();
    if (chosen) form.timestampField.setValue(Date.parse(chosen));
    // Moves the clock without firing the timers it passes, as sleep does. The second that follows
    // lets the form notice.
    vi.setSystemTime('2026-06-11T08:05:20+02:00');
    vi.advanceTimersByTime(1000);
    expect((await form.save())?.schedule).toMatchObject({ startDate, endDate: '2026-06-12' });
  });

  test('renaming sends the name alone, though the dates have passed and their stand-ins have moved on', async () => {
    travelTo('Europe/Berlin', '2026-06-10T23:00:00+02:00');
    const form = await openForm(WEEKLY);
    // The field drops `&`, `<` and `>` from the loaded name, and that alone must not count as a
    // change.
    expect([form.nameField.getValue(), form.canSave()]).toEqual(['RD weekly', false]);
    vi.advanceTimersByTime(2 * 3_600_000);
    // Off and on again ends at the loaded value, so the schedule must not be sent, although the
    // form by now shows other dates.
    form.enableScheduleField.setValue(false);
    form.enableScheduleField.setValue(true);
    form.nameField.setValue('Research');
    expect(await form.save()).toEqual({ description: 'Research' });
  });

  // The 31st of January 2026 is a Saturday. Counted by day, the series skips June, which has no
  // 31st, and goes on to 31 July; counted by weekday, the first Saturday of June has passed and 4
  // July is next.
  const MONTHLY = { frequency: 'monthly', startDate: '2026-01-31T14:00:00.000+01:00', interval: 1 } as const;
  const DAILY = { frequency: 'daily', startDate: '2026-06-01T14:00:00.000+02:00' } as const;
  // The clock stands at 23:00 on Wednesday, 10 June. Two-week steps from 5 January reach the week
  // of 8 June, whose Wednesday meeting is over, so the next start is Monday, 22 June. Steps of
  // three days from 1 June reach the 10th, also over, and then the 13th. The Tokyo series falls on
  // Sunday at 23:00 in Berlin and keeps that local time in summer.
  test.each<[string, Partial<ConferenceSchedule>, string]>([
    ['every second Monday and Wednesday', {}, '2026-06-22T09:30+02:00'],
    ['every Wednesday', { interval: 1, weekDays: [3] }, '2026-06-17T09:30+02:00'],
    ['every week', { interval: 1, weekDays: [] }, '2026-06-15T09:30+02:00'],
    ['every third day', { ...DAILY, interval: 3 }, '2026-06-13T14:00+02:00'],
    [
      'every workday',
      { ...DAILY, intervalTypeDays: 'workdays', startDate: '2026-06-05T22:00:00.000+02:00' },
      '2026-06-11T22:00+02:00',
    ],
    ['every 31st', { ...MONTHLY, intervalTypeMonths: 'by_day_of_month' }, '2026-07-31T14:00+02:00'],
    ['every first Saturday', MONTHLY, '2026-07-04T14:00+02:00'],
    [
      'every Monday of somebody in Tokyo',
      { interval: 1, weekDays: [1], startDate: '2026-01-05T07:00:00.000+09:00' },
      '2026-06-14T23:00+02:00',
    ],
    [
      'every Monday, told in UTC',
      { interval: 1, weekDays: [1], startDate: '2026-01-04T23:30:00.000Z' },
      '2026-06-15T00:30+02:00',
    ],
  ])('a series of %s shows its next start, and an untouched one is sent as it was loaded', async (_, loaded, next) => {
    travelTo('Europe/Berlin', '2026-06-10T23:00:00+02:00');
    const form = await openForm({ ...WEEKLY, ...loaded });
    expect(new Date(form.timestampField.getValue())).toEqual(new Date(next));
    // Makes the schedule worth sending without touching the start, which must go back in its
    // loaded spelling and not as the date on display.
    form.durationField.setValue('45');
    expect((await form.save())?.schedule?.startDate).toBe(loaded.startDate ?? WEEKLY.startDate);
  });

  // What the form shows at 23:00 in place of dates that have passed: the next usable mark and the
  // following day.
  const [SHOWN_START, SHOWN_END] = ['2026-06-10T23:05:00.000+02:00', '2026-06-11'];
  const NEXT_START = '2026-06-22T09:30:00.000+02:00';
  // Half an hour before the clock of this test. With 1200 minutes the meeting is still on; with 30
  // it ended at 23:00 and counts as over.
  const STARTED = '2026-06-10T22:30:00.000+02:00';
  const ONCE = { repeat: false, endType: 'forever' } as const;
  // Each row gives what was loaded, what is typed, and the part of the sent schedule that differs
  // from the loaded one. Dates that have passed are replaced when the change brings them into use:
  // switching the schedule on sends the dates and the 999 minutes on display, while a new weekday
  // leaves the old start in place. Ending a repetition sends the next start, as a single meeting
  // in January would be over.
  test.each<[string, Partial<ConferenceSchedule>, object, Partial<ConferenceSchedule>]>([
    ['another weekday', {}, { weekDaysField: ['monday'] }, { weekDays: [1] }],
    ['one more weekday', { weekDays: [1] }, { weekDaysField: ['wednesday', 'monday'] }, { weekDays: [3, 1] }],
    ['another duration', {}, { durationField: '45' }, { duration: 45 }],
    ['another end', {}, { endDateField: Date.parse('2026-07-01T00:00+02:00') }, { endDate: '2026-07-01' }],
    ['the end of the schedule', {}, { enableScheduleField: false }, { enabled: false }],
    [
      'an end date',
      { endType: 'forever' },
      { endTypeField: 'after_end_date' },
      { endType: 'until', endDate: SHOWN_END },
    ],
    [
      'a repetition',
      ONCE,
      { repeatEnabledField: true },
      { ...ONCE, repeat: true, startDate: SHOWN_START, endDate: SHOWN_END },
    ],
    [
      'a schedule',
      { enabled: false },
      { enableScheduleField: true },
      { enabled: true, duration: 999, startDate: SHOWN_START, endDate: SHOWN_END },
    ],
    ['a meeting that is still on', { ...ONCE, startDate: STARTED }, { durationField: '60' }, { duration: 60 }],
    [
      'a meeting that is over',
      { ...ONCE, startDate: STARTED, duration: 30 },
      { durationField: '60' },
      { duration: 60, startDate: SHOWN_START },
    ],
    ['the last of a series', { ...WEEKLY }, { repeatEnabledField: false }, { repeat: false, startDate: NEXT_START }],
  ])('%s is sent, and what has passed and is untouched stays as it was', async (_, loaded, typed, sent) => {
    travelTo('Europe/Berlin', '2026-06-10T23:00:00+02:00');
    const form = await openForm({ ...WEEKLY, ...loaded });
    // The cast satisfies the compiler; the keys are names of various fields, each given a value of
    // its own type.
    for (const [name, value] of Object.entries(typed)) form[name as 'nameField'].setValue(value);
    // At 23:01 the proposed 23:05 is still more than a minute ahead, so the wait must not alter
    // what is sent.
    vi.advanceTimersByTime(60_000);
    // Compares the whole schedule, so a field that changed without being touched fails the test as
    // well.
    expect((await form.save())?.schedule).toEqual({ ...WEEKLY, ...loaded, ...sent });
  });

  test.each([
    [{ intervalTypeDays: 'workdays' }, 'Repeat Monday through Friday'],
    [{ frequency: 'weekly', weekDays: ['wednesday', 'monday'] }, 'Repeat on Mon, Wed'],
    [{ frequency: 'monthly', interval: '2' }, 'Repeat on day 31 of every 2 month'],
    [
      { frequency: 'monthly', intervalTypeMonths: 'by_weekday_in_month', endType: 'after_end_date' },
      'Repeat on the 1st Tuesday of every month until 04/05/2026',
    ],
  ] satisfies [Partial<Parameters<typeof formatRepeatRule>[0]>, string][])('%j reads "%s"', (rule, text) => {
    // Months count from zero here: these are 31 March 2026, a Tuesday, and 5 April.
    const dates = { timestamp: new Date(2026, 2, 31).getTime(), endDate: new Date(2026, 3, 5).getTime() };
    const modes = { intervalTypeDays: 'every_n_days', intervalTypeMonths: 'by_day_of_month' } as const;
    expect(
      formatRepeatRule(
        { ...dates, ...modes, frequency: 'daily', interval: '1', endType: 'forever', weekDays: [], ...rule },
        createMessageFormatter('en', uiCatalogs.en),
        'en',
      ),
    ).toBe(text);
  });
});

describe('fields', () => {
  // Each row gives the typed text, what the field keeps of it, and the resulting error. Fields
  // clean up before they check: `0-12 3` becomes `0123` and fails for its leading zero, and 1000
  // minutes are cut to 999 and pass. A PIN of 16 digits is kept whole and refused, and an empty
  // entry between two commas in the invitation list does no harm.
  test.each([
    ['nameField', ' <> ', '  ', 'FIELD_IS_REQUIRED'],
    ['pinField', '0-12 3', '0123', 'PIN_SHOULD_NOT_START_WITH_ZERO'],
    ['pinField', '1'.repeat(16), '1'.repeat(16), 'PIN_IS_TOO_LONG'],
    ['pinField', '', '', undefined],
    ['durationField', '10', '10', 'LESS_THAN_MIN_VALUE_15'],
    ['durationField', '1000', '999', undefined],
    ['intervalField', '0', '', 'FIELD_IS_REQUIRED'],
    ['organizerEmailField', 'anna', 'anna', 'EMAIL_IS_NOT_VALID'],
    ['invitedEmailsField', 'a@b.de, c', 'a@b.de, c', 'INVITED_EMAILS_INVALID'],
    ['invitedEmailsField', 'a@b.de,, c@d.de', 'a@b.de,, c@d.de', undefined],
  ] as const)('%s given "%s"', async (name, typed, kept, error) => {
    const form = await openRepeatingForm();
    // Puts the two e-mail fields into use, so that their errors bear on saving.
    form.notifyByEmailField.setValue(true);
    form[name].setValue(typed);
    // The rest of the form can be saved, so `canSave` depends on the one field under test.
    expect([form[name].getValue(), form[name].getError(), form.canSave()]).toEqual([kept, error, !error]);
  });

  test('what goes out of use takes its loaded value back, with no error, and is still sent', async () => {
    const form = await openRepeatingForm();
    // Two invalid values, which would block the save if their fields stayed in use.
    form.pinField.setValue('0');
    form.intervalField.setValue('');
    form.enableRecordingField.setValue(true);
    form.enableRecordingProtocolsField.setValue(true);

    // Each switch retires other fields: an open conference its PIN, a conference that is not
    // permanent its repetition, and a missing recording its protocols. The PIN therefore goes back
    // to the loaded 1234 and the interval to 1.
    form.openConferenceField.setValue(true);
    form.permanentConferenceField.setValue(false);
    form.enableRecordingField.setValue(false);
    expect(await form.save()).toMatchObject({
      pin: 1234,
      temporary: true,
      recordProtocols: false,
      schedule: { enabled: true, repeat: false, interval: 1, endType: 'forever' },
    });
  });

  test('who can be reached comes first, and a list that is as it was loaded is no change', async () => {
    const form = await openForm(WEEKLY);
    const person = { displayName: '', watermark: '' };
    form.addParticipants([
      { ...person, number: '1', status: 'offline' },
      { ...person, number: '2', status: 'inCall' },
    ]);
    // Number 2 was added last but is in a call, so it stands before number 1, which is offline.
    expect([form.getParticipants().map(({ number }) => number), form.canSave()]).toEqual([['2', '1'], true]);
    for (const number of ['1', '2']) form.deleteParticipant(number);
    expect(form.canSave()).toBe(false);
  });

  // Lists are saved as additions and removals on top of what the server has at that moment. The
  // moderators were 1 and 2; here 2 is removed and 3 added, while others removed 1 and added 4,
  // which makes 4 and 3. The participants were 1, 2 and 3; here 1 is removed, others replaced 3
  // with 5, and 2 and 5 remain.
  test('what others have changed meanwhile stays so when the lists and the schedule are changed here', async () => {
    const present: Present = { moderators: ['1', '2'], participants: ['1', '2', '3'], sendEmailNotification: true };
    const form = await openForm(WEEKLY, present);
    form.deleteModerator('2');
    form.addModerators(['3']);
    form.deleteParticipant('1');
    form.invitedEmailsField.setValue('a@b.de');
    form.durationField.setValue('45');
    const moved = { ...WEEKLY, startDate: '2026-01-05T16:00:00.000+01:00', duration: 60, endType: 'forever' };
    const others = {
      moderators: ['2', '4'],
      participants: ['1', '2', '5'],
      invitedEmails: ['c@d.de'],
      schedule: moved,
    };
    // Changes the server behind the form's back, after the edits and before the save, so the save
    // has to look at the conference again.
    Object.assign(present, others);
    // The schedule is the others' version with the one duration typed here, and the switch for
    // invitations goes along with the changed list.
    expect(await form.save()).toEqual({
      moderators: ['4', '3'],
      participants: ['2', '5'],
      invitedEmails: ['c@d.de', 'a@b.de'],
      schedule: { ...moved, duration: 45 },
      sendEmailNotification: true,
    });
  });

  // Ended at 22:30, half an hour before the clock of this test.
  const OVER = { repeat: false, startDate: '2026-06-10T22:00:00.000+02:00', duration: 30 };
  const TOMORROW = '2026-06-11T10:00:00.000+02:00';
  // Each row gives what was loaded, what others changed, what is typed here, and how the sent
  // schedule differs from the loaded one. The repeat rule is kept together: an interval of 3 typed
  // here goes out with the weekly frequency it was typed for, not with the others' daily one.
  // Weekdays are still merged within it. A start typed here also restores the switch that others
  // turned off, yet keeps their duration of 60.
  test.each<[string, Partial<ConferenceSchedule>, Partial<ConferenceSchedule>, object, Partial<ConferenceSchedule>]>([
    [
      'an end, where there was none',
      { endType: 'forever', endDate: undefined },
      { endType: 'until', endDate: '2026-12-31' },
      { durationField: '45' },
      { endType: 'until', endDate: '2026-12-31', duration: 45 },
    ],
    [
      'the date of a meeting that was over',
      OVER,
      { startDate: TOMORROW },
      { durationField: '60' },
      { startDate: TOMORROW, duration: 60 },
    ],
    [
      'a rule that is changed here too',
      {},
      { frequency: 'daily', interval: 5 },
      { intervalField: '3' },
      { interval: 3 },
    ],
    [
      'the weekdays of a rule that is changed here too',
      { weekDays: [1] },
      { weekDays: [1, 5] },
      { intervalField: '3' },
      { interval: 3, weekDays: [1, 5] },
    ],
    [
      'the switch of a schedule that gets another start here',
      {},
      { enabled: false, duration: 60 },
      { timestampField: Date.parse(TOMORROW) },
      { startDate: TOMORROW, duration: 60 },
    ],
  ])('when others have changed %s', async (_, loaded, changed, typed, sent) => {
    travelTo('Europe/Berlin', '2026-06-10T23:00:00+02:00');
    const schedule = { ...WEEKLY, ...loaded };
    const present: Present = {};
    const form = await openForm(schedule, present);
    // Replaced after the form has loaded, so the form still compares with the old schedule.
    present.schedule = { ...schedule, ...changed };
    for (const [name, value] of Object.entries(typed)) form[name as 'nameField'].setValue(value);
    expect((await form.save())?.schedule).toEqual({ ...schedule, ...sent });
  });

  // An answer with status 422 shows that the server turned the data down, whereas a network error
  // leaves open whether it was stored.
  const REFUSED = createErrorByStatus(422, { status: 422 });
  test.each([
    ['a lost answer', createNetworkError(), { openConference: false, moderators: ['1', '2'], schedule: WEEKLY }],
    ['a refusal', REFUSED, {}],
  ])('after %s, what is taken back is sent if the server may have stored it', async (_, failure, takenBack) => {
    const present: Present = { moderators: ['1', '2'] };
    const form = await openForm(WEEKLY, present, [failure]);
    // The value on display, which the user would type again to undo the change.
    const duration = form.durationField.getValue();
    form.openConferenceField.setValue(true);
    form.deleteModerator('2');
    form.durationField.setValue('45');
    const stored = await form.save();
    // Plays the worse case of a lost answer: the server did store the data, though the form was
    // told of a failure.
    if (failure !== REFUSED) Object.assign(present, stored);

    form.openConferenceField.setValue(false);
    form.addModerators(['2']);
    form.durationField.setValue(duration);
    // After a lost answer the loaded values are themselves a change, since the server may hold the
    // others. After a refusal they are what the server still has.
    expect(form.canSave()).toBe(failure !== REFUSED);
    // Gives the refused case something to send too, so both cases can show what goes along with
    // the name.
    form.nameField.setValue('Research');
    expect(await form.save()).toEqual({ description: 'Research', ...takenBack });
  });

  // A save reads the conference before it sends anything. When that read fails, the server can't
  // have stored a change, so taking it back leaves the form unchanged.
  test('a save that never went out leaves nothing to take back', async () => {
    const present: Present = {};
    const form = await openForm(WEEKLY, present);
    present.isAway = true;
    form.openConferenceField.setValue(true);
    expect(await form.save()).toBeUndefined();
    form.openConferenceField.setValue(false);
    expect(form.canSave()).toBe(false);
  });

  test('a save that is repeated after a lost answer keeps the weekday that others have added', async () => {
    const schedule = { ...WEEKLY, weekDays: [1] };
    const present: Present = {};
    const form = await openForm(schedule, present, [createNetworkError()]);
    present.schedule = { ...schedule, weekDays: [1, 5] };
    form.intervalField.setValue('3');
    // The answer to this save is lost but its data is stored, so the server now holds the interval
    // of 3 together with the others' Friday. The repeated save must not take that Friday for a day
    // to remove.
    Object.assign(present, await form.save());
    expect((await form.save())?.schedule).toEqual({ ...schedule, interval: 3, weekDays: [1, 5] });
  });

  test('a form that is closed while it saves ends quietly', async () => {
    const form = await openForm(WEEKLY);
    form.nameField.setValue('Research');
    // Not awaited yet, so that the form closes while the save is under way. No data has gone out
    // by then, hence the undefined result.
    const saving = form.save();
    form.close();
    // The test run fails on an unhandled rejection.
    expect(await saving).toBeUndefined();
  });

  // The form was loaded with invitations on and nobody touched the switch here, so it must not be
  // sent along with the name.
  test('invitations that others have turned off stay off', async () => {
    const present: Present = { sendEmailNotification: true };
    const form = await openForm(WEEKLY, present);
    present.sendEmailNotification = false;
    form.nameField.setValue('Research');
    expect(await form.save()).toEqual({ description: 'Research' });
  });

  // Weekdays merge by additions and removals as long as the outcome makes sense. From Monday,
  // others add Tuesday and this form adds Friday, which gives all three. From Monday and
  // Wednesday, two different removals would leave no day at all, so the choice made here stands.
  // When both move Monday elsewhere, merging would yield two days where each wanted one, and again
  // the choice made here stands.
  test.each([
    ['both add one: all are kept', [1], [1, 2], ['monday', 'friday'], [1, 2, 5]],
    ['each removes another one: one is kept', [1, 3], [3], ['monday'], [1]],
    ['each moves it to another one: the last holds', [1], [2], ['wednesday'], [3]],
  ] as const)('two people change the weekdays of a series, and %s', async (_, weekDays, theirs, ours, saved) => {
    const present: Present = {};
    const form = await openForm({ ...WEEKLY, weekDays: [...weekDays] }, present);
    // Copied because `as const` makes the rows readonly.
    form.weekDaysField.setValue([...ours]);
    present.schedule = { ...WEEKLY, weekDays: [...theirs] };
    expect((await form.save())?.schedule?.weekDays).toEqual(saved);
  });

  test('a PIN is made up when the server has none', async () => {
    const { executableActions, pinField } = await openForm();
    // Waits for `onSuccess`, so the test also shows that the failed request for a PIN does not
    // make the action fail. The PIN has seven digits and starts with no zero, which the field
    // would refuse.
    await new Promise((onSuccess) => executableActions.generateConferencePin.execute(undefined, { onSuccess }));
    expect(pinField.getValue()).toMatch(/^[1-9]\d{6}$/);
  });
});
