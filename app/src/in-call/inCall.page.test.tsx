/*
 * Runs the client in a real browser page against a practice server and checks what a person in a
 * call sees and can press. Most tests begin with `startInCall`, which signs somebody in and
 * returns once the call to room 3001 is active; then they act through buttons, keys, stores or
 * server commands. Media and layout settle late, so most checks poll or wait. Some tests first
 * assert the opposite state, so that the later check proves a change.
 */
import { startOwnServer } from '@pelora/practice-server/page';
import { createCamera, stopCameras } from '@pelora/practice-server/visitor';
import { when } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { routes } from '../navigation';
import { executeAction } from '../shared';
import { actAs, findAccessibilityFaults, placeCall, startQuietPage, waitUntilRegistered } from '../testing';

const button = (name: string | RegExp) => page.getByRole('button', { name });
/**
 * Looks the element up anew on each call, so polling notices when it is removed or replaced. It is
 * null while there is no such picture.
 */
const findVideo = () => document.querySelector<HTMLVideoElement>('[data-testid="remoteMediaStream"]');

/**
 * Registration has to be complete before the call is placed, and the last wait ends only when the
 * call is active. The returned `state` is that of the user connection.
 */
async function startInCall(signedInAs: 'anna' | 'ben' | 'clara') {
  const started = await startQuietPage({ signedInAs });
  const { root } = started;
  const connection = root.userConnectionStateStore;
  await waitUntilRegistered(root);
  await executeAction(root.callMediaCoordinatorStore.executableActions.callToServer, {
    connection,
    conference: '3001',
  });
  await when(connection.state.hasCallActive);
  return { ...started, state: connection.state };
}

/** The next microphone that is opened hums without a pause. The browser's own only beeps, between two readings at times. */
function speakOnce() {
  const microphone = new MediaStream(createCamera('red', 440).getAudioTracks());
  // Only the next request gets the humming stream; later ones fall through to the browser's own
  // `getUserMedia`. So this has to be called right before the step that opens the microphone.
  const getUserMedia = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValueOnce(microphone);
  onTestFinished(() => {
    getUserMedia.mockRestore();
    stopCameras();
  });
}

test('the call is named and timed, and its picture keeps playing while it is hidden, turned down or moved to another loudspeaker', async () => {
  const { root, server } = await startInCall('ben');
  await expect.element(button(`Currently connected to 3001@${server.host}`)).toBeVisible();
  // The contact is stored with a '#' part after the room number and is still found for the call to
  // 3001.
  root.contactsStore.addContact({ name: 'The board', number: '3001#4711' });
  await expect.element(button(`Currently connected to The board (3001@${server.host})`)).toBeVisible();
  // 0:00:00 doesn't match, so this passes only after the timer has moved on.
  await expect.element(page.getByRole('timer')).toHaveTextContent(/^Time - 0:00:(0[1-9]|[1-5]\d)$/);
  await expect.poll(() => findVideo()?.videoWidth).toBeGreaterThan(0);
  // Kept for the whole test on purpose. The checks below are about this very element, which must
  // survive hiding and a change of loudspeaker rather than be replaced.
  const video = findVideo()!;

  // With Alt held, the arrow turns the volume down one step, from 1 to 0.9, and the 1 hides the
  // picture.
  await userEvent.keyboard('{Alt>}{ArrowDown}1{/Alt}');
  await expect.element(video).not.toBeVisible();
  // Hidden, yet still in the document and playing; otherwise the sound of the call would stop with
  // the picture.
  expect([video.isConnected, video.paused, video.volume]).toEqual([true, false, 0.9]);
  await userEvent.keyboard('{Alt>}1{/Alt}');
  await expect.element(video).toBeVisible();

  // Turning the sound off sets `muted` and shows 0 on the slider, and afterwards the earlier
  // volume of 0.9 is back.
  await button('Turn off sound').click();
  await expect.poll(() => video.muted).toBe(true);
  await expect.element(page.getByRole('slider', { name: 'volume' })).toHaveAttribute('aria-valuenow', '0');
  await button('Turn on sound').click();
  await expect.poll(() => [video.muted, video.volume]).toEqual([false, 0.9]);

  const devices = await navigator.mediaDevices.enumerateDevices();
  const { deviceId } = devices.findLast(({ kind }) => kind === 'audiooutput')!;
  // Makes sure that the chosen loudspeaker isn't the current one, or the check after the switch
  // would prove nothing.
  expect(video.sinkId).not.toBe(deviceId);
  root.mediaDevicesStore.executableActions.selectAudioOutputDevice.execute(deviceId);
  await expect.poll(() => video.sinkId).toBe(deviceId);
});

