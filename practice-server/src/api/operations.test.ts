/*
 * Runs calls of the client library against a practice server and checks both sides: the request
 * that goes out and the result that the caller gets. Each row of the table is run three times:
 * first to abort it where that is possible, then to compare request and answer, and last with a
 * token that the server does not accept. The rows share one server and run in the order of the
 * table, so a row sees what earlier ones have changed.
 */
import type { AbortableRequest } from '@pelora/async';
import { has401Error, hasAborted } from '@pelora/fetch-json';
import type { ServerApi } from '@pelora/vcs-api';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';

import { startTestClient } from './testClient';

/**
 * Shared by all rows and filled in `beforeAll`, so it can be used inside a test but not while the
 * table is being built.
 */
let client: Awaited<ReturnType<typeof startTestClient>>;
/**
 * Anna's token. Each row sets it anew, because the row before ends with a bad one.
 */
let anna: string;
beforeAll(async () => {
  // The server has to run before anyone can sign in, so the two steps cannot trade places.
  client = await startTestClient();
  anna = await client.signIn('anna');
});
afterAll(() => client.stop());

/**
 * The library has two kinds of calls: some return a plain promise, others an object with `promise`
 * and `abort`. The test tells them apart by asking for these keys, so a call of another shape has
 * to be wrapped in its row.
 */
type Run = (api: ServerApi, on: { serverUrl: string }) => Promise<unknown> | AbortableRequest<unknown>;

/**
 * Most rows act on this conference as its moderator. The row that sets the moderators leaves 1001
 * among them, because the rows after it still need that right.
 */
const IN_PLANNING = { conference: '3001' };
/**
 * Written out as text and not built from the object above, because the test compares the body
 * character by character, the order of keys included.
 */
const BODY = '{"conference":"3001"}';

