/*
 * Checks the server operations through the public `ServerApi`, with `stubServer` answering by
 * method and path in place of a network. Each test sets up its own answers, calls an operation and
 * compares what the caller gets, mostly for incomplete, broken or failing answers. Participant
 * conversion is also tested directly, by changing single fields of one base participant. Stubs and
 * spies are removed after each test, so no test depends on another.
 */
import { hasAborted } from '@pelora/fetch-json';
import { deferred } from '@pelora/utils';
import { afterEach, describe, expect, onTestFinished, test, vi } from 'vitest';

import { ServerApi } from '../serverApi';
import { stubServer } from '../testServer';
import type { AddressBookGroup } from './addressBook';
import {
  ERegisteredStatuses,
  EShowOnMosaicStatuses,
  type ServerParticipant,
  toParticipantRecord,
} from './participantRecord';

// Globals that were stubbed and methods that were spied on are restored separately; leaving out
// either would let one test's fakes answer in the next.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const serverUrl = 'conf.example';
/**
 * There is no access token in any of these tests, except where a call brings its own.
 */
const api = new ServerApi({ tokenCollection: { getActiveAccessToken: () => undefined } });

/**
 * Only the middle part depends on the claims, as base64url JSON. The parts around it are fixed and
 * nothing is signed, so these tokens are of use only to code that reads claims without verifying
 * them.
 */
const toJwt = (claims: object) => ['e30', Buffer.from(JSON.stringify(claims)).toString('base64url'), 'x'].join('.');

describe('the answer to a login', () => {
  // The claims differ on purpose, to show which token a value comes from: `expiresIn` is the 5 of
  // the access token, while the expected origin equals the issuer in the refresh token, not the
  // "a" in the other.
  const pair = { token: toJwt({ exp: 5, iss: 'a' }), refreshToken: toJwt({ exp: 9, iss: 'https://conf.example' }) };
  const login = () => api.requestJwtToken({ serverUrl, name: 'anna', password: 'x' }).promise;

  // The same pair has to come out whether it lies at the top of the body or under `data`.
  test.each([{ json: pair }, { json: { data: pair } }])('is taken with and without envelope', async ({ json }) => {
    stubServer({ 'POST /api/v1/auth/jwt': { status: 201, json } });
    expect(await login()).toEqual({
      origin: 'https://conf.example',
      accessToken: { token: pair.token, expiresIn: 5 },
      refreshToken: pair.refreshToken,
    });
  });

  // The status counts as well as the body: a complete pair with 200 is refused, and the server's
  // own message is preferred if it sends one. With 201 both tokens must be there, and a refresh
  // token without claims makes the whole answer invalid.
  test.each([
    [200, pair, 'Authorization failed'],
    [200, { message: 'Not now' }, 'Not now'],
    [201, { token: pair.token }, 'Invalid auth response'],
    [201, { ...pair, refreshToken: toJwt({}) }, 'Invalid auth response'],
  ])('%i %j is refused', async (status, json, message) => {
    stubServer({ 'POST /api/v1/auth/jwt': { status, json } });
    await expect(login()).rejects.toThrow(message);
  });
});

