/*
 * Drives the real client API against one practice server over https and checks what comes back,
 * from sign-in to remote browsers. The server starts once for all tests, so conferences, statuses
 * and participants changed by one test are still changed in the next, and the order of the tests
 * matters. Calls go out as anna unless they carry a token of their own, mostly ben's, which is how
 * one user's change is seen by another.
 */
import { has401Error, has404Error, has422Error } from '@pelora/fetch-json';
import { OAuthAuthorizer } from '@pelora/vcs-api';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';

import { startTestClient } from './testClient';

/** Changes that one client makes and another sees. */

let client: Awaited<ReturnType<typeof startTestClient>>;
let api: typeof client.api;
let serverUrl: string;
let anna: string;
let ben: string;
beforeAll(async () => {
  client = await startTestClient();
  // The parentheses are needed: a statement that begins with a brace would be read as a block.
  ({ api, serverUrl } = client);
  // Both tokens are fetched once and used to the end of the file. An access token lasts an hour,
  // so none has to be renewed on the way.
  [anna, ben] = await Promise.all([client.signIn('anna'), client.signIn('ben')]);
  // From here on, a call without a token of its own is anna's.
  client.setToken(anna);
});
// Also puts back the global fetch dispatcher that startTestClient replaced.
afterAll(() => client.stop());

/**
 * Turns a rejection into a value that can be inspected. If the call succeeds against expectation,
 * its result lands in the check instead and fails it.
 */
const toError = (error: unknown) => error;

// One server answers under both names on the same port, so the difference in unified_auth can come
// from nothing but the host name in the request.
test('the server tells its version, and announces the unified sign-in under the name localhost only', async () => {
  const read = async (host: string, path: string) => (await fetch(`https://${host}${path}`)).json() as Promise<unknown>;
  expect(await read(serverUrl, '/api/v2/version')).toBe('2.43.0');
  expect(await read(serverUrl, '/api/v1/address')).toMatchObject({ unified_auth: false });
  const named = serverUrl.replace('127.0.0.1', 'localhost');
  expect(await read(named, '/api/v1/address')).toMatchObject({ unified_auth: true });
});

