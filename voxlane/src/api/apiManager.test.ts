import { afterEach, expect, test, vi } from 'vitest';

import { API_EVENT_NAMES } from '../bus/apiEvents';
import { CONNECTION_EVENT_NAMES, type ConnectionEvents } from '../bus/connectionEvents';
import { EventSet } from '../bus/eventSet';
import { createRequest } from '../testing/createRequest';
import { FakeCall } from '../testing/fakeCall';
import { ApiManager } from './apiManager';

function createApi() {
  const call = new FakeCall();
  const connection = new EventSet<ConnectionEvents>(CONNECTION_EVENT_NAMES);
  const api = new ApiManager();
  api.subscribe({ connectionManager: connection, callManager: call });
  const told: unknown[][] = [];
  api.onRace(API_EVENT_NAMES, (payload, name) => {
    told.push(payload === undefined ? [name] : [name, payload]);
  });
  const notify = (text: string) =>
    connection.trigger('sipEvent', {
      event: undefined,
      request: createRequest({ 'X-Pelora-Notify': text }, 'NOTIFY'),
    });
  return { api, call, told, notify };
}

const spectators = 'participant:move-request-to-spectators';

test.each<[type: string, headers: Record<string, string>, told: unknown[][]]>([
  [
    'roomname',
    {
      'X-WebRTC-Enter-Room': 'P2P100To200',
      'X-WebRTC-Participant-Name': 'Ann',
      'X-Bearer-Token': 'aBc',
      'X-WebRTC-Is-Direct-P2P': 'TRUE',
      'X-WebRTC-Input-Channels': 'Main',
      'X-WebRTC-Output-Channels': 'Main',
    },
    [
      ['enter-room', { room: 'p2p100to200', participantName: 'ann', bearerToken: 'aBc', isDirectPeerToPeer: true }],
      ['channels:all', { inputChannels: 'main', outputChannels: 'main' }],
    ],
  ],
  ['roomname', { 'x-webrtc-enter-room': '300', 'x-webrtc-participant-name': ' ' }, []],
  ['uselic', { 'x-webrtc-use-license': 'audioPlusPresentation' }, [['use-license', 'AUDIOPLUSPRESENTATION']]],
  ['uselic', { 'x-webrtc-use-license': 'SMELL' }, []],
  [
    'sharedesktop',
    { 'x-webrtc-share-state': 'YOUCANRECEIVECONTENT', 'x-webrtc-share-codec': 'vp8' },
    [['contented-stream:available', { codec: 'VP8' }]],
  ],
  ['sharedesktop', { 'x-webrtc-share-state': 'CONTENTEND' }, [['contented-stream:not-available']]],
  ['sharedesktop', { 'x-webrtc-share-state': 'YOUMUSTSTOPSENDCONTENT' }, [['presentation:must-stop']]],
  [
    'maincam',
    { 'x-webrtc-maincam': 'PAUSEMAINCAM', 'x-webrtc-sync': '0' },
    [
      ['admin:force-sync-media-state', { isSyncForced: false }],
      ['main-cam-control', { mainCam: 'PAUSEMAINCAM' }],
    ],
  ],
  ['maincam', { 'x-webrtc-maincam': 'RESUMEMAINCAM' }, [['main-cam-control', { mainCam: 'RESUMEMAINCAM' }]]],
  [
    'maincam',
    { 'x-webrtc-maincam': 'MAXMAINCAMRESOLUTION', 'x-webrtc-maincam-resolution': '1280X720' },
    [['main-cam-control', { mainCam: 'MAXMAINCAMRESOLUTION', resolutionMainCam: '1280x720' }]],
  ],
  [
    'maincam',
    { 'x-webrtc-maincam': 'ADMINSTARTMAINCAM', 'x-webrtc-sync': '1' },
    [['admin:start-main-cam', { isSyncForced: true }]],
  ],
  ['maincam', { 'x-webrtc-maincam': 'ADMINSTOPMAINCAM' }, [['admin:stop-main-cam', { isSyncForced: false }]]],
  ['mic', { 'x-webrtc-mic': 'ADMINSTARTMIC' }, [['admin:start-mic', { isSyncForced: false }]]],
  ['mic', { 'x-webrtc-mic': 'ADMINSTOPMIC', 'x-webrtc-sync': '1' }, [['admin:stop-mic', { isSyncForced: true }]]],
  [
    'partstate',
    { 'x-webrtc-partstate': 'SPECTATOR', 'x-webrtc-spectator-mode': '2' },
    [
      [`${spectators}-synthetic`, { isAvailableSendingMedia: false }],
      [spectators, { isAvailableSendingMedia: false, isSynthetic: true }],
    ],
  ],
  [
    'partstate',
    { 'x-webrtc-partstate': 'SPECTATOR', 'x-webrtc-spectator-mode': '1', 'x-webrtc-audioid': '7' },
    [
      [`${spectators}-with-audio-id`, { isAvailableSendingMedia: true, audioId: '7' }],
      [spectators, { isAvailableSendingMedia: true, isSynthetic: false, audioId: '7' }],
    ],
  ],
  ['partstate', { 'x-webrtc-partstate': 'PARTICIPANT' }, [['participant:move-request-to-participants']]],
  ['notify', { 'x-pelora-notify': '{"cmd":"accountChanged"}' }, [['account:changed']]],
  ['mic; charset=utf-8', { 'x-webrtc-mic': 'ADMINSTARTMIC' }, []],
])('an INFO of type %s with %o', (type, headers, expected) => {
  const { call, told } = createApi();
  call.receiveInfo(type, headers);
  expect(told).toEqual(expected);
});

