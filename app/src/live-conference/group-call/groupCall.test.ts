/*
 * Checks which notice a failed group call shows, and what becomes of a conference whose call is
 * replaced or given up. The error handlers are first tried alone, then the whole requester runs
 * against a small fake server object. Notices and server steps are written into arrays, so the
 * tests compare order and number as well as content. Time is faked because a new conference has to
 * settle before its people are called.
 */
import { isCancelError } from '@pelora/async';
import { createErrorByStatus } from '@pelora/fetch-json';
import { deferred } from '@pelora/utils';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { type GroupCallNotificator, showGroupCallError, showGroupCallParticipantsError } from './groupCallErrors';
import { createTemporaryConferenceAndCallToServerRequester } from './groupCallRequesters';
import { type GroupCallInputs, TEMPORARY_CONFERENCE_SETTLE_MS } from './temporaryConference';

/**
 * Holds the phrase by which the handler recognises a badly written number. The match is on part of
 * the text, so the words before it don't matter.
 */
const WRONG = 'Number must contain only letters (a-z), digits (0-9)';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

type Inputs = Parameters<typeof createTemporaryConferenceAndCallToServerRequester>[0];

/** A group call at the server `s`, which answers as `server` says. */
const createRequester = (
  notificator: GroupCallNotificator,
  server: object,
  { executableActions = {}, ...hooks }: { executableActions?: object } & Partial<Inputs> = {},
) =>
  createTemporaryConferenceAndCallToServerRequester({
    ...({
      connection: { executableActions: { setGroupCallNumbers: { execute() {} }, ...executableActions } },
      serverApi: { getServerUrl: () => 's', atServerUrl: () => server },
    } as unknown as GroupCallInputs),
    notificator,
    // With no error counted as unconfirmed, a missing notice has to come from the handlers
    // themselves.
    hasUnconfirmedError: () => false,
    handleErrorCallParticipantsFromConference: showGroupCallParticipantsError(notificator),
    onFinishCreateConferenceAndCall() {},
    callToServerRequester: { request: async () => {}, cancelRequest() {} },
    ...hooks,
  });

function recordNotices() {
  const shown: unknown[][] = [];
  // Answers to whatever notice name is asked for, so a wrong notice is recorded and fails the
  // comparison instead of throwing on a missing property.
  const errors = new Proxy({}, { get: (_, name) => ({ show: (values?: object) => shown.push([name, values]) }) });
  return { shown, notificator: { groupCall: { errors } } as GroupCallNotificator };
}

// One wrongly written number decides the kind of notice, and its message then lists everybody who
// failed: "a$" is malformed and "b" merely busy, yet the text is "a$, b". The last case expects
// undefined because that notice is shown without values.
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

// An answer without a message stays silent at this level. A missing cause becomes an empty string,
// not undefined.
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
  const requester = createRequester(notificator, server);
  await expect(requester.request({ data: { participants: ['1'], description: 'A' } })).rejects.toBe(refusal);
  // The same error object passes three handlers, and the first to show it wins. Only the one for
  // making a conference reads the description, so this cause proves which of them spoke.
  expect(shown).toEqual([['groupCallError', { cause: 'Access denied', message: 'Not allowed' }]]);
});

test('a second group call ends the first before it begins, with its conference, and only its own people are called', async () => {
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
  const stopGroupCallConference = { execute: (one: { conference: string }) => events.push(`remove ${one.conference}`) };
  const requester = createRequester(notificator, server, {
    executableActions: { setGroupCallNumbers, stopGroupCallConference },
    onFinishCreateConferenceAndCall: () => events.push('finish'),
    callToServerRequester: { request: async (conference) => events.push(`join ${conference}`), cancelRequest() {} },
  });

  // The handler is attached at once, as this promise rejects while the test is still busy with the
  // second call.
  const first = requester.request({ data: { participants: ['1'], description: 'A' } }).catch(isCancelError);
  // At 999 of 1000 ms conference A exists but is still settling, so nobody has been called into
  // it.
  await vi.advanceTimersByTimeAsync(TEMPORARY_CONFERENCE_SETTLE_MS - 1);
  const second = requester.request({ data: { participants: ['2'], description: 'B' } });
  // B starts its own full wait at 999 ms, so its people are called at 1999 ms.
  await vi.advanceTimersByTimeAsync(TEMPORARY_CONFERENCE_SETTLE_MS);
  await second;

  expect(await first).toBe(true);
  // "finish" must precede "record 2", or the end of the first call would wipe the numbers of the
  // second. The removal of A isn't waited for, which is why it comes after "record 2". There is no
  // "ring A" or "join A".
  expect(events).toEqual(['record 1', 'finish', 'record 2', 'remove A', 'ring B', 'join B', 'finish']);
  expect(shown).toEqual([]);
});

test('a group call that is given up while its people are called removes the conference once they have been', async () => {
  const { shown, notificator } = recordNotices();
  // Keeps the calling of people open until the test resolves it, so the cancellation falls in the
  // middle of that step.
  const calling = deferred();
  const requestCallToParticipants = vi.fn(() => calling.promise);
  const stopGroupCallConference = { execute: vi.fn() };
  const server = {
    requestTemporaryConference: async () => ({ conference: { number: '7', settings: {} } }),
    participantsAPI: { requestCallToParticipants },
  };
  const requester = createRequester(notificator, server, { executableActions: { stopGroupCallConference } });
  const outcome = requester.request({ data: { participants: ['1'], description: 'A' } }).catch(isCancelError);
  await vi.advanceTimersByTimeAsync(TEMPORARY_CONFERENCE_SETTLE_MS);
  expect(requestCallToParticipants).toHaveBeenCalledOnce();
  requester.cancelRequest();
  calling.resolve();
  expect(await outcome).toBe(true);
  // Lets the abandoned run go on past the answered call to its abort check, where it removes the
  // conference. The caller was told of the cancellation without waiting for this.
  await vi.advanceTimersByTimeAsync(0);
  // One removal is expected, not two: the outer run adds its own removal on abort only after the
  // people have been called successfully.
  expect(stopGroupCallConference.execute.mock.calls.map(([stopped]) => stopped)).toEqual([
    { conference: '7', serverUrl: 's' },
  ]);
  expect(shown).toEqual([]);
});