describe('sign-in', () => {
  test.each([
    ['its own path', (refreshToken: string) => api.requestAuthRefresh({ serverUrl, refreshToken })],
    [
      'the identity provider',
      (refreshToken: string) => api.explicit.refreshOAuthTokens({ serverUrl, clientId: 'desktop', refreshToken }),
    ],
  ])('a refresh token is good for one time at %s', async (_name, refresh) => {
    // Each run signs in anew, because the token is used up by the test.
    const { refreshToken } = await api.requestJwtToken({ serverUrl, name: 'anna', password: 'practice' }).promise;
    // Both requests leave before either is answered. The server checks and revokes a token without
    // waiting in between, so the second finds it revoked, however close the two arrive.
    const outcomes = await Promise.allSettled([refresh(refreshToken).promise, refresh(refreshToken).promise]);
    // Which of the two wins is open, so the outcomes are sorted before they are compared.
    expect(outcomes.map(({ status }) => status).toSorted()).toEqual(['fulfilled', 'rejected']);
  });

  test('by login and password, and on with the refresh token', async () => {
    const tokens = await api.requestJwtToken({ serverUrl, name: 'anna', password: 'practice' }).promise;
    expect(tokens.origin).toBe(`https://${serverUrl}`);
    const { refreshToken } = tokens;
    const { accessToken } = await api.requestAuthRefresh({ serverUrl, refreshToken }).promise;
    // The client gives the expiry as a moment in epoch seconds, not as a length: a plain 3600
    // would be far below the current time and fail here.
    expect(accessToken.expiresIn).toBeGreaterThan(Date.now() / 1000);
    const { identity, permissions } = await api.requestPermissions({ serverUrl, token: accessToken.token }).promise;
    // The list is compared whole and in order, so one more conference in anna's permissions, or
    // another order, fails the test.
    expect([identity, permissions[0]?.conferenceNumbers]).toEqual([
      '1001',
      ['3001', '3002', '3021', '3022', '3023', '3024'],
    ]);

    // The access token has a valid signature and the right issuer. It is refused because its use
    // claim says access where refresh is wanted.
    const misused = api.requestAuthRefresh({ serverUrl, refreshToken: accessToken.token }).promise;
    expect(has401Error(await misused.catch(toError))).toBe(true);
  });

  test('with a wrong password', async () => {
    const login = { serverUrl, name: 'anna', password: 'wrong' };
    expect(has401Error(await api.requestJwtToken(login).promise.catch(toError))).toBe(true);
    // The same wrong login goes through the second way of checking a password, whose error has to
    // carry a readable message and be recognised by hasFailAuthError.
    const error = await api.checkAuth({ CHECK_AUTH_API_URL: '/auth/ws' })(login).promise.catch(toError);
    expect(error).toMatchObject({ message: 'Wrong login or password' });
    expect(api.hasFailAuthError(error)).toBe(true);
  });

  test('at once with the profile, and as a guest', async () => {
    const connected = await api.requestJwtTokenConnected({ serverUrl, name: 'clara', password: 'practice' });
    expect(connected).toMatchObject({ identity: '1003', profile: { interpreter: true } });
    // No name or password is sent. The token that comes back must still be good for a request of
    // its own, which the next lines try.
    const guest = await api.requestToken({ serverUrl, isRegisteredUser: false });
    expect(guest.sessionId).toBeDefined();
    expect((await api.requestPermissions({ serverUrl, token: guest.token }).promise).registrationPassword).toBe('');
  });

  // Follows one login through its life: sign in, use the access token, renew, log out, and fail to
  // renew again.
  test('through the identity provider', async () => {
    const application = { serverUrl, clientId: 'desktop', redirectUri: 'pelora://auth' };
    const { explicit } = api;
    const login = { ...application, login: 'ben', password: 'practice' };
    const tokens = await explicit.authorizeByLoginPassword(login).promise;
    const { token } = tokens.accessToken;
    expect((await api.requestProfileConnected({ serverUrl, token })).identity).toBe('1002');
    expect(await explicit.getUserInfo({ serverUrl, token }).promise).toEqual({ userName: 'Ben Okafor', login: 'ben' });

    const { clientId } = application;
    const renewed = await explicit.refreshOAuthTokens({ serverUrl, clientId, refreshToken: tokens.refreshToken })
      .promise;
    // Logs out with the renewed token, since the first refresh token was spent by the renewal.
    await explicit.logout({ serverUrl, clientId, token: renewed.refreshToken }).promise;
    const late = explicit.refreshOAuthTokens({ serverUrl, clientId, refreshToken: renewed.refreshToken }).promise;
    // The identity provider refuses with 400 and invalid_grant, the OAuth error, whereas the
    // server's own path answers 401 for a token it does not take.
    expect(await late.catch(toError)).toMatchObject({ id: 'ID_400_ERROR', json: { error: 'invalid_grant' } });
  });

  // The callback plays the browser: it opens the login page, sends the form and hands the result
  // of the redirect back to the authorizer.
  test('through the identity provider in a browser', async () => {
    const authorizer = new OAuthAuthorizer();
    const { promise } = authorizer.authorize(
      { serverUrl, clientId: 'desktop', redirectUri: 'pelora://auth' },
      {
        requestSecret: ({ authorizeUrl }) => ({
          promise: (async () => {
            // The form has no action, so a browser would post it to the address it was loaded
            // from. The test does the same below.
            expect(await (await fetch(authorizeUrl)).text()).toContain('<form method="post">');
            const body = new URLSearchParams({ username: 'anna', password: 'practice' });
            // The redirect leads to the pelora scheme, which fetch cannot follow, so it is stopped
            // and its target read from the location header.
            const answer = await fetch(authorizeUrl, { method: 'POST', body, redirect: 'manual' });
            // The code, the state and the origin travel as query parameters of the redirect
            // address.
            const { code, state, origin } = Object.fromEntries(
              new URL(answer.headers.get('location') ?? '').searchParams,
            ) as Record<string, string>;
            return { secret: code ?? '', state: state ?? '', origin: origin ?? '' };
          })(),
          abort() {},
        }),
      },
    );
    expect((await promise).origin).toBe(serverUrl);
  });
});

