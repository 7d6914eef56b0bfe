/*
 * Tests sharing in a browser page against a practice server, where ben is in a call and shares a
 * screen, a window or a video file. startSharingPage() signs in, replaces the request for a screen
 * with one that records its streams, and places the call. startSharingViews() draws just the
 * sharing views on it, and startStore() drives the panel's store by its actions. The tests then
 * press, cancel, or act on the server as anna, and compare the messages shown, the state of the
 * presentation and the number of captures still running.
 */
import clipUrl from '@pelora/practice-server/clip.webm?url';
import type { OwnServer } from '@pelora/practice-server/page';
import type { ShellApi } from '@pelora/shell-bridge';
import { when } from 'mobx';
import type { ReactElement } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { executeAction } from '../shared';
import {
  actAs,
  findAccessibilityFaults,
  hangUp,
  placeCall,
  shownMessages,
  startQuietPage,
  type TestPage,
  waitUntilRegistered,
} from '../testing';
import { ActionScreenShare } from './button/ActionScreenShare';
import { DisplayMediaRequester } from './capture/DisplayMediaRequester';
import soundOnlyUrl from './fixtures/soundOnly.webm?url';
import { createShareContentStore } from './panel/createShareContentStore';
import { createShareContentCoreApi } from './panel/ports';
import { takeShareContentInputs } from './panel/takeShareContentInputs';
import { createSharePreview } from './preview/createSharePreview';
import { createSharePanels } from './views/createSharePanels';

const PATIENCE = { timeout: 30_000 };
const DECK = 'Deck.pptx - PowerPoint';

const source = (id: string, name: string) => ({ id, name, thumbnailDataURL: '' });
/**
 * Exact, or "Screen sharing" would also match "Stop screen sharing", as names are otherwise
 * matched by part and without regard to case.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const dialog = page.getByRole('dialog', { name: 'Screen sharing' });
/**
 * For values outside the page's elements, such as stores and streams: reads again until the
 * matcher holds, and fails after 30 seconds.
 */
const eventually = <Value,>(read: () => Value) => expect.poll(read, PATIENCE);

type Options = { room?: string; shellApi?: Partial<ShellApi>; draw?: (root: TestPage['root']) => ReactElement };

async function startSharingPage({ room = '3001', shellApi, draw }: Options = {}) {
  // The shell answers with this same array, so a test can push a window to it later and have the
  // next request list it.
  const sources = [source('screen:1', 'Left screen'), source('window:1', DECK)];
  const started = await startQuietPage({
    signedInAs: 'ben',
    shellApi: { getSourcesDesktopCapturerWithoutSelf: async () => sources, ...shellApi },
  });
  const { root } = started;
  if (draw) started.show(draw(root));
  // Apart from root.screenShare, whose requestShare is replaced below: a replacement that called
  // it would call itself without end.
  const screen = new DisplayMediaRequester();
  const streams: MediaStream[] = [];
  const capture = async () => {
    // What the caller asked for, such as sourceId or maxHeight, has no effect on the capture.
    // Tests read it from the calls of requestShare.
    const stream = await screen.requestShare({});
    streams.push(stream);
    return stream;
  };
  const requestShare = vi.spyOn(root.screenShare, 'requestShare').mockImplementation(capture);
  await waitUntilRegistered(root);
  await placeCall(root, room);
  // A stream is active while one of its tracks still runs, so 0 means that each recorded capture
  // was stopped.
  const countLive = () => streams.filter(({ active }) => active).length;
  // A function, to be called anew at each check. It is about a presentation, so it gives false
  // while a share goes out as the main video.
  const isPresenting = root.userConnectionStateStore.state.hasActiveShare;
  return { ...started, sources, streams, capture, requestShare, countLive, isPresenting };
}

/** Button, dialog, panel and preview without the call's pictures around them, which are slow to draw. */
function drawSharingViews(root: TestPage['root']) {
  const Panel = createSharePanels(root);
  const Preview = createSharePreview(root);
  return (
    <>
      <ActionScreenShare stores={root} kind="user" />
      <div style={{ position: 'relative', height: 300 }}>
        <Preview />
      </div>
      <div style={{ position: 'relative', height: 300 }}>
        <Panel />
      </div>
    </>
  );
}