test('in a low window the board leaves room for both pictures and their buttons', async () => {
  await startInCall('ben');
  await page.viewport(800, 480);
  await expect.poll(() => findVideo()?.videoWidth).toBeGreaterThan(0);
  await userEvent.keyboard('{Alt>}0{/Alt}');
  await button('Whiteboard sharing').click();
  await expect.element(page.getByTestId('whiteboard-panel')).toBeVisible();

  // Counts the buttons that a pointer could really hit: the topmost element at the button's centre
  // has to be the button or something inside it. One that is covered or lies outside the window
  // doesn't count. Two are expected, one for each picture.
  const countReachable = () => {
    window.dispatchEvent(new PointerEvent('pointermove'));
    const buttons = button('Enter Picture-in-Picture').elements();
    return buttons.filter((each) => {
      const { x, y, width, height } = each.getBoundingClientRect();
      return each.contains(document.elementFromPoint(x + width / 2, y + height / 2));
    }).length;
  };
  await expect.poll(countReachable).toBe(2);

  // Wide but low: here the second picture has to start below the top edge of the content area.
  await page.viewport(1900, 520);
  const findTop = (part: string) => document.querySelector(part)!.getBoundingClientRect().top;
  expect(findTop('.video-positioning--position-secondary')).toBeGreaterThan(findTop('.layout__workspace__content'));
  await expect.poll(countReachable).toBe(2);
});

test('microphone, camera and self view follow their buttons, and who speaks while muted is reminded', async () => {
  const { root } = await startInCall('ben');
  // Videos with a test id, such as the remote picture, are left out. The option makes an element
  // with `visibility: hidden` count as unseen as well.
  const countVideosInSight = () =>
    [...document.querySelectorAll('video:not([data-testid])')].filter((video) =>
      video.checkVisibility({ visibilityProperty: true }),
    ).length;

  const { systemDevices } = root.mediaDevicesStore.state;
  // The call doesn't wait for it, and so it might get the humming one.
  await when(() => systemDevices.getAudioInputPreview().isAvailable);
  speakOnce();
  // The first click only closes the dialog above the button.
  await userEvent.keyboard('{Control>}k{/Control}');
  await expect.element(page.getByRole('dialog')).toBeVisible();
  // `force` skips the check that the button can be reached, because at the first click the dialog
  // still lies above it. The second click is the one that mutes.
  await button('Mute my audio').dblClick({ force: true, delay: 50 });
  const reminder = page.getByText('Your microphone is muted');
  // The humming microphone counts as speech, so the reminder appears without any further step.
  await expect.element(reminder).toBeVisible();
  const cross = reminder.getByRole('button').element();
  // The closing cross has to take the text colour of the reminder it sits in.
  expect(getComputedStyle(cross).color).toBe(getComputedStyle(reminder.element()).color);
  await button(/to unmute audio/).click();
  await expect.element(reminder).not.toBeInTheDocument();

  // The self view isn't shown at first. The key brings it, and the button takes it away again.
  expect(countVideosInSight()).toBe(0);
  await userEvent.keyboard('{Alt>}0{/Alt}');
  await expect.poll(countVideosInSight).toBe(1);
  await button('Hide local previews').click();
  await expect.poll(countVideosInSight).toBe(0);

  await button('Turn off camera').click();
  await expect.element(button('No local previews available')).toBeDisabled();
  // With the camera off its real track is given up. Opening the camera's menu acquires a preview,
  // so a real track and one visible video are back although the camera stays off for the call.
  await expect.poll(() => systemDevices.getVideoPreview().isRealTrackAvailable).toBe(false);
  await button('Video settings').click();
  await expect.poll(() => systemDevices.getVideoPreview().isRealTrackAvailable).toBe(true);
  await expect.poll(countVideosInSight).toBe(1);

  // Ending the call has to close the menu too. A flag left open would keep the camera's preview
  // held.
  await executeAction(root.userConnectionStateStore.executableActions.hangUp, undefined);
  await expect.poll(() => root.appState.isOpenFastSettingsCam).toBe(false);
  await expect.element(button('End the call')).not.toBeInTheDocument();
});

test('the server mutes the user, and makes her a spectator who chooses her quality', async () => {
  const { root, server } = await startInCall('anna');
  // The mute comes from the server and not from a click, and the button must offer unmuting all
  // the same.
  await server.command('info/1001', { kind: 'mic', headers: { 'x-webrtc-mic': 'ADMINSTOPMIC', 'x-webrtc-sync': '1' } });
  await expect.element(button(/to unmute audio/)).toBeVisible();

  // The list names users by number; 1001 is the user signed in here, the same as in the command
  // above.
  const spectators = { conference: '3001', spectatorsList: ['1001'], makeSpectators: true };
  await root.userServerApi.participantsAPI.requestUpdateSpectatorList(spectators);
  await expect.element(page.getByText('You are connected as a spectator')).toBeVisible();
  // One pattern covers both controls: a spectator has neither a camera button nor one to unmute.
  await expect.element(button(/camera|unmute audio/)).not.toBeInTheDocument();
  await button('Quality settings').click();
  await expect.element(page.getByText('Auto (high)')).toBeVisible();
  await page.getByRole('listitem').filter({ hasText: 'Medium' }).click();
  await expect.element(button('Quality settings')).toHaveTextContent('med');
});