test('tells what it is without a login', async () => {
  // Withdraws anna's token, so that the requests below go out without a login.
  client.setToken(undefined);
  const address = await api.requestServerIpWithTimeLog({ serverUrl }).promise;
  expect(address).toMatchObject({ ip: '127.0.0.1', maxAvailableResolution: { width: 1920, height: 1080 } });
  expect(address.serverTime?.date).toBeDefined();
  expect(await api.requestConnectType({ serverUrl })).toBe('SERVER');
  expect(await api.requestApiVersion({ serverUrl }).promise).toEqual(expect.any(String));
  const { fpsList, sizeList } = await api.mediaAPI.requestSystemDictionaries({ serverUrl }).promise;
  expect([fpsList, sizeList['1280x720']]).toEqual([[15, 30, 60], '720p']);
  // Puts anna back, because the later tests count on her as the default user.
  client.setToken(anna);
});

// The two calls differ in nothing but the PIN: 4711 opens conference 3002, 1 is refused with 403.
test('a guest needs the right PIN for a conference', async () => {
  const call = { serverUrl, baseString: 'x', conference: '3002' };
  expect(await api.requestBaseInfo({ ...call, pin: '4711' })).toMatchObject({ sessionId: expect.any(String) });
  const error = await api.requestBaseInfo({ ...call, pin: '1' }).catch(toError);
  expect(error).toMatchObject({ id: 'ID_FORBIDDEN_ERROR', values: { cause: 'Forbidden', code: 403 } });
  expect(api.hasForbiddenError(error)).toBe(true);
});

test('a conference from its making to its end', async () => {
  // No moderator is named, yet the settings come back with 1001: whoever creates a conference
  // moderates it.
  const data = { description: 'Retrospective', pin: 8080, participants: ['1002'], chat: false };
  const { number, settings } = await api.requestAddConference({ serverUrl, data }).promise;
  expect(settings).toMatchObject({ pin: 8080, chat: false, moderators: ['1001'] });
  // Read with ben's token. He is on the list as 1002, so the new conference has to appear among
  // those he takes part in.
  expect((await api.requestConferences({ serverUrl, token: ben })).participant.map((each) => each.number)).toContain(
    number,
  );

  // 4711 is already the PIN of conference 3002, as the test above shows, so it cannot be given to
  // a second one.
  const taken = api.requestEditConference({ serverUrl, conference: number, data: { pin: 4711 } }).promise;
  expect(api.hasInvalidPinError({ error: await taken.catch(toError), pin: 4711 })).toBe(true);
  // The list of participants replaces the old one instead of adding to it: 1002 goes and 1003 is
  // the only one left. The stop time is not taken over either, and reads as null afterwards.
  const edit = { description: 'Look back', stopTime: 2e9, participants: ['1003'] };
  await api.requestEditConference({ serverUrl, conference: number, data: edit }).promise;
  const edited = await api.requestConference({ serverUrl, conference: number }).promise;
  expect([edited.description, edited.stopTime, edited.settings.creator]).toEqual(['Look back', null, '1001']);
  const members = { serverUrl, conference: number, filter: 'withAnonymousEnabled' };
  const { participants } = await api.participantsAPI.requestParticipants(members).promise;
  expect(participants.map((each) => each.number)).toEqual(['1003']);

  const features = { serverUrl, conference: number };
  expect(await api.requestConferenceFeatures(features)).toMatchObject({ hasChat: false, surfoEnabled: true });
  await api.requestRemoveConference(features).promise;
  expect(has404Error(await api.requestConference(features).promise.catch(toError))).toBe(true);
  // After the removal, reading the conference fails with 404, but asking for its features still
  // succeeds, with none of them switched on.
  expect(Object.values(await api.requestConferenceFeatures(features))).not.toContain(true);
});

test('a scheduled conference is listed with its start, until it is cancelled', async () => {
  const schedule = { enabled: true, startDate: '2040-01-02T10:00:00.000+02:00', duration: 30 };
  const data = { description: 'Kick-off', temporary: true, schedule };
  const { number } = await api.requestAddConference({ serverUrl, data }).promise;
  // Reads the list anew at each call, so the same helper shows the conference before and after it
  // is cancelled.
  const find = async () =>
    (await api.requestConferences({ serverUrl })).moderator.find((each) => each.number === number);
  // The start is sent with an offset and comes back as a moment in milliseconds: 10:00 at +02:00
  // is 08:00 UTC.
  expect((await find())?.schedules).toMatchObject([{ date: Date.parse(schedule.startDate) }]);
  // Stopping a conference that has not begun cancels it, and it leaves the list.
  await api.requestStopConference({ serverUrl, conference: number }).promise;
  expect(await find()).toBeUndefined();
});