const startSharingViews = (options?: Options) => startSharingPage({ ...options, draw: drawSharingViews });

async function choose(name = 'Left screen') {
  await button('Screen sharing').click();
  await page.getByRole('radio', { name }).click();
}

/**
 * A refused share leaves the dialog open, so tests that expect a refusal press Share themselves.
 */
async function confirm() {
  await button('Share').click();
  await expect.element(dialog).not.toBeInTheDocument();
}

const share = () => choose().then(confirm);

/** The panel's store without its screen, for what no screen leads to. */
async function startStore(shellApi: Partial<ShellApi> = {}, isMacOS = false) {
  const started = await startSharingPage({ shellApi, draw: () => <div /> });
  const { core, server } = takeShareContentInputs(started.root, 'user');
  // Written after the spread, so that the macOS behaviour can be tried on any system.
  const coreApi = createShareContentCoreApi({ ...core, hasMacOS: () => isMacOS });
  const store = createShareContentStore({ coreApi, serverApi: server });
  onTestFinished(store.destroy);
  const { state, executableActions: actions } = store;
  const select = async (id: string) => {
    actions.openShare.execute();
    // The list of sources arrives only after opening, so the choice waits until it has been
    // synced.
    await when(() => state.hasModal() && !state.hasNotSyncedDesktopSources());
    actions.selectDesktopSource.execute(id);
  };
  return { ...started, store, state, actions, select, start: () => executeAction(actions.startShare, undefined) };
}

test('a share is begun by keyboard alone, which is then on the button that stops it', async () => {
  await startSharingViews();
  await expect.element(button('Screen sharing')).toBeVisible();
  button('Screen sharing').element().focus();
  await userEvent.keyboard('{Enter}');
  const tile = dialog.getByRole('radio', { name: 'Left screen' });
  await expect.element(tile).toBeInTheDocument();
  expect(await findAccessibilityFaults(dialog.element())).toEqual([]);
  tile.element().focus();
  await userEvent.keyboard(' ');
  await expect.element(button('Share')).toBeEnabled();
  button('Share').element().focus();
  await userEvent.keyboard('{Enter}');
  // The pressed button is gone with the dialog, and the focus must not be lost with it.
  await expect.element(button('Stop screen sharing')).toHaveFocus();
});

test('each resolution has its whole name, without parentheses, in any language', async () => {
  const { root } = await startSharingViews();
  await choose();
  // The locale changes while the dialog is open, so its names must follow without a new opening.
  // Exact option names make any added text, such as parentheses, fail.
  await root.setLocale('vi-VN');
  const resolution = page.getByRole('combobox', { name: 'Độ phân giải' });
  await expect.element(resolution.getByRole('option', { name: 'Tự động', exact: true })).toBeInTheDocument();
  await expect.element(resolution.getByRole('option', { name: '720p HD', exact: true })).toBeInTheDocument();
});

test('the preview is hidden, brought back and floated, and each share begins with it shown', async () => {
  const { root, streams } = await startSharingViews();
  // The latest captured stream is what tells the preview from other videos on the page.
  const findPreview = () =>
    [...document.querySelectorAll('video')].find(({ srcObject }) => srcObject === streams.at(-1));
  const pressOnPreview = async (title: string) => {
    // The browser refuses picture-in-picture for a video without metadata, so the press waits
    // until there is data to play.
    await eventually(() => findPreview()?.readyState).toBe(HTMLMediaElement.HAVE_ENOUGH_DATA);
    await userEvent.hover(findPreview()!, { force: true });
    await button(title).click();
  };
  await share();
  await pressOnPreview('Hide screen share preview');
  await eventually(findPreview).toBeUndefined();
  await userEvent.keyboard('{Alt>}9{/Alt}');
  await pressOnPreview('Enter Picture-in-Picture');
  // Floating sets the same hidden flag as hiding did before, but here the video must stay in the
  // page, since the floating window shows that element.
  await when(root.mediaSharingManager.state.hasShareViewHidden);
  expect(document.pictureInPictureElement).toBe(findPreview());

  await button('Stop screen sharing').click();
  await eventually(() => document.pictureInPictureElement).toBeNull();
  await share();
  // findPreview() now looks for the second stream, so a hidden state left over from the first
  // share would fail here.
  await eventually(findPreview).toBeDefined();
  expect(shownMessages(root)).toEqual([]);
});