describe("the server's address", () => {
  // The fallback is a STUN entry made from the server's `ip`. The TURN entry below has another
  // address, so the two lists can't be mistaken for each other.
  const stun = [{ urls: ['stun:10.0.0.1:3478'] }];
  const turn = [{ urls: 'turn:10.0.0.2:3478', username: 'a' }];

  // One broken address costs the whole list: in the second row the good TURN entry is dropped
  // along with the bad one. An entry that is an array and not an object has the same effect.
  test.each([
    ['is kept', turn, turn],
    ['is replaced when an address is broken', [...turn, { urls: ['turn:x', 'no address'] }], stun],
    ['is replaced when it is missing', undefined, stun],
    ['is replaced when an entry is none', [[]], stun],
  ])('its ICE server list %s', async (_, iceServers, expected) => {
    // Keeps the expected complaint out of the test output and records it for the check at the end.
    const reported = vi.spyOn(console, 'error').mockImplementation(() => {});
    // The spaces around the resolution and the 1 for `unified_auth` are deliberate: they have to
    // come out as a size and as true. `unified` is missing and has to come out as false.
    const json = { ip: '10.0.0.1', iceServers, maxAvailableResolution: ' 1280x720 ', unified_auth: 1 };
    stubServer({ 'GET /api/v1/address': { json, headers: { Date: 'Thu, 01 Jan 2026 00:00:00 GMT' } } });
    expect(await api.requestServerIp({ serverUrl }).promise).toMatchObject({
      iceServers: expected,
      maxAvailableResolution: { width: 1280, height: 720 },
      unified: false,
      isUnifiedAuth: true,
      serverTime: { date: 'Thu, 01 Jan 2026 00:00:00 GMT', receivedAt: expect.any(Number) },
    });
    // Only the row with a broken address has a list of two entries. Of its two addresses just "no
    // address" is reported, so "turn:x" passes as a URL.
    expect(reported.mock.calls).toEqual(iceServers?.length === 2 ? [['Invalid URL: no address']] : []);
  });

  // Only a text with a real size counts. A word, a size of zero, a bare number and a ready-made
  // object all give undefined, and the rest of the address is still usable.
  test.each(['auto', '0x0', 1080, { width: 1280, height: 720 }])(
    'is of use without a largest picture, as with %j',
    async (maxAvailableResolution) => {
      stubServer({ 'GET /api/v1/address': { json: { ip: '10.0.0.1', maxAvailableResolution } } });
      const address = await api.requestServerIp({ serverUrl }).promise;
      expect([address.ip, address.maxAvailableResolution]).toEqual(['10.0.0.1', undefined]);
    },
  );

  // The second row is an answer from something that isn't the expected server: it is valid JSON,
  // but without an `ip` it has to fail just like an empty one.
  test.each([{ ip: '' }, { message: 'Another service' }])('may not be missing, as in %j', async (json) => {
    stubServer({ 'GET /api/v1/address': { json } });
    await expect(api.requestServerIp({ serverUrl }).promise).rejects.toThrow('IP is empty');
  });
});

// The profile is answered but has no number, so the outcome depends on the second request, and its
// status is the one the caller sees.
test.each([404, 502])('a profile without its number, which the server answers with %i, is none', async (status) => {
  stubServer({
    'GET /api/v1/profile': { json: { data: { profile: { allowGroupCall: true } } } },
    'GET /api/v2/auth/self': { status, json: {} },
  });
  await expect(api.requestProfileConnected({ serverUrl, token: 'T' })).rejects.toMatchObject({ status });
});

/**
 * The starting point for the cases below. The two names differ so that a test can tell which was
 * used, both microphone switches are on so that the volume counts, and the resolution "-" means no
 * presentation.
 */
const PARTICIPANT: ServerParticipant = {
  number: '1',
  registered: ERegisteredStatuses.REGISTERED,
  isDisconnected: false,
  type: 'SIP',
  requestWord: false,
  allowCall: true,
  isOnline: true,
  displayName: 'Name',
  watermark: 'Caption',
  isAnonymous: false,
  isLecturer: false,
  isModerator: false,
  volume: 5,
  showOnMosaic: EShowOnMosaicStatuses.DISABLED,
  params: { txH239Resolution: '-', camera: true, mic: true, remoteMic: true },
};