test('a conference starts by itself at its first start, and calls those on its list if it was told to', async () => {
  // In whole seconds, rounded up, so the start lies two to three seconds ahead: at 100.3 it is
  // 103. That leaves time to plan both conferences before either begins.
  const date = Math.ceil(Date.now() / 1000) + 2;
  const plan = async (call: boolean) => {
    const data = { description: 'Soon', participants: ['2004'], schedules: [{ date, duration: 30, call }] };
    return (await api.requestScheduleTemporaryConference({ serverUrl, data })).conference.number;
  };
  // Promise.all keeps the order, so the first number is the conference that calls its list and the
  // second the one that does not.
  const numbers = await Promise.all([plan(true), plan(false)]);
  const read = async () => {
    const { moderator } = await api.requestConferences({ serverUrl });
    // Picks the conferences in the order of numbers, whatever order the server lists them in, so
    // that each lines up with its expectation.
    return numbers.map((number) => moderator.find((each) => each.number === number));
  };
  // Nothing tells the test about the start, so it asks again and again until both are active. One
  // online participant against none shows that the call went out for the first alone.
  await expect.poll(read, { timeout: 10_000 }).toMatchObject([
    { active: true, participants: { online: 1 } },
    { active: true, participants: { online: 0 } },
  ]);
});

test("a conference's moderators come first among the subscribers", async () => {
  const { data } = await api.requestAvailableConnections({ serverUrl, conferenceModerators: '3025', limit: 2 }).promise;
  // Sorting by number would put 1001 first, and the limit of two leaves no room for anybody behind
  // the moderators.
  expect(data.map(({ number }) => number)).toEqual(['2004', '1001']);
});

describe('participants', () => {
  // A participant who has been removed makes this reject, and the tests catch that where they
  // expect it.
  const find = async (number: string) =>
    (await api.participantsAPI.requestParticipant({ serverUrl, conference: '3001', participant: number }).promise) ??
    {};

  test('are switched, moved to the spectators and sent out', async () => {
    const { participantsAPI } = api;
    const on = { serverUrl, conference: '3001' };
    await participantsAPI.requestDisableMics({ ...on, numbers: ['2001'] });
    await participantsAPI.requestDisableCameraMultiple({ ...on, participants: ['2001'] });
    await participantsAPI.requestUpdateSpectatorList({ ...on, spectatorsList: ['2001'], makeSpectators: true });
    // One read after three separate switches, so a switch that undid another would show.
    expect(await find('2001')).toMatchObject({
      isMutedMicFromServer: true,
      isMutedCameraFromServer: true,
      isSpectator: true,
    });
    await participantsAPI.requestDisconnect({ ...on, number: '2001' });
    // Someone sent out stays listed, offline and marked as disconnected. It takes the removal
    // below to make the lookup fail.
    expect(await find('2001')).toMatchObject({ isOnline: false, isDisconnected: true });
    await participantsAPI.requestRemoveParticipantFromConference({ ...on, participant: '2001' });
    expect(participantsAPI.hasParticipantNotExistError(await find('2001').catch(toError))).toBe(true);
  });

  test('come in from the waiting room', async () => {
    const on = { serverUrl, conference: '3001' };
    // Letting someone in works by the account they wait under, and they keep that number as a
    // participant.
    await api.participantsAPI.requestConnectToConference({ ...on, account: '500002' });
    expect(await find('500002')).toMatchObject({ isAnonymous: true, displayName: 'Somebody at the door' });
    await api.participantsAPI.requestDisconnectFromPurgatory({ ...on, account: '500002' });
    // Nobody may be left waiting, which holds as long as no other test puts somebody at the door
    // of this conference.
    expect((await api.participantsAPI.requestParticipants(on).promise).purgatoryParticipants).toEqual([]);
  });

  test("can't be called under a wrong number, or when they aren't there", async () => {
    const { participantsAPI } = api;
    const on = { serverUrl, conference: '3001' };
    // One good number and one with a space go out together. The whole call is rejected, and
    // participantsError is keyed by the number at fault.
    const wrong = participantsAPI.requestCallToParticipants({ ...on, participants: ['2004', 'a b'] });
    expect(await wrong.catch(toError)).toMatchObject({
      message: 'Wrong number',
      participantsError: { 'a b': expect.stringMatching(/^Number must contain only letters \(a-z\), digits \(0-9\)/) },
    });
    // The two failures must stay apart: 2005 exists but does not pick up, while 7 belongs to
    // nobody.
    const call = (number: string) =>
      participantsAPI.requestFastCall({ serverUrl, data: { conference: '3001', number, type: 'SIP' } }).catch(toError);
    expect(participantsAPI.hasNoAnswerError(await call('2005'))).toBe(true);
    expect(participantsAPI.hasNotExistParticipantError(await call('7'))).toBe(true);
  });

  test('leave by themselves, once', async () => {
    // With call set to false ben is put on the list without being rung, so he is a participant but
    // not in the conference yet.
    const participants = [{ number: '1002', call: false }];
    await api.participantsAPI.requestAddParticipantsToConference({ serverUrl, conference: '3002', participants });
    const leave = () => api.participantsAPI.requestDisconnectSelf({ serverUrl, token: ben }).promise.catch(toError);
    // Before he is in, there is nothing to leave, and the server says so with 401.
    expect(has401Error(await leave())).toBe(true);
    await api.requestChangeContactStatus({ serverUrl, token: ben, status: 'registered' }).response;
    await api.participantsAPI.requestCall({ serverUrl, conference: '3002', number: '1002' });
    // The elements are evaluated from left to right: the first leave succeeds with no value, the
    // second comes too late and gets the 401 again.
    expect([await leave(), has401Error(await leave())]).toEqual([undefined, true]);
  });
});

