import { isCancelError } from '@pelora/async';
import { createErrorByStatus } from '@pelora/fetch-json';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { type GroupCallNotificator, showGroupCallError, showGroupCallParticipantsError } from './groupCallErrors';
import { createTemporaryConferenceAndCallToServerRequester } from './groupCallRequesters';
import { type GroupCallInputs, TEMPORARY_CONFERENCE_SETTLE_MS } from './temporaryConference';

const WRONG = 'Number must contain only letters (a-z), digits (0-9)';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function recordNotices() {
  const shown: unknown[][] = [];
  const errors = new Proxy({}, { get: (_, name) => ({ show: (values?: object) => shown.push([name, values]) }) });
  return { shown, notificator: { groupCall: { errors } } as GroupCallNotificator };
}

test.each([
  [{ participantsError: { a$: WRONG, b: 'Busy' } }, 'wrongParticipantFormat', { message: 'a$, b' }],
  [{ participantsError: { b: 'Busy' }, cause: 'C', message: 'M' }, 'groupCallError', { cause: 'C', message: 'M' }],
  [new Error('M'), 'groupCallError', { cause: '', message: 'M' }],
  [{ participantsError: {} }, 'unknownCallError', undefined],
])('people who can’t be called: %j', (error, ...notice) => {
  const { shown, notificator } = recordNotices();
  showGroupCallParticipantsError(notificator)(error);
  expect(shown).toEqual([notice]);
});

test.each([
  [{ message: 'M', cause: 'C' }, [['groupCallError', { cause: 'C', message: 'M' }]]],
  [{ message: 'M' }, [['groupCallError', { cause: '', message: 'M' }]]],
  [{}, []],
])('a group call refused with %j', (json, notices) => {
  const { shown, notificator } = recordNotices();
  showGroupCallError({ notificator, hasUnconfirmedError: () => false })(createErrorByStatus(500, { json }));
  expect(shown).toEqual(notices);
});

test('a refused conference gives one notice, which tells why', async () => {
  const { shown, notificator } = recordNotices();
  const refusal = createErrorByStatus(403, { json: { message: 'Not allowed', description: 'Access denied' } });
  const server = { requestTemporaryConference: () => Promise.reject(refusal) };
  const requester = createTemporaryConferenceAndCallToServerRequester({
    ...({
      connection: { executableActions: { setGroupCallNumbers: { execute() {} } } },
      serverApi: { getServerUrl: () => 's', atServerUrl: () => server },
    } as unknown as GroupCallInputs),
    notificator,
    hasUnconfirmedError: () => false,
    handleErrorCallParticipantsFromConference: showGroupCallParticipantsError(notificator),
    onFinishCreateConferenceAndCall() {},
    callToServerRequester: { request: async () => {}, cancelRequest() {} },
  });
  await expect(requester.request({ data: { participants: ['1'], description: 'A' } })).rejects.toBe(refusal);
  expect(shown).toEqual([['groupCallError', { cause: 'Access denied', message: 'Not allowed' }]]);
});

test('a second group call ends the first before it begins, and only its own people are called', async () => {
  const { shown, notificator } = recordNotices();
  const events: string[] = [];
  const server = {
    requestTemporaryConference: async ({ data }: { data: { description: string } }) => ({
      conference: { number: data.description, settings: {} },
    }),
    participantsAPI: {
      requestCallToParticipants: async ({ conference }: { conference: string }) => events.push(`ring ${conference}`),
    },
  };
  const setGroupCallNumbers = { execute: (numbers: string[]) => events.push(`record ${numbers.join()}`) };
  const requester = createTemporaryConferenceAndCallToServerRequester({
    ...({
      connection: { executableActions: { setGroupCallNumbers } },
      serverApi: { getServerUrl: () => 's', atServerUrl: () => server },
    } as unknown as GroupCallInputs),
    notificator,
    hasUnconfirmedError: () => false,
    handleErrorCallParticipantsFromConference: showGroupCallParticipantsError(notificator),
    onFinishCreateConferenceAndCall: () => events.push('finish'),
    callToServerRequester: { request: async (conference) => events.push(`join ${conference}`), cancelRequest() {} },
  });

  const first = requester.request({ data: { participants: ['1'], description: 'A' } }).catch(isCancelError);
  await vi.advanceTimersByTimeAsync(TEMPORARY_CONFERENCE_SETTLE_MS - 1);
  const second = requester.request({ data: { participants: ['2'], description: 'B' } });
  await vi.advanceTimersByTimeAsync(TEMPORARY_CONFERENCE_SETTLE_MS);
  await second;

  expect(await first).toBe(true);
  expect(events).toEqual(['record 1', 'finish', 'record 2', 'ring B', 'join B', 'finish']);
  expect(shown).toEqual([]);
});