describe('a participant', () => {
  const { params } = PARTICIPANT;

  // Each row changes a few fields and names only the results that matter. A missing resolution
  // counts as sharing, but being offline rules sharing out even with a real one. The last two rows
  // contain invisible direction marks, which must be gone from the names.
  test.each<[Partial<ServerParticipant>, object]>([
    [{}, { displayName: 'Caption', clientType: 'unknown', showOnMosaicStatus: 'disabled', isShared: false, volume: 5 }],
    [
      { isAnonymous: true, clientType: ' Desktop ' },
      { displayName: 'Name', clientType: 'desktop' },
    ],
    [
      { clientType: 'toaster', showOnMosaic: EShowOnMosaicStatuses.HIDDEN },
      { clientType: 'unknown', showOnMosaicStatus: 'hidden' },
    ],
    [{ params: { ...params, txH239Resolution: undefined } }, { isShared: true }],
    [{ params: { ...params, txH239Resolution: '1280x720' }, isOnline: false }, { isShared: false }],
    [{ params: { ...params, remoteMic: false } }, { isMutedMicFromClient: true, volume: 0 }],
    [{ volume: -1 }, { volume: 0 }],
    [{ watermark: 'Anna \u202Ennaeb' }, { displayName: 'Anna nnaeb', watermark: 'Anna nnaeb' }],
    [{ displayName: '\u2067Anna\u2069', isAnonymous: true }, { displayName: 'Anna' }],
  ])('%j', (fields, expected) => {
    expect(toParticipantRecord({ ...PARTICIPANT, ...fields })).toMatchObject(expected);
  });

  // Participants 2 and 3 are both disconnected, and 3 is anonymous too. By default only 3 is left
  // out, so 12 becomes 11; with the given `exclude` both go, so it becomes 10. Without the header
  // the total is 0 and doesn't fall below it.
  test.each([
    ['12', undefined, ['1', '2'], 11],
    ['12', { isDisconnected: true, isAnonymousAndDisconnected: false }, ['1'], 10],
    [undefined, undefined, ['1', '2'], 0],
  ])('is left out of the page, and of its total %s', async (total, exclude, numbers, left) => {
    const participants = [
      PARTICIPANT,
      { ...PARTICIPANT, number: '2', isDisconnected: true },
      { ...PARTICIPANT, number: '3', isDisconnected: true, isAnonymous: true },
    ];
    // `totalOnline` and `maxParticipants` differ from every expected total, so a total taken from
    // them would fail. The timestamp of 7 seconds has to reach each record as 7000 ms.
    const json = { currentTimestamp: 7, data: { participants, totalOnline: 1, maxParticipants: 9 } };
    const headers: Record<string, string> = total ? { 'X-Total-Count': total } : {};
    stubServer({ 'GET /api/v1/participants/1': { json, headers } });
    const page = await api.participantsAPI.requestParticipants({ serverUrl, conference: '1', exclude }).promise;
    expect([page.participants.map(({ number }) => number), page.total]).toEqual([numbers, left]);
    expect(page.participants[0]?.serverTimestampInMilliseconds).toBe(7000);
  });
});

describe('presence', () => {
  const ask = () => api.getStatusesContacts({ serverUrl, numbers: ['1', '2'] });
  // Numbers follow from the position: the first status belongs to "1", the second to "2", matching
  // the numbers that `ask` sends.
  const toPresence = (...statuses: string[]) => ({
    list: statuses.map((status, index) => ({ number: String(index + 1), status })),
    timeToLeave: 20_000,
  });

  test('is asked the older way where the newer is unknown', async () => {
    // Only the older route is set up. Its answer lists just the registered numbers, so "2" is
    // registered and "1", which isn't named, is offline.
    stubServer({ 'POST /api/v1/accounts_status': { json: { data: { numbers: ['2'] } } } });
    expect(await ask().promise).toEqual(toPresence('offline', 'registered'));
  });

  // Both routes fail as a lost network does, and the caller still gets a full list instead of a
  // rejection.
  test('of everybody is offline when nobody can tell', async () => {
    const lost = new TypeError('Failed to fetch');
    stubServer({ 'POST /api/v2/status/check': lost, 'POST /api/v1/accounts_status': lost });
    expect(await ask().promise).toEqual(toPresence('offline', 'offline'));
  });

  test('given up at the first request is an abort, at the second an answer', async () => {
    // A handler that returns nothing leaves the request open, so the abort comes while it is still
    // waiting.
    stubServer({ 'POST /api/v2/status/check': () => {} });
    const first = ask();
    first.abort();
    expect(hasAborted(await first.promise.catch((error: unknown) => error))).toBe(true);

    // The promise settles when the older route is called. Waiting for it makes sure the abort hits
    // the second request and not the first.
    const { promise: isAsked, resolve } = deferred();
    stubServer({ 'POST /api/v1/accounts_status': resolve });
    const second = ask();
    await isAsked;
    second.abort();
    expect(await second.promise).toEqual(toPresence('offline', 'offline'));
  });
});