describe('the right to speak', () => {
  test.each([
    ['a conference', '3001'],
    ['a webcast, which knows only the older paths', '3003'],
  ])('in %s', async (_, conference) => {
    const clara = await client.signIn('clara');
    // The moderator calls and accepts below, and the two rooms have different ones: anna in 3001,
    // clara in 3003.
    const moderator = conference === '3001' ? anna : clara;
    const own = { serverUrl, conference, token: ben };
    // Ben must not be in the conference at this point. He gets the 422 whose code says that the
    // account has to be added first.
    const outside = await api.requestWord(own).promise.catch(toError);
    expect(api.hasNotAvailableRequestWordError(outside)).toBe(true);

    await api.requestChangeContactStatus({ serverUrl, token: ben, status: 'registered' }).response;
    const { participantsAPI } = api;
    await participantsAPI.requestCall({ serverUrl, conference, number: '1002', token: moderator });
    // The server answers with 120 seconds and the client hands on milliseconds.
    expect(await api.requestWord(own).promise).toEqual({ timeLeft: 120_000 });
    await api.requestCancelWord(own).promise;
    // Asks again after withdrawing, as accepting needs a request that still stands.
    await api.requestWord(own).promise;
    // Nobody asked under 2, so the server refuses that number with 422. The client carries on and
    // returns the numbers that worked.
    const answer = { serverUrl, conference, token: moderator, numbers: ['2', '1002'] };
    expect(await participantsAPI.requestAcceptWordRequestMultiple(answer)).toEqual(['1002']);
    // Rejecting right after accepting still finds 1002, because accepting leaves a word in place
    // for the turn.
    expect(await participantsAPI.requestRejectWordRequestMultiple(answer)).toEqual(['1002']);
  });

  test('is told with its time', async () => {
    const on = { serverUrl, conference: '3001' };
    // Anna has not asked here, so the server finds no word and answers with zero and two times
    // false.
    expect(await api.requestStatusWordRequest(on).promise).toEqual({
      requestWordTimeLeft: 0,
      isConfirmedRequestedWord: false,
      isRequestedWord: false,
    });
  });
});

test('chat', async () => {
  const { chatAPI } = api;
  const on = { serverUrl, conference: '3001' };
  // Read first to learn the last message id, so that the later request can ask for what came after
  // it.
  const { headers } = await chatAPI.requestMessages(on).promise;
  await chatAPI.requestSetName({ serverUrl, token: ben, name: 'Benny' }).promise;
  const { id } = await chatAPI.requestSendMessage({ ...on, token: ben, text: 'Hello' }).promise;

  // Without a message so far the header holds the text undefined, which would not do as an id; 0
  // then stands for the beginning.
  const lastID = headers.get('X-Pelora-Last-ID') === 'undefined' ? '0' : (headers.get('X-Pelora-Last-ID') ?? '');
  const answer = await chatAPI.requestMessages({ ...on, lastID }).promise;
  // Anna reads what ben wrote, so it is not her own message, and it carries the name he has just
  // set for the chat.
  expect(answer.json.data.messages).toMatchObject([{ message: 'Hello', displayName: 'Benny', isYourMessage: false }]);
  // The header is text while the id of the sent message may be a number, hence the conversion.
  expect(answer.headers.get('X-Pelora-Last-ID')).toBe(String(id));

  await chatAPI.requestDeleteMessage({ ...on, id }).promise;
  await chatAPI.requestDeleteAllMessages(on).promise;
  expect((await chatAPI.requestMessages(on).promise).headers.get('X-Pelora-Total')).toBe('0');
  // The chat of 3001 stays switched off from here on, so a later test that needs it has to switch
  // it on.
  await chatAPI.requestToggleChat({ ...on, isEnabled: false }).promise;
  expect(await chatAPI.requestIsEnabledChat(on).promise).toBe(false);
});