test('an audio call plays its sound once and without a picture, and the camera button says why it is off', async () => {
  const { server } = await startInCall('ben');
  // Waits for the picture first, so that its absence after the command is a change and not just a
  // slow start.
  await expect.poll(findVideo).not.toBeNull();
  await server.command('info/1002', { kind: 'uselic', headers: { 'x-webrtc-use-license': 'AUDIO' } });
  await expect.poll(findVideo).toBeNull();
  // Exactly one audio element, and it isn't paused. A second entry would mean that the sound is
  // played twice.
  await expect.poll(() => [...document.querySelectorAll('audio')].map(({ paused }) => paused)).toEqual([false]);
  await button('Turn on camera').hover();
  await expect.element(page.getByText('Audio license is being used')).toBeVisible();
});

test('the picture moves into a window of its own and back', async () => {
  await startInCall('ben');
  await expect.poll(() => findVideo()?.videoWidth).toBeGreaterThan(0);
  // The pointer is moved onto the picture before its button is looked for.
  await userEvent.hover(findVideo()!);
  await button('Enter Picture-in-Picture').click();
  await expect.element(page.getByText('Picture-in-picture playback')).toBeVisible();
  // The floating element is the remote video itself and not a copy of it.
  expect(document.pictureInPictureElement).toBe(findVideo());
  await button('Exit Picture-in-Picture').click();
  await expect.element(findVideo()).toBeVisible();
});

test('the self view leaves its tile while it floats, and is there again in the next call', async () => {
  const { root } = await startInCall('ben');
  const isHidden = () => root.mediaDevicesStore.state.systemDevices.hasSelfViewHidden();
  await userEvent.keyboard('{Alt>}0{/Alt}');
  await expect.poll(() => findVideo()?.videoWidth).toBeGreaterThan(0);
  await userEvent.hover(findVideo()!);
  const floatButtons = button('Enter Picture-in-Picture');
  // Both pictures offer the button. The first belongs to the self view, which the check below
  // confirms: what floats isn't the remote video.
  await expect.poll(() => floatButtons.elements()).toHaveLength(2);
  await floatButtons.first().click();
  await expect.poll(isHidden).toBe(true);
  expect(document.pictureInPictureElement).not.toBe(findVideo());
  await executeAction(root.userConnectionStateStore.executableActions.hangUp, undefined);
  // The hidden state mustn't outlive the call, or the tile would be missing in the next one. The
  // floating window has to close as well.
  await expect.poll(isHidden).toBe(false);
  await expect.poll(() => document.pictureInPictureElement).toBeNull();
});

test('a moderator sees the time left near the stop time, and all her buttons in a small window', async () => {
  const { root } = await startInCall('anna');
  // 595 seconds lie just inside the ten minutes of the countdown, so it shows at once. 9 min 55 s
  // are displayed as 9 whole minutes.
  const data = { shutdown: true, stopTime: Math.floor(Date.now() / 1000) + 595 };
  await root.userServerApi.requestEditConference({ conference: '3001', data }).promise;
  root.signalizatorChangeConferenceSettings.offerRequest();
  await expect.element(page.getByRole('timer')).toHaveTextContent(/ \/ 9m left$/);

  await page.viewport(800, 480);
  await expect.element(button('Whiteboard sharing')).toBeVisible();
  const bar = button('End the call').element().closest('.footer-workspace-grid')!;
  const places = [...bar.querySelectorAll('button')].map((each) => each.getBoundingClientRect());
  const starts = places.map(({ left }) => Math.round(left));
  const ends = places.map(({ right }) => Math.round(right));
  // Compares each button with the one before it: `slice(1)` shifts the list, so `left` at index 0
  // is the second button's and `ends[0]` the first one's. A button that starts before its
  // neighbour ends would be listed. Rounding forgives fractions of a pixel.
  expect(starts.slice(1).filter((left, at) => left < ends[at]!)).toEqual([]);
  expect(ends.at(-1)).toBeLessThan(800);

  await page.viewport(390, 844);
  // Takes the largest right edge rather than that of the last button, and measures anew on each
  // poll, since the bar needs time to adapt to the narrow window.
  const findLastEnd = () =>
    Math.max(...[...bar.querySelectorAll('button')].map((each) => each.getBoundingClientRect().right));
  await expect.poll(findLastEnd).toBeLessThan(390);
});