test('a cancelled picker is no failure, and a share that the server refuses ends its capture', async () => {
  const { root, streams, requestShare, countLive } = await startSharingViews({ room: '60001' });
  await choose();
  // A browser rejects with this error when the user dismisses its picker. It is set for one call,
  // so the second press of Share captures a real stream.
  requestShare.mockRejectedValueOnce(new DOMException('Permission denied by user', 'NotAllowedError'));
  await button('Share').click();
  await expect.element(button('Share')).toBeEnabled();
  expect(shownMessages(root)).toEqual([]);

  await button('Share').click();
  await eventually(() => shownMessages(root)).toEqual(['shareNotAvailable']);
  // One stream, since the cancelled request never reached capture(), and none live, since the
  // refusal must stop it.
  expect([streams.length, countLive()]).toEqual([1, 0]);
});

// The end of a screen's capture passes in silence, while the loss of a window is told to the user.
test.for([
  { id: 'screen:1', said: [] },
  { id: 'window:1', said: ['shareScreenSourceNotAvailable'] },
])('the capture of $id ends by itself: $said is said', async ({ id, said }) => {
  const { root, select, start, streams, isPresenting } = await startStore();
  await select(id);
  await start();
  // Stopping a track by script fires no "ended" event, so the end from outside is imitated by
  // sending one.
  streams[0]?.getVideoTracks()[0]?.dispatchEvent(new Event('ended'));
  await when(() => !isPresenting());
  expect(shownMessages(root)).toEqual(said);
});

test('a share whose offer a busy server refuses says so, and can be tried again at once', async () => {
  const { root } = await startSharingViews();
  const { send } = WebSocket.prototype;
  // Withholds one INVITE and answers it here. Other messages go through to the server, and the spy
  // removes itself at that INVITE, so the second attempt is a real one.
  const refuse = vi.spyOn(WebSocket.prototype, 'send').mockImplementation(function (this: WebSocket, message) {
    if (typeof message !== 'string' || !message.startsWith('INVITE')) {
      send.call(this, message);
      return;
    }
    refuse.mockRestore();
    // A SIP client matches an answer to its request by these headers, so they are copied
    // unchanged. The dot stops before a carriage return, which leaves the line ends to join().
    const headers = message.match(/^(Via|From|To|Call-ID|CSeq):.*$/gm)!;
    const data = ['SIP/2.0 503 Service Unavailable', ...headers, 'Content-Length: 0', '', ''].join('\r\n');
    // The answer comes after send() has returned, as one from the network would.
    queueMicrotask(() => this.dispatchEvent(new MessageEvent('message', { data })));
  });
  onTestFinished(() => refuse.mockRestore());
  await choose();
  await button('Share').click();
  await eventually(() => shownMessages(root)).toEqual(['shareNotAvailable']);
  await confirm();
  await expect.element(button('Stop screen sharing')).toBeVisible();
});

test('the dialog closes while the picker is open, and what is picked after that is ended', async () => {
  const { root, capture, requestShare, countLive } = await startSharingViews();
  await choose();
  // Hanging up comes last, because the other ways need the call for the round that follows.
  const ways = [
    () => button('Cancel').click(),
    () => userEvent.keyboard('{Escape}'),
    () => userEvent.click(document.body, { position: { x: 5, y: 5 }, force: true }),
    () => hangUp(root),
  ];
  // Each round holds the picker open with a promise, closes the dialog, and only then hands over a
  // running capture. Nobody waits for that stream any more, so it must be stopped.
  for (const [index, close] of ways.entries()) {
    const picker = Promise.withResolvers<MediaStream>();
    requestShare.mockReturnValueOnce(picker.promise);
    // The first round uses the dialog that choose() left open. Later ones need no new choice,
    // since the chosen screen is kept.
    if (index > 0) await button('Screen sharing').click();
    await button('Share').click();
    // Disabled means that the request is under way. Without this wait the dialog could close
    // before the picker was asked for.
    await expect.element(page.getByRole('combobox', { name: 'Resolution' })).toBeDisabled();
    await close();
    await expect.element(dialog).not.toBeInTheDocument();
    picker.resolve(await capture());
    await eventually(countLive).toBe(0);
  }
  expect(shownMessages(root)).toEqual([]);
});