/** What is called, what the server is then asked, and what the caller gets of the answer. */
test.each<[string, Run, request: string, answer?: unknown]>([
  ['profile', (api, on) => api.requestUserProfile(on), 'GET /api/v1/profile', { allowGroupCall: true }],
  [
    'SIP login of a token',
    (api, on) => api.requestLdapAuthFromOidc(on),
    'POST /auth/ws/oidc',
    { name: '1001', password: expect.any(String) },
  ],
  [
    'API key',
    (api, on) => api.requestApiKey({ ...on, title: 'Test' }),
    'POST /api/v2/apiKeys {"title":"Test"}',
    expect.stringMatching(/^[\w-]+\.[\w-]+$/),
  ],
  [
    'conference',
    (api, on) => api.requestConference({ ...on, conference: '3002' }),
    'GET /api/v1/conference/3002',
    { description: 'Design review', settings: { pin: 4711, schedule: { enabled: true, duration: 60, repeat: false } } },
  ],
  [
    'conferences of the user',
    (api, on) => api.requestConferences(on),
    'GET /api/v2/participation/conferences',
    {
      moderator: [
        { number: '3001', startTime: null, schedules: null },
        { number: '3002', schedules: [{ duration: 60 }] },
        ...['3021', '3022', '3023', '3024'].map((number) => ({ number })),
      ],
      participant: [{ number: '3025' }, { number: '3026' }],
    },
  ],
  [
    'form of a new conference',
    (api, on) => api.requestConferenceCreateInfo(on),
    'GET /api/v2/conferences/createInfo',
    { moderators: [{ number: '1001' }], defaultSetting: { chat: true } },
  ],
  [
    'free PIN',
    (api, on) => api.requestConferencePin(on),
    'GET /api/v2/conferences/pin',
    expect.stringMatching(/^\d{4}$/),
  ],
  [
    'candidates for moderators',
    (api, on) => api.requestAvailableConnections({ ...on, search: 'an', limit: 1 }),
    'GET /api/v2/participation/availableConnections?search=an&offset=0&limit=2',
    { data: [{ number: '1001', description: 'Anna Berg' }], isNextPageAvailable: true },
  ],
  [
    'temporary conference',
    (api, on) => api.requestTemporaryConference({ ...on, data: { description: 'Call', participants: ['2004'] } }),
    'POST /api/v1/temporary_conference {"active":true,"description":"Call","participants":["2004"]}',
    { conference: { temporary: true, active: true } },
  ],
  [
    'scheduled temporary conference',
    (api, on) => api.requestScheduleTemporaryConference({ ...on, data: { description: 'Call', participants: [] } }),
    'POST /api/v1/temporary_conference {"active":false,"description":"Call","participants":[]}',
    { conference: { active: false } },
  ],

  [
    'start',
    (api, on) => api.requestStartConference({ ...on, ...IN_PLANNING }),
    `POST /api/v1/start_conference ${BODY}`,
  ],
  [
    'layout',
    (api, on) => api.requestChangeConferenceMosaic({ ...on, ...IN_PLANNING, mosaic: api.EMosaics.MOSAIC_AUTO_FOCUS }),
    'POST /api/v1/mosaic {"conference":"3001","mosaic":"106"}',
  ],
  [
    'lecturer mode',
    (api, on) => api.requestEnableLecturerMode({ ...on, ...IN_PLANNING }),
    `POST /api/v1/enable_lecturer_mode ${BODY}`,
  ],
  [
    'no lecturer mode',
    (api, on) => api.requestDisableLecturerMode({ ...on, ...IN_PLANNING }),
    `POST /api/v1/disable_lecturer_mode ${BODY}`,
  ],
  [
    'lecturer',
    (api, on) => api.requestSetLecturer({ ...on, ...IN_PLANNING, participant: '2001' }),
    'POST /api/v1/appoint_lecturer {"conference":"3001","participant":"2001"}',
  ],
  [
    'presentations',
    (api, on) => api.requestEnablePresentation({ ...on, ...IN_PLANNING }),
    `POST /api/v1/enable_presentation ${BODY}`,
  ],
  [
    'no presentations',
    (api, on) => api.requestDisablePresentation({ ...on, ...IN_PLANNING }),
    `POST /api/v1/disable_presentation ${BODY}`,
  ],
  [
    'recording',
    (api, on) => api.requestStartRecording({ ...on, ...IN_PLANNING }),
    `POST /api/v1/start_recording ${BODY}`,
  ],
  [
    'no recording',
    (api, on) => api.requestStopRecording({ ...on, ...IN_PLANNING }),
    `POST /api/v1/stop_recording ${BODY}`,
  ],
  [
    'film',
    (api, on) => api.requestSetPlayerToConference({ ...on, ...IN_PLANNING, video: 'a.mp4', loop: true }),
    'POST /api/v1/players {"conference":"3001","video":"a.mp4","loop":true}',
  ],
  [
    'peer-to-peer participant',
    (api, on) => api.requestEnablePvp({ ...on, ...IN_PLANNING, participant: '2001' }),
    'POST /api/v1/enable_pvp {"conference":"3001","participant":"2001"}',
  ],
  [
    'no webcast',
    (api, on) => api.requestDisableWebcast({ ...on, ...IN_PLANNING }),
    `POST /api/v1/disable_webcast ${BODY}`,
  ],
  [
    'webcast status',
    (api, on) => api.requestWebcastStatus({ ...on, ...IN_PLANNING }),
    `POST /api/v1/webcast_status ${BODY}`,
  ],
  [
    'webcast settings',
    (api, on) => api.requestUpdateWebcastSettingsFromToken({ ...on, ...IN_PLANNING, data: { chat: true } }),
    'PATCH /api/v1/webcast/3001 {"chat":true}',
  ],
  [
    'audio channels',
    (api, on) => api.requestAudioChannels({ ...on, ...IN_PLANNING }),
    'GET /api/v2/conference/3001/audioChannels',
    { public: [{ floor: true }, {}, {}], private: [{}] },
  ],
  [
    'new audio channels',
    (api, on) => api.requestSetAudioChannels({ ...on, conference: '3002', audioChannels: { private: [] } }),
    'PATCH /api/v2/conference/3002/audioChannels {"private":[]}',
  ],
  [
    'own audio channel',
    (api, on) => api.participantsAPI.requestAudioChannelsParticipant({ ...on, ...IN_PLANNING, participant: '2001' }),
    'GET /api/v2/conference/3001/participant/2001/audioChannels',
    { interpreterChannel: null },
  ],
  [
    'streams',
    (api, on) => api.requestStreams(on),
    'GET /api/v1/streams',
    [
      { description: 'Town hall', number: '3003', hls: { src: expect.any(String) } },
      { number: '3004' },
      { number: '3005' },
    ],
  ],

  [
    'participants',
    (api, on) =>
      api.participantsAPI.requestParticipants({ ...on, ...IN_PLANNING, limit: 50, filter: 'withAnonymousEnabled' }),
    'GET /api/v1/participants/3001?limit=50&filter=withAnonymousEnabled&type=short',
    { purgatoryParticipants: [{ number: '500002', name: 'Somebody at the door' }], maxParticipants: 100 },
  ],
  [
    'participant',
    (api, on) => api.participantsAPI.requestParticipant({ ...on, ...IN_PLANNING, participant: '2002' }),
    'GET /api/v1/participant/3001/2002',
    { displayName: 'Dora Lind', isMutedMicFromClient: true, volume: 0, serverTimestampInMilliseconds: undefined },
  ],
  [
    'one call',
    (api, on) => api.participantsAPI.requestCall({ ...on, ...IN_PLANNING, number: '2004' }),
    'POST /api/v1/call {"conference":"3001","participants":["2004"]}',
  ],
  [
    'fast call',
    (api, on) =>
      api.participantsAPI.requestFastCall({ ...on, data: { conference: '3001', number: '2004', type: 'SIP' } }),
    'POST /api/v1/fast_call {"conference":"3001","number":"2004","type":"SIP"}',
    { response: 'ok' },
  ],
  [
    'moving',
    (api, on) =>
      api.participantsAPI.requestMoveParticipantsToConference({
        ...on,
        conference: '3002',
        movingParticipants: [{ from: '3003', participant: '2004' }],
        addAsParticipants: true,
      }),
    'POST /api/v1/move {"conference":"3002","addAsParticipants":true,"participants":[{"from":"3003","participant":"2004"}]}',
  ],
  [
    'move to the webcast',
    (api, on) => api.participantsAPI.requestMoveToWebcast({ ...on, ...IN_PLANNING, account: '2002' }),
    'PUT /api/v2/webcast/3001/move/2002 {"conference":"3001","account":"2002"}',
  ],
  [
    'hidden',
    (api, on) => api.participantsAPI.requestHideOnMosaic({ ...on, ...IN_PLANNING, participants: ['2001'] }),
    'POST /api/v1/participants/hide {"conference":"3001","participants":["2001"]}',
  ],
  [
    'shown',
    (api, on) => api.participantsAPI.requestShowOnMosaic({ ...on, ...IN_PLANNING, participants: ['2001'] }),
    'POST /api/v1/participants/show {"conference":"3001","participants":["2001"]}',
  ],
  [
    'switched on',
    (api, on) => api.participantsAPI.requestEnableMics({ ...on, ...IN_PLANNING, numbers: ['2001'] }),
    'POST /api/v1/enable_mic {"conference":"3001","participants":["2001"]}',
  ],
  [
    'camera on',
    (api, on) => api.participantsAPI.requestEnableCamera({ ...on, ...IN_PLANNING, number: '2001' }),
    'POST /api/v1/enable_camera {"conference":"3001","participants":["2001"]}',
  ],
  [
    'caption',
    (api, on) =>
      api.participantsAPI.requestSetParticipantWatermark({
        ...on,
        ...IN_PLANNING,
        participant: '2001',
        data: { watermark: 'East' },
      }),
    'PATCH /api/v1/watermark/3001/2001 {"watermark":"East"}',
    { status: 204, data: undefined },
  ],
  [
    'moderators',
    (api, on) =>
      api.participantsAPI.requestDisableModerationRights({
        ...on,
        ...IN_PLANNING,
        participant: '1002',
        moderators: ['1001', '1002', '1002'],
      }),
    'PATCH /api/v1/conference/3001 {"moderators":["1001"]}',
  ],

  ['chat name', (api, on) => api.chatAPI.requestGetName(on), 'GET /api/v1/messages/display_name'],
  [
    'chat',
    (api, on) => api.chatAPI.requestIsEnabledChat({ ...on, conference: '3003' }),
    'GET /api/v1/chat/3003',
    false,
  ],
  [
    'message',
    (api, on) => api.requestAddMessageToChat({ ...on, ...IN_PLANNING, message: 'Hello' }),
    'POST /api/v1/messages {"conference":"3001","message":"Hello"}',
  ],
  [
    'polls',
    (api, on) => api.pollsAPI.requestListPolls({ ...on, params: { room: null, page: undefined } }),
    'GET /api/v2/pollings/polls?room=null',
    { status: 200, data: [] },
  ],

  [
    'address book',
    (api, on) => api.addressBookAPI.requesterAddressBook({ ...on, user: '1001' }),
    'GET /api/v2/addressBook/compiled/account/1001',
    { numbers: expect.arrayContaining(['1001', '1003', '2001', '2005', '2101', '2212']) },
  ],
  [
    'own status',
    (api, on) => {
      // This call names its promise `response`. Without the new name the test would take the
      // object itself for the result, and neither the answer nor the failure would be awaited.
      const { response, abort } = api.requestChangeContactStatus({ ...on, status: 'inCall' });
      return { promise: response, abort };
    },
    'POST /api/v2/status {"status":1}',
    { timeToLeave: 20 },
  ],

  // The last row: it ends what the others need.
  [
    'stop',
    (api, on) => api.requestStopConference({ ...on, ...IN_PLANNING }),
    `POST /api/v1/stop_conference ${BODY}`,
    true,
  ],
])('%s', async (_, run, request, answer) => {
  // Built inside the test, since the address of the server is known only after `beforeAll`.
  const on = { serverUrl: client.serverUrl };
  // A spy without a replacement: requests still reach the server and are merely recorded.
  const sent = vi.spyOn(globalThis, 'fetch');

  client.setToken(anna);
  // The first run. A call that cannot be aborted is carried out in full here and again below, so
  // its row must bear being done twice: starting twice is fine, while a call that removes what it
  // needs would fail the second time.
  const aborted = run(client.api, on);
  if ('abort' in aborted) {
    aborted.abort();
    // `catch` turns the rejection into a value that can be examined. Should the call succeed in
    // spite of the abort, its result arrives here instead and the expectation fails.
    expect(hasAborted(await aborted.promise.catch((error: unknown) => error))).toBe(true);
  } else await aborted;

  // Forgets the requests of the first run but keeps the spy in place, so that `lastCall` can only
  // come from the second.
  sent.mockClear();
  const given = run(client.api, on);
  // Waits for the answer before the record is read, since a call may not send its request at once.
  const result = await ('promise' in given ? given.promise : given);
  // Only the last request counts, should a call send more than one. The cast names the parts that
  // the comparisons need, because `fetch` itself allows looser types.
  const [url, { method, body, headers }] = sent.mock.lastCall as [
    string,
    { method: string; body?: string; headers: unknown },
  ];
  // Leaves the path with its query, so the table need not know the address of the server. A
  // request to another host would keep its full address and fail the comparison.
  const path = url.replace(`https://${client.serverUrl}`, '');
  // Without a body, the line ends after the path. The comparison is exact and shows where the
  // library departs from its caller: in the row of candidates the caller wants 1 entry, the
  // request asks for 2, and the surplus entry becomes `isNextPageAvailable`.
  expect(body === undefined ? `${method} ${path}` : `${method} ${path} ${body}`).toBe(request);
  // A header beyond these three makes the test fail as well, and so does one that is missing.
  expect(headers).toEqual({
    'X-Pelora-Client': 'true',
    'Content-Type': 'application/json',
    Authorization: `Bearer ${anna}`,
  });
  // A row without an answer states that the caller gets undefined; it does not mean that the
  // result is left unchecked. Other results are wrapped in an object, because `toMatchObject` does
  // not take bare text or booleans. Objects may have more fields than the row names, but lists
  // must have the same length. The list of Anna's conferences therefore has to come before the
  // rows that create some.
  if (answer === undefined) expect(result).toBeUndefined();
  else expect({ result }).toMatchObject({ result: answer });

  // A token that the server never issued, so the third run has to be refused.
  client.setToken('over');
  const refused = run(client.api, on);
  // `Promise.resolve` evens out the two kinds of calls. As above, the failure becomes a value; a
  // call that goes through by mistake yields its result, which passes neither of the tests below.
  const error = await Promise.resolve('promise' in refused ? refused.promise : refused).catch(
    (failure: unknown) => failure,
  );
  // A call of participants fails with the server's own words.
  expect(has401Error(error) || (error as Error).message === 'You are not authenticated').toBe(true);
  // Gives the real `fetch` back, so the next row starts with a spy and a record of its own.
  sent.mockRestore();
});