test('header, bar and the panels that only a call has can be used by everybody', async () => {
  const { root } = await startInCall('anna');
  const column = page.getByRole('complementary');
  // Each panel is opened in turn, and its heading must be visible before the check, or an empty
  // column could pass.
  for (const { id } of [routes.USER_STATISTICS_ROUTE, routes.USER_DTMF_DIALPAD_ROUTE, routes.DIALPAD_ROUTE]) {
    root.navigationStore.activateRoute(id);
    await expect.element(column.getByRole('heading').first()).toBeVisible();
    expect(await findAccessibilityFaults(column.element())).toEqual([]);
  }
  root.navigation.toHome();
  // Without an argument the check isn't limited to the column. It runs after the return to the
  // home route, when the panels are closed.
  expect(await findAccessibilityFaults()).toEqual([]);
}, 120_000);

test('an interpreter has a band of her own, and hangs up from it', async () => {
  const { root } = await startInCall('clara');
  // The spy watches the request for hanging up, so the test can tell that one click sends it
  // exactly once.
  const requests = vi.spyOn(root.signalizatorHangUp, 'waitRequest');
  await expect.element(page.getByRole('timer')).toBeVisible();
  // The ordinary call bar isn't there for an interpreter at work, and its full screen button
  // stands for it here.
  await expect.element(button('Full Screen')).not.toBeInTheDocument();
  await root.application.commands.notifications.removeAll();
  await button('End the call').click();
  expect(requests).toHaveBeenCalledOnce();
});

test('an interpreter in a meeting without channels has the buttons of everybody', async () => {
  const { root, server } = await startQuietPage({ signedInAs: 'clara' });
  const anna = await actAs(server, 'anna');
  // Both channel lists are emptied before the interpreter calls, so `hasInterpretedCall` is false
  // and she gets the ordinary header and bar.
  await anna.ask('PATCH', 'v2/conference/3001/audioChannels', { public: [], private: [] });
  await waitUntilRegistered(root);
  await placeCall(root, '3001');
  await expect.element(button('Mute my audio')).toBeVisible();
  await expect.element(button('End the call')).toBeVisible();
  // Only the bar's button may exist. The interpreter's band would bring a second one with the same
  // name.
  expect(button('End the call').elements()).toHaveLength(1);
});

test('a call that is being placed again says so, and can be ended', async () => {
  const { server, state } = await startInCall('ben');
  // The cut lasts 600 seconds, longer than the 120 that the test may take, so the redial can't
  // succeed in between and has to be ended by hand.
  await server.command('cut/1002', { media: true, seconds: 600 });
  await when(state.hasRedial);
  await expect.element(page.getByTestId('outgoing-call-loader')).toBeVisible();
  // The title changes from connected to connecting but still names room 3001, although the broken
  // call can no longer be asked for its number.
  await expect.element(button(`Connection to 3001@${server.host}`)).toBeVisible();

  // During a redial `hangUp` runs the connection's own action and not the request through the call
  // switch.
  await button('End the call').click();
  await expect.element(page.getByTestId('outgoing-call-loader')).not.toBeInTheDocument();
  await expect.element(button('Mute my audio')).toBeVisible();
  expect(state.hasRedial()).toBe(false);
  await server.command('cut/1002', { seconds: 0 });
}, 120_000);

test('a call to another server ends a redial, which would come back beside it', async () => {
  const { root, server, state } = await startInCall('ben');
  const other = await startOwnServer();
  await server.command('cut/1002', { media: true, seconds: 600 });
  await when(state.hasRedial);
  // The address names another host, so the call goes through the session connection while the user
  // connection is still redialing.
  await root.callToServerByNumberWithConditionalConfirm(`10001@${other.host}`);
  await when(root.sessionConnectionStateStore.state.hasCallActive);
  // Checked only once the new call is active. A redial that went on could bring the first call
  // back next to it.
  expect(state.hasRedial()).toBe(false);
}, 120_000);

test('a workspace without a display name asks for one, and takes no Escape for an answer', async () => {
  const { root } = await startQuietPage({ stored: { appSettingsStore: { mode: 'WORKSPACE' } } });
  // The name is typed but not yet confirmed when Escape comes. The dialog has to stay open, since
  // the click on its button would otherwise find nothing, and the name must be kept.
  await page.getByRole('dialog').getByRole('textbox').fill('Dora');
  await userEvent.keyboard('{Escape}');
  await button('Next').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(root.connectionSettingsStore.displayName).toBe('Dora');
});