test('only a file that can be played is taken, and only one with a picture is shared', async () => {
  const { root, isPresenting } = await startSharingViews();
  const findPlayer = () => document.querySelector<HTMLVideoElement>('video[controls]');
  const load = async (url: string, name: string) => new File([await (await fetch(url)).blob()], name);
  const drop = async (...files: File[]) => {
    await expect.element(page.getByText('Open a file')).toBeVisible();
    const input = dialog.element().querySelector('input[type=file]')!;
    const transfer = new DataTransfer();
    for (const file of files) transfer.items.add(file);
    // Setting `files` by script fires no event, so "change" is sent by hand.
    Object.assign(input, { files: transfer.files }).dispatchEvent(new Event('change', { bubbles: true }));
  };
  const [made, released] = [vi.spyOn(URL, 'createObjectURL'), vi.spyOn(URL, 'revokeObjectURL')];
  onTestFinished(() => void vi.restoreAllMocks());
  /** Only files: the pictures of the webcasts come and go as well. */
  const listTaken = () =>
    made.mock.calls.flatMap(([file], at) => {
      // Call and result of createObjectURL share an index, which leads from a file to its URL. A
      // URL not yet revoked gives "clip.mkv, held", a revoked one just "clip.mkv".
      const isHeld = !released.mock.calls.some(([url]) => url === made.mock.results[at]?.value);
      return file instanceof File ? [isHeld ? `${file.name}, held` : file.name] : [];
    });
  // load() passes no type to the File, so before it is played only its name tells what it is.
  const clip = await load(clipUrl, 'clip.mkv');

  await button('Screen sharing').click();
  await button('Video').click();
  expect(await findAccessibilityFaults(dialog.element())).toEqual([]);
  const refusals = () =>
    root.notificationsStore.notifications.flatMap(({ shown, message, values }) =>
      shown && message === 'fileNotSupported' ? [values?.type] : [],
    );
  await drop(new File(['text'], 'notes.txt', { type: 'text/plain' }));
  await eventually(refusals).toEqual(['notes.txt']);
  // The first file that qualifies is taken: notes.txt is passed over, clip.mkv is chosen, and
  // second.mp4 never gets a URL, as the list below shows.
  await drop(new File(['text'], 'notes.txt'), clip, new File(['second'], 'second.mp4'));
  await button('Cancel choice').click();
  // Its type lets it through, so it gets a URL. Only the element's error shows that it cannot be
  // played, and the URL must then be released.
  await drop(new File(['no video'], 'broken.mp4', { type: 'video/mp4' }));
  await eventually(listTaken).toEqual(['clip.mkv', 'broken.mp4']);
  await eventually(refusals).toEqual(['broken.mp4']);

  // The element can play sound alone, so Share is offered. The missing video track is noticed when
  // the capture is requested, and that request fails.
  await drop(await load(soundOnlyUrl, 'sound.webm'));
  await button('Share').click();
  await eventually(() => shownMessages(root)).toEqual(['shareNotAvailable']);
  await button('Cancel choice').click();

  await drop(clip);
  await expect.element(button('Share')).toBeEnabled();
  await findPlayer()!.play();
  await button('Cancel').click();
  await button('Screen sharing').click();
  // Closing the dialog keeps the chosen file but pauses it.
  await eventually(() => findPlayer()?.paused).toBe(true);
  await findPlayer()!.play();
  await confirm();
  await expect.element(button('Hide sharing panel')).toBeVisible();
  // The element has moved from the dialog to the panel, which pauses it in the browser, so it must
  // have been set playing again.
  expect([isPresenting(), findPlayer()?.paused]).toEqual([true, false]);

  await hangUp(root);
  await eventually(findPlayer).toBeNull();
  // No name ends in "held", so each URL was released, the last one by hanging up.
  expect(listTaken()).toEqual(['clip.mkv', 'broken.mp4', 'sound.webm', 'clip.mkv']);
  expect(root.mediaDevicesStore.state.audioProcessor.isExistTrack('share')).toBe(false);
});