test('a webcast that has no address yet, or whose picture never comes, hides no other', async () => {
  // Replaces the time limit with a signal the test controls, so the picture's time runs out
  // without any real waiting.
  const time = new AbortController();
  vi.spyOn(AbortSignal, 'timeout').mockReturnValue(time.signal);
  const hls = { src: 'https://conf.example/1.m3u8' };
  // The first stream has an address but its picture never arrives; the second has neither address
  // nor picture. Both must stay in the result, with empty texts for what is missing and the time
  // of 1 second as 1000 ms.
  const streams = [
    { number: '1', hls, time: 1, preview: 'https://conf.example/a.png' },
    { number: '2', hls: null, time: 1 },
  ];
  stubServer({
    'GET /api/v1/streams': { json: { data: { streams } } },
    'GET /a.png': () => queueMicrotask(() => time.abort()),
  });
  expect(await api.requestStreamsWithPreview({ serverUrl })).toEqual([
    { number: '1', hls, time: 1000, preview: '', description: '', duration: 0 },
    { number: '2', hls: { src: '' }, time: 1000, preview: '', description: '', duration: 0 },
  ]);
});

test('the address book has two levels, and everybody in it a status', () => {
  const { convertServerGroupsToAddressBook, getAddressBookWithStatuses } = api.addressBookAPI;
  const group = (uuid: string, numbers: string[], groups: AddressBookGroup[] = []) => ({
    uuid,
    name: uuid,
    contacts: numbers.map((number) => ({ number })),
    groups,
  });
  // "deeper" is a third level. It and its contact 4 must vanish from the result, while "sales"
  // itself stays.
  const sales = group('sales', ['3'], [group('deeper', ['4'])]);
  // The group named "*" doesn't appear as a group: its contacts 1 and 2 move up to the company.
  const groups = convertServerGroupsToAddressBook([
    { id: 'a', name: 'Company', groups: [group('*', ['1', '2']), sales] },
  ]);
  // Only 3 has a known status. The others aren't in the list and have to come out as offline.
  const statuses = { list: [{ number: '3', status: 'dnd' as const }], timeToLeave: 0 };
  expect(getAddressBookWithStatuses({ statuses, groups })).toEqual([
    {
      uuid: 'a',
      name: 'Company',
      contacts: [
        { number: '1', status: 'offline' },
        { number: '2', status: 'offline' },
      ],
      groups: [{ uuid: 'sales', name: 'sales', contacts: [{ number: '3', status: 'dnd' }], groups: [] }],
    },
  ]);
});

test('a conference or a person without a name has an empty one, and nobody need be invited by e-mail', async () => {
  // Null is one way for a name to be missing; the participant "2" below has no `description` at
  // all, which is the other.
  const nameless = { number: '1', description: null };
  stubServer({
    'GET /api/v1/conference/1': { json: { data: { conference: { ...nameless, settings: {} } } } },
    'GET /api/v2/participation/conferences': { json: { moderator: [nameless], participant: [{ number: '2' }] } },
    'GET /api/v2/participation/availableConnections': { json: [nameless] },
    'GET /api/v2/conferences/createInfo': { json: { moderators: [nameless] } },
  });
  const [conference, { moderator, participant }, { data }, { moderators }] = await Promise.all([
    api.requestConference({ serverUrl, conference: '1' }).promise,
    api.requestConferences({ serverUrl }),
    api.requestAvailableConnections({ serverUrl }).promise,
    api.requestConferenceCreateInfo({ serverUrl }).promise,
  ]);
  // Five names, one from each place where a conference or a person can be read.
  const names = [conference, ...moderator, ...participant, ...data, ...moderators].map((each) => each.description);
  expect([names, conference.settings.invitedEmails]).toEqual([['', '', '', '', ''], []]);
});