test('polls', async () => {
  const { pollsAPI } = api;
  const { data } = await pollsAPI.requestCreatePoll({ serverUrl, data: { question: 'Tea?' } }).promise;
  const { id: poll } = data as { id: string };
  // A function, because the same vote is sent twice: refused with 422 before voting starts, and
  // taken afterwards.
  const vote = () => pollsAPI.requestSubmitPollVotes({ serverUrl, poll, data: { answer: 1 }, token: ben }).promise;
  expect(has422Error(await vote().catch(toError))).toBe(true);
  await pollsAPI.requestStartPollVoting({ serverUrl, poll }).promise;
  expect((await vote()).data).toMatchObject({ question: 'Tea?', votes: [{ answer: 1 }] });
  await pollsAPI.requestClosePollVoting({ serverUrl, poll }).promise;
  await pollsAPI.requestDeletePoll({ serverUrl, poll }).promise;
  // The list is not bound to a conference, so it is empty only while no other test leaves a poll
  // behind.
  expect((await pollsAPI.requestListPolls({ serverUrl }).promise).data).toEqual([]);
});

test('contacts and their groups', async () => {
  const { contactsAPI } = api;
  const contacts = [{ uuid: 'c1', number: '7', name: 'Seven', email: '' }];
  await contactsAPI.saveContactsToServer({ serverUrl, contacts });
  expect(await contactsAPI.getContactsFromServer({ serverUrl })).toEqual([{ uuid: 'c1', number: '7', name: 'Seven' }]);

  // The slash in the id is deliberate: put into a path unencoded, it would split the id into two
  // segments and miss the group.
  const group = { uuid: 'g/1', name: 'New', contacts: [] };
  await contactsAPI.createGroupOnServer({ serverUrl, group });
  await contactsAPI.editGroupOnServer({ serverUrl, group: { ...group, name: 'Old' } });
  await contactsAPI.addContactsToGroup({ serverUrl, groupId: 'g/1', contacts });
  const find = async () => (await contactsAPI.getGroupsFromServer({ serverUrl })).find(({ uuid }) => uuid === 'g/1');
  // A group refers to its contacts by uuid alone; number and name stay with the contacts
  // themselves.
  expect(await find()).toEqual({ uuid: 'g/1', name: 'Old', contacts: [{ uuid: 'c1' }] });
  await contactsAPI.removeContactsFromGroup({ serverUrl, groupId: 'g/1', contacts });
  expect((await find())?.contacts).toEqual([]);
  await contactsAPI.removeGroupOnServer({ serverUrl, group });
  expect(await find()).toBeUndefined();
});

test('presence', async () => {
  // Sets a status other than the registered of earlier tests, so an old value cannot pass for the
  // new one.
  await api.requestChangeContactStatus({ serverUrl, token: ben, status: 'dnd' }).response;
  const numbers = ['1002', '2001', '7'];
  // A number without an account is not left out of the answer but listed as offline.
  expect(await api.getStatusesContacts({ serverUrl, numbers }).promise).toEqual({
    list: [
      { number: '1002', status: 'dnd' },
      { number: '2001', status: 'inCall' },
      { number: '7', status: 'offline' },
    ],
    timeToLeave: 20_000,
  });
});