async function setSpectator(server: OwnServer, makeSpectators: boolean) {
  const anna = await actAs(server, 'anna');
  await anna.ask('PATCH', 'v2/spectators/3001', { channels: ['1002'], makeSpectators });
}

function moveToAnotherRoom({ url }: OwnServer) {
  const headers = { 'x-webrtc-enter-room': '3002', 'x-webrtc-participant-name': 'Ben' };
  return fetch(`${url}/practice/info/1002`, { method: 'POST', body: JSON.stringify({ kind: 'roomname', headers }) });
}

test.for([
  ['to the spectators', (server: OwnServer) => setSpectator(server, true), 'stoppedPresentationFromServer'],
  ['to another room', moveToAnotherRoom, 'presentationHasBeenStoppedDueToRoomChange'],
] as const)('a move %s ends a presentation, with one message', async ([, move, message]) => {
  const { root, server, select, start, countLive, isPresenting } = await startStore();
  await select('screen:1');
  await start();
  await move(server);
  await when(() => !isPresenting());
  // Other notices of the move are left out by the pattern, while a second one about the share
  // would fail the test.
  await eventually(() => shownMessages(root).filter((id) => /share|presentation/i.test(id))).toEqual([message]);
  expect(countLive()).toBe(0);
});

test('a spectator keeps the button for as long as her main video is a share', async () => {
  const { root, server, countLive } = await startSharingPage();
  await choose();
  await page.getByText('Send as main video').click();
  await confirm();
  await setSpectator(server, true);
  // Waits until the new role has taken effect, or the live capture below would prove nothing.
  await when(() => !root.userConnectionStateStore.state.getCallSessionSnapshot().isAvailableSendingMedia);
  expect(countLive()).toBe(1);
  await button('Stop screen sharing').click();
  await eventually(countLive).toBe(0);
  // The pattern fits the button in both states, for starting and for stopping, so neither may
  // remain.
  await expect.element(page.getByRole('button', { name: /screen sharing/i })).not.toBeInTheDocument();
});

test('a moderator who turns the camera off ends a share in its place, but no presentation', async () => {
  const { root, server, select, actions, start, countLive, isPresenting } = await startStore();
  const anna = await actAs(server, 'anna');
  const turnCameraOff = () => anna.ask('POST', 'v1/disable_camera', { conference: '3001', participants: ['1002'] });
  await select('screen:1');
  await start();
  await turnCameraOff();
  // Once the camera counts as muted, the command has arrived, and a share that still runs has
  // truly outlasted it.
  await when(() => root.mediaDevicesStore.state.systemDevices.getUserMediaSettings().isMutedVideo);
  expect([isPresenting(), countLive()]).toEqual([true, 1]);

  // Whoever has no camera on may share this way.
  actions.toggleSendAsMainVideo.execute();
  await when(() => !isPresenting());
  expect(countLive()).toBe(1);
  // The same command as before, but the share now goes out in place of the camera and has to end.
  await turnCameraOff();
  await eventually(countLive).toBe(0);
  expect(shownMessages(root)).toContain('stoppedPresentationFromServer');
});

test('in full screen a share can be stopped but not begun, and a lost call ends it', async () => {
  const { root, server, countLive } = await startSharingPage();
  await share();
  await root.appSettingsCommands.setCompactMode();
  await expect.element(button('Stop screen sharing')).toBeInTheDocument();
  // Its bar hides while the pointer rests, on a busy computer before a real click gets there.
  (button('Stop screen sharing').element() as HTMLElement).click();
  await expect.element(button('Not available in fullscreen mode').first()).toBeDisabled();
  await root.appSettingsCommands.setOnlineMode();

  await share();
  await fetch(`${server.url}/practice/end/1002`, { method: 'POST', body: '{}' });
  await eventually(countLive).toBe(0);
  await when(() => !root.hasAnyCallActive());
  // The capture stops because the call is over, which must not be reported as a window that was
  // lost.
  expect(shownMessages(root)).not.toContain('shareScreenSourceNotAvailable');
});