const conference = '300';

test.each<[command: object, told: unknown[][]]>([
  [{ cmd: 'channels', input: 'A', output: 'B' }, [['channels:notify', { inputChannels: 'A', outputChannels: 'B' }]]],
  [
    { cmd: 'WebcastStarted', body: { conference, type: 'HLS', more: 1 } },
    [['webcast:started', { conference, type: 'HLS' }]],
  ],
  [{ cmd: 'WebcastStopped', body: { conference, type: 'HLS' } }, [['webcast:stopped', { conference, type: 'HLS' }]]],
  [{ cmd: 'accountDeleted' }, [['account:deleted']]],
  [{ cmd: 'addedToListModerators', conference }, [['participant:added-to-list-moderators', { conference }]]],
  [{ cmd: 'removedFromListModerators', conference }, [['participant:removed-from-list-moderators', { conference }]]],
  [
    { cmd: 'ParticipationRequestAccepted', body: { conference } },
    [['participation:accepting-word-request', { conference }]],
  ],
  [
    { cmd: 'ParticipationRequestRejected', body: { conference } },
    [['participation:cancelling-word-request', { conference }]],
  ],
  [
    { cmd: 'ParticipantMovedToWebcast', body: { conference } },
    [['participant:move-request-to-stream', { conference }]],
  ],
  [
    { cmd: 'ConferenceParticipantTokenIssued', body: { conference, participant: 'Ann', jwt: 'aBc' } },
    [['conference:participant-token-issued', { conference, participant: 'Ann', jwt: 'aBc' }]],
  ],
  [{ cmd: 'ConferenceParticipantTokenIssued', body: { conference, participant: 'Ann', jwt: '' } }, []],
])('a NOTIFY with %o', (command, expected) => {
  const { told, notify } = createApi();
  notify(JSON.stringify(command));
  expect(told).toEqual(expected);
});

afterEach(() => void vi.unstubAllGlobals());