test('accounts are made and removed with a key', async () => {
  const apiKey = await api.requestApiKey({ serverUrl, title: 'Test' });
  // The spy lets the request through and merely records it, so the account is really made.
  const sent = vi.spyOn(globalThis, 'fetch');
  // The quotation mark in the password shows that it survives both the making of the account and
  // the sign-in.
  const data = { number: '1100', login: 'dan', password: 'p"q' };
  expect(await api.requestAddAccount({ serverUrl, apiKey, data })).toMatchObject({ number: '1100' });
  // Anna's token is set as the default, so its absence has to be checked: the request must rest on
  // the key alone. This has to follow the call directly, since lastCall is the newest request.
  expect(Object.keys(sent.mock.lastCall?.[1]?.headers ?? {})).not.toContain('Authorization');
  sent.mockRestore();
  await api.requestJwtToken({ serverUrl, name: 'dan', password: 'p"q' }).promise;
  await api.requestRemoveAccounts({ serverUrl, apiKey, data: { numbers: ['1100'] } });
  // The same login worked a moment ago, so the 401 comes from the removal and not from a wrong
  // password.
  const gone = api.requestJwtToken({ serverUrl, name: 'dan', password: 'p"q' }).promise;
  expect(has401Error(await gone.catch(toError))).toBe(true);
});

test('streams come with their pictures', async () => {
  const [stream] = await api.requestStreamsWithPreview({ serverUrl });
  // The online figure counts viewers, so ben's being called into 3003 by an earlier test does not
  // raise it.
  expect(stream).toMatchObject({ number: '3003', online: 0 });
  expect(await (await fetch(stream?.preview ?? '')).text()).toContain('<svg');
});

test('a viewer is counted once, and may ask for the word', async () => {
  const on = { serverUrl, conference: '3004', token: ben };
  const countViewers = async () => (await api.requestStreams(on)).find(({ number }) => number === '3004')?.online;
  // Before he watches, ben is neither a participant nor a viewer of 3004 and may not ask.
  expect(api.hasNotAvailableRequestWordError(await api.requestWord(on).promise.catch(toError))).toBe(true);

  await api.requestWebcastStatus(on);
  // Reported twice on purpose: a repeated report must not count ben again.
  await api.requestWebcastStatus(on);
  expect(await countViewers()).toBe(1);
  // Watching is enough to ask for the word; nobody has called him into the webcast.
  expect(await api.requestWord(on).promise).toEqual({ timeLeft: 120_000 });
});

test('a browser in a conference is found and steered', async () => {
  const { surfoAPI } = api;
  const on = { serverUrl, conference: '3001' };
  const page = { uri: 'https://page.example', title: 'Page', resolution: '1280x720' };
  await surfoAPI.requestCreateSurfoParticipant({ ...on, data: { ...page, call: true, autoCallOnAnyConnect: false } })
    .promise;
  const { sessions } = await surfoAPI.requestSessions(on).promise;
  const sessionId = sessions[0]?.sessionId ?? '';
  expect(sessions).toEqual([{ sessionId, initialUrl: 'https://page.example' }]);
  // The number relies on this being the first browser in 3001 since the server started; one made
  // earlier would push it to surfo-2.
  expect(await surfoAPI.requestSessionByUserNumber({ ...on, userNumber: 'surfo-1' }).promise).toEqual({ sessionId });
  expect(await surfoAPI.requestIceServers(on).promise).toEqual({ iceServers: [] });

  // A real connection is made in the page tests of the client.
  const data = { sessionDescription: { type: 'offer' as const, sdp: 'nonsense' }, parameters: { permissions: [] } };
  // The offer is no valid SDP, so the server's browser cannot answer it and the connection is
  // refused.
  await expect(surfoAPI.requestConnectSession({ ...on, sessionId, data }).promise).rejects.toBeDefined();

  expect(await surfoAPI.requestConfig({ ...on, sessionId }).promise).toBeDefined();
  const operator = await surfoAPI.requestOperator({ ...on, sessionId, data: {} }).promise;
  const { controlSessionId } = operator as { controlSessionId: string };
  // Sent twice with the same ids: once while the operator is registered, and once after the
  // release, when the server no longer knows them.
  const beat = () => surfoAPI.requestHeartbeat({ ...on, sessionId, controlSessionId }).promise;
  await beat();
  await surfoAPI.requestDisconnectOperator({ ...on, sessionId, controlSessionId }).promise;
  expect(has404Error(await beat().catch(toError))).toBe(true);
  // Nobody operates the browser any more, and releasing it once again must still succeed.
  await surfoAPI.requestDisconnectCurrentOperator({ ...on, sessionId }).promise;
});