test('the dialog outlasts the whiteboard beside it, which a moderator has switched off', async () => {
  const { root, server, isPresenting } = await startSharingPage();
  await expect.element(button('Whiteboard sharing')).toBeVisible();
  await choose();
  const { ask } = await actAs(server, 'anna');
  await ask('PATCH', 'v1/conference/3001', { allowWhiteboard: false });
  await when(() => root.userConferenceStore.conferenceFeatures.isDisabledWhiteboardByServer);
  // Waits for the view as well as the store, so that Share is pressed in the layout without the
  // whiteboard.
  await expect.element(button('Whiteboard sharing')).not.toBeInTheDocument();
  await confirm();
  expect(isPresenting()).toBe(true);
});

test("the system's sound waits for its toggle, and silences the conference while it is sent", async () => {
  const { root } = await startSharingViews({ shellApi: { isSupportedAudioCapture: true } });
  const { audioProcessor } = root.mediaDevicesStore.state;
  const getUserMedia = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
  const sounds: MediaStream[] = [];
  // Plays the part of the desktop's sound. It brings a video track on purpose, which the code must
  // remove from the stream, as the empty list of video tracks shows further down.
  const askForSound = vi.fn(async () => {
    sounds.push(await getUserMedia({ audio: true, video: true }));
    return sounds.at(-1)!;
  });
  // The call may still be opening its own devices.
  const opening = vi
    .spyOn(navigator.mediaDevices, 'getUserMedia')
    .mockImplementation((wanted) =>
      JSON.stringify(wanted).includes('"desktop"') ? askForSound() : getUserMedia(wanted),
    );
  onTestFinished(() => opening.mockRestore());
  const read = () => ({
    isSent: audioProcessor.getTrack('share')?.enabled ?? false,
    hearsConference: !root.appSettingsState.isDisabledAudio,
  });

  await share();
  // Sharing a screen does not even ask for sound until the toggle is pressed.
  expect([sounds, read()]).toEqual([[], { isSent: false, hearsConference: true }]);
  await button('Use system sound').click();
  await eventually(read).toEqual({ isSent: true, hearsConference: false });
  expect(sounds[0]?.getVideoTracks()).toEqual([]);
  await button('Do not use system sound').click();
  await eventually(read).toEqual({ isSent: false, hearsConference: true });
  await button('Stop screen sharing').click();
  await eventually(() => sounds[0]?.active).toBe(false);

  await choose();
  await page.getByText('Use system sound').click();
  // Chosen in the dialog, the toggle silences the conference before any sound is sent. The failure
  // that follows must undo this, while the share itself goes on.
  await eventually(read).toEqual({ isSent: false, hearsConference: false });
  askForSound.mockRejectedValueOnce(new Error('No loudspeaker'));
  await confirm();
  await eventually(() => shownMessages(root)).toEqual(['audioShareNotAvailable']);
  await eventually(read).toEqual({ isSent: false, hearsConference: true });
  await expect.element(button('Stop screen sharing')).toBeVisible();
});