describe('a failure', () => {
  // With `data` in the answer the caller catches that object itself. Without it the caller gets
  // the general error, whose id is made from the status.
  test.each([
    [{ message: 'Full', data: { description: 'No places', message: 'Full' } }, { description: 'No places' }],
    [{ message: 'Full' }, { id: 'ID_422_ERROR' }],
  ])('of a temporary conference is told by %j', async (json, error) => {
    stubServer({ 'POST /api/v1/temporary_conference': { status: 422, json } });
    const data = { description: '', participants: [] };
    await expect(api.requestTemporaryConference({ serverUrl, data })).rejects.toMatchObject(error);
  });

  test('of a group call is a time-out only after half a minute, since the server answers once phones ring', async () => {
    // The fake clock has to be in place before the requests start, since their time-outs must be
    // set on it.
    vi.useFakeTimers();
    // Registered at once, so the real clock comes back even if an expectation below fails.
    onTestFinished(() => void vi.useRealTimers());
    const wait = () => {};
    stubServer({ 'POST /api/v1/temporary_conference': wait, 'POST /api/v1/call': wait });
    const failed: string[] = [];
    const note = (name: string) => () => failed.push(name);
    api.requestTemporaryConference({ serverUrl, data: { description: '', participants: [] } }).catch(note('make'));
    api.participantsAPI.requestCallToParticipants({ serverUrl, conference: '1', participants: [] }).catch(note('ring'));
    // At 29 seconds both requests must still be waiting; the next second brings them to the 30 at
    // which both give up.
    await vi.advanceTimersByTimeAsync(29_000);
    expect(failed).toEqual([]);
    await vi.advanceTimersByTimeAsync(1000);
    // Sorted because the order in which the two fail is of no importance.
    expect(failed.toSorted()).toEqual(['make', 'ring']);
  });

  test('of a call without an answer has a message of its own', async () => {
    stubServer({ 'POST /api/v1/call': new TypeError('Failed to fetch') });
    const call = { serverUrl, conference: '1', participants: ['2'] };
    const error = await api.participantsAPI.requestCallToParticipants(call).catch((failure: unknown) => failure);
    expect(error).toEqual(new Error('Error call participants'));
    // Checked on its own, so that the original network error isn't handed on with the new message.
    expect(error).not.toHaveProperty('cause');
  });

  // The 409 in the first row stands in the body, not in the HTTP status. A message or a text under
  // `data.conference` becomes the error's text, empty data gives the bare id, and only a call's
  // own response, such as "busy", counts as no answer.
  test.each([
    [
      { message: 'Busy', status: 409 },
      { id: 'ID_NOT_SUPPORTED_ERROR', error: new Error('Busy'), status: 409 },
    ],
    [{ data: { conference: 'Over' } }, { id: 'ID_NOT_SUPPORTED_ERROR', error: new Error('Over') }],
    [{ data: {} }, { id: 'ID_NOT_SUPPORTED_ERROR' }],
    [{ data: { call: { response: 'busy' } } }, { id: 'ID_NO_ANSWER_ERROR' }],
  ])('of a fast call is told by %j', async (json, error) => {
    stubServer({ 'POST /api/v1/fast_call': { json } });
    const data = { conference: '1', number: '2', type: 'SIP' };
    await expect(api.participantsAPI.requestFastCall({ serverUrl, data })).rejects.toMatchObject(error);
  });

  // Only the login route is set up, so a registered user gets a token pair from it, while anybody
  // else is left with the 404 of the session request.
  test("of the server's own session leads to the login, if there is one", async () => {
    const token = toJwt({ exp: 5, iss: 'a' });
    stubServer({ 'POST /api/v1/auth/jwt': { status: 201, json: { token, refreshToken: token } } });
    const login = { serverUrl, name: 'anna', password: 'x' };
    expect(await api.requestToken({ ...login, isRegisteredUser: true })).toEqual({ token, refreshToken: token });
    await expect(api.requestToken({ ...login, isRegisteredUser: false })).rejects.toMatchObject({ id: 'ID_404_ERROR' });
  });
});