test('what the server says unreadably is logged and dropped, without its tokens', () => {
  const sendLogToFile = vi.fn<(line: { appData: string }) => void>();
  vi.stubGlobal('shellApi', { sendLogToFile });
  const { told, notify } = createApi();
  notify('{"cmd":"WebcastStarted"}');
  notify('null');
  notify('{"cmd":"NewThing","body":{"jwt":"aBcDeF"}}');
  notify('{"jwt":"aBcDeF",}');
  expect(told).toEqual([]);
  const lines = sendLogToFile.mock.calls.map(([{ appData }]) => appData);
  expect(lines.map((line) => /^"(.*?)"/.exec(line)?.[1])).toEqual([
    'error parse notify',
    'error parse notify',
    'unknown cmd',
    'error parse notify',
  ]);
  expect(lines.join()).not.toMatch(/aBc|DeF/);
});

test('each message of the client goes out in its own words', async () => {
  const { api, call } = createApi();
  call.begin();
  await api.sendChannels({ inputChannels: 'A', outputChannels: 'B' });
  await api.sendMediaState({ cam: true, mic: false }, { noTerminateWhenError: false });
  await api.sendStats({ availableIncomingBitrate: 512_000 });
  await api.sendRefusalToTurnOnMic();
  await api.sendRefusalToTurnOnCam();
  await api.sendAvailableContentedStream();
  await api.sendNotAvailableContentedStream();
  await api.askPermissionToStartPresentation();
  await api.sendStoppedPresentation();
  await api.askPermissionToEnableCam();
  await api.sendEnterRoom(['x-webrtc-enter-room: p2p1to2']);
  const sent = call.session.infos.map(({ contentType, headers, noTerminateWhenError = false }) => [
    contentType.replace('application/pelora.webrtc.', ''),
    noTerminateWhenError,
    ...headers,
  ]);
  expect(sent).toEqual([
    ['channels', true, 'x-webrtc-input-channels: A', 'x-webrtc-output-channels: B'],
    ['mediastate', false, 'x-webrtc-media-state: currentstate', 'x-pelora-maincam-state: 1', 'x-pelora-mic-state: 0'],
    ['stats', true, 'x-webrtc-available-incoming-bitrate: 512000'],
    ['refusal', true, 'x-pelora-media-type: 0'],
    ['refusal', true, 'x-pelora-media-type: 1'],
    ['sharedesktop', true, 'x-webrtc-share-state: YOUCANRECEIVECONTENT'],
    ['sharedesktop', true, 'x-webrtc-share-state: CONTENTEND'],
    ['sharedesktop', true, 'x-webrtc-share-state: LETMESTARTPRESENTATION'],
    ['sharedesktop', true, 'x-webrtc-share-state: STOPPRESENTATION'],
    ['maincam', true, 'x-webrtc-request-enable-media-device: LETMESTARTMAINCAM'],
    ['roomname', false, 'x-webrtc-enter-room: p2p1to2'],
  ]);
});

test('without a call nothing is sent, and the caller learns it', async () => {
  const { api, told } = createApi();
  const message = 'No rtcSession established';
  await expect(api.sendStats({ availableIncomingBitrate: 1 })).rejects.toThrow(message);
  await expect(api.askPermissionToEnableCam()).rejects.toThrow(message);
  await expect(api.sendDTMF('1')).rejects.toThrow(message);
  await api.sendEnterRoom([]);
  expect(told).toEqual([['failed-send-room-direct-p2p', { error: new Error(message) }]]);
});

test('only a refusal by the server keeps the camera off', async () => {
  const { api, call } = createApi();
  call.begin();
  call.session.infoError = new Error('Error response');
  await api.askPermissionToEnableCam();
  call.session.infoError = new Error('Error decline with 603');
  await expect(api.askPermissionToEnableCam()).rejects.toThrow('Error decline with 603');
});

test('a tone is sent when it leaves, or fails with the call', async () => {
  const { api, call, told } = createApi();
  call.begin();
  await api.sendDTMF('5');
  expect(call.session.tones).toEqual([{ tone: '5', options: { duration: 120, interToneGap: 600 } }]);
  expect(told).toEqual([['new-dtmf', { originator: 'local' }]]);

  call.session.sendDTMF = () => {}; // still waiting behind another tone
  const waiting = api.sendDTMF('6');
  call.end();
  await expect(waiting).rejects.toThrow('No rtcSession established');
});