test('a running share follows a new resolution, hint and destination, with one capture for each', async () => {
  const { root, actions, select, start, streams, requestShare, countLive, isPresenting } = await startStore();
  const { state: sharing } = root.mediaSharingManager;
  const read = () => ({
    captures: streams.length,
    live: countLive(),
    isNewestShared: sharing.getCaptureStream() === streams.at(-1),
    destination: sharing.getMedia().destination,
    isPresenting: isPresenting(),
  });
  // What holds after a change, with each check overriding only what differs. Captures grow from 1
  // to 5, one for each change, while live stays 1: the stream that was replaced has been stopped.
  const presented = { live: 1, isNewestShared: true, destination: 'presentation', isPresenting: true };
  await select('screen:1');
  actions.setContentHint.execute('text');
  await start();
  expect(streams[0]?.getVideoTracks()[0]?.contentHint).toBe('text');

  actions.selectResolution.execute('360p');
  await eventually(read).toEqual({ ...presented, captures: 2 });
  expect(requestShare.mock.calls.map(([{ maxHeight }]) => maxHeight)).toEqual([1080, 360]);
  actions.toggleSendAsMainVideo.execute();
  await eventually(read).toEqual({ ...presented, captures: 3, destination: 'user-video', isPresenting: false });
  actions.toggleSendAsMainVideo.execute();
  await eventually(read).toEqual({ ...presented, captures: 4 });
  actions.setContentHint.execute('motion');
  await eventually(read).toEqual({ ...presented, captures: 5 });
  expect(streams[4]?.getVideoTracks()[0]?.contentHint).toBe('motion');
  expect(shownMessages(root)).toEqual([]);
});

test('a slide show takes the place of its window for as long as it runs', async () => {
  const { root, sources, select, start, streams, requestShare, countLive } = await startStore({ isWindows: true });
  const { state, commands } = root.mediaSharingManager;
  const listCaptured = () => requestShare.mock.calls.map(([{ sourceId }]) => sourceId);
  await select('window:1');
  await start();

  // The shared window shows Deck.pptx. The show of Other.pptx comes first in the list, so taking
  // just any slide show would pick the wrong window.
  sources.push(
    source('window:2', 'PowerPoint Slide Show - [Other.pptx]'),
    source('window:3', 'PowerPoint Slide Show - [Deck.pptx]'),
  );
  commands.forceUpdateSources();
  await eventually(() => streams.length === 2 && state.getCaptureStream() === streams[1]).toBe(true);
  streams[1]?.getVideoTracks()[0]?.dispatchEvent(new Event('ended'));
  await eventually(() => streams.length === 3 && state.getCaptureStream() === streams[2]).toBe(true);
  // The window, then its own slide show, then the window again once the show's capture has ended.
  expect(listCaptured()).toEqual(['window:1', 'window:3', 'window:1']);
  expect([countLive(), shownMessages(root)]).toEqual([1, []]);
});

test('on macOS the window may not go to full screen while another is captured', async () => {
  const calls: string[] = [];
  const { root, shell, state, select, start } = await startStore(
    {
      enableFullscreenModeMacOS: async () => void calls.push('allow'),
      disableFullscreenModeMacOS: async () => void calls.push('forbid'),
    },
    true,
  );
  const countRequests = () => shell.sent('getSourcesDesktopCapturerWithoutSelf').length;
  await select('window:1');
  const before = countRequests();
  shell.raise('onChangeFullscreenMode', true);
  // Checked without waiting: the flag and one new request for sources must follow at once from the
  // shell's event.
  expect([state.hasFullScreenModeOnMac(), countRequests()]).toEqual([true, before + 1]);
  shell.raise('onChangeFullscreenMode', false);
  // Choosing a window forbids nothing yet; a started capture does. Later checks read just the last
  // call, so earlier ones do not matter.
  expect(calls).not.toContain('forbid');
  await start();
  expect(calls.at(-1)).toBe('forbid');
  await root.mediaSharingManager.commands.resetShare();
  expect(calls.at(-1)).toBe('allow');
});

test('twenty shares leave nothing behind', async () => {
  const { root, shell, state, select, start, streams, countLive, isPresenting } = await startStore();
  const { commands, state: sharing } = root.mediaSharingManager;
  for (let count = 0; count < 20; count += 1) {
    await select('screen:1');
    await start();
    expect([state.hasSharing(), isPresenting()]).toEqual([true, true]);
    await commands.resetShare();
  }
  // The presentation may end on the connection a little after resetShare() has resolved.
  await when(() => !isPresenting());
  expect([streams.length, countLive(), shownMessages(root)]).toEqual([20, 0, []]);
  expect(sharing.getScreenSources().syncStatus).toBe('not-synced');
  // The shell is told of the chosen source and, when the share is reset, sent undefined in its
  // place.
  expect(shell.sent('sendSourceChanged').slice(-2)).toEqual([['screen:1'], [undefined]]);
});
