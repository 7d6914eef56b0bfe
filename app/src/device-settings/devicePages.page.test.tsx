/*
 * Tests the sound and camera settings in a real browser page: each test starts the application,
 * goes to a page, and works it through roles, labels and keys as a user would. Results are checked
 * both on screen and in the stores. Browser functions are spied on, and replaced where a test
 * needs a failure or an odd device, with the originals put back when the test finishes. The spies
 * have to be set before the page opens, or they would miss its first calls.
 */
import { createCanvas, noop } from '@pelora/utils';
import { when } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import type { MediaDevices } from '../media-devices';
import { findAccessibilityFaults, shownMessages, startQuietPage } from '../testing';
import { SettingsDevicesAudioAsideContent } from './late';

const panel = page.getByRole('complementary');
/**
 * The exact match keeps a short name such as 'Done' from also finding buttons that merely contain
 * it.
 */
const button = (name: string) => panel.getByRole('button', { name, exact: true });
/**
 * Opening devices and processing pictures can take far longer than the usual wait of an assertion.
 */
const PATIENCE = { timeout: 30_000 };

/** Counts the live tracks among those that the page opens or copies from now on. */
function watchTracks(kind: 'audio' | 'video') {
  // Both spies let the real calls through. Clones are watched too, because a cloned track lives on
  // when its original is stopped, and no getUserMedia result lists it.
  const clone = vi.spyOn(MediaStreamTrack.prototype, 'clone');
  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  onTestFinished(() => {
    clone.mockRestore();
    open.mockRestore();
  });
  return async () => {
    // Waits for streams that are still being opened. A refused request counts as no tracks and
    // doesn't fail the count.
    const streams = await Promise.allSettled(open.mock.results.map(({ value }) => value as Promise<MediaStream>));
    return [
      ...clone.mock.results.map(({ value }) => value as MediaStreamTrack),
      ...streams.flatMap((stream) => (stream.status === 'fulfilled' ? stream.value.getTracks() : [])),
    ].filter((track) => track.kind === kind && track.readyState === 'live').length;
  };
}

async function step(slider: string, key: string) {
  // The focus is set directly, so that the key press alone changes the value.
  page.getByRole('slider', { name: slider }).element().focus();
  await userEvent.keyboard(`{${key}}`);
}

test('whoever looks for another microphone stays where they choose it when the present one fails again', async () => {
  const { root } = await startQuietPage();
  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  onTestFinished(() => open.mockRestore());
  // Every request for a device fails from here on, so the page can't recover by trying another
  // microphone.
  open.mockRejectedValue(new DOMException('Starting audio input failed', 'AbortError'));
  root.navigation.toSettingsAudioAside();
  await expect.poll(() => shownMessages(root), PATIENCE).toEqual(['requestedDeviceNotFound']);
  // The message alone isn't enough: the failure must not lead the user away from the page where
  // another microphone can be chosen.
  expect(root.navigationStore.activeRoute?.id).toBe('settings-devices-audio');
});

test('the user sets up microphone and speaker, tries both, and leaves nothing running', async () => {
  const { root } = await startQuietPage();
  const { systemDevices } = root.mediaDevicesStore.state;
  // Must come before the navigation, which may already open the microphone.
  const countLive = watchTracks('audio');
  root.navigation.toSettingsAudioAside();

  await panel.getByRole('combobox', { name: 'Mic' }).selectOptions('Fake Audio Input 1');
  expect(systemDevices.getSelections().audioInput.preferredLabel).toBe('Fake Audio Input 1');
  await panel.getByText('Echo cancellation').click();
  expect(systemDevices.getAudioInputSettings().isActiveEchoCancellation).toBe(false);
  // Home takes the slider to its lowest value, which is expected to mute the microphone. One step
  // to the right then gives 10 and takes the warning away.
  await step('Microphone volume', 'Home');
  expect(systemDevices.getUserMediaSettings().isMutedAudio).toBe(true);
  await expect.element(panel.getByText('Your microphone is muted')).toBeVisible();
  await step('Microphone volume', 'ArrowRight');
  expect(systemDevices.getUserMediaSettings().audioVolume).toBe(10);
  await expect.element(panel.getByText('Your microphone is muted')).not.toBeInTheDocument();
  await step('Microphone volume', 'End');
  await step('Sound volume', 'ArrowLeft');
  // The change arrives later than the key press, so it is awaited. One step down to 99 also tells
  // this volume apart from an untouched one in the playback check below.
  await when(() => root.appSettingsState.volumeAudio === 99);

  // Hides the imported test function within this body. The buttons are found by position, as the
  // first one changes its task: it starts the recording, ends it and then plays it. The last one
  // discards it.
  const test = panel.getByRole('region').getByRole('button');
  await test.first().click();
  // How loud it is can't be told: the invented microphone's short beeps may always fall between two readings.
  await when(() => systemDevices.getAudioInputTest().elapsedMs > 500);
  await test.first().click();
  await when(() => systemDevices.getAudioInputTest().status === 'ready');
  expect(await findAccessibilityFaults(panel.element())).toEqual([]);
  panel.getByRole('region').getByRole('slider').element().focus();
  await userEvent.keyboard('{ArrowRight}');
  // The position starts at 0 after the recording, so one key press shows the size of a step, 100
  // ms.
  expect(systemDevices.getAudioInputTest().elapsedMs).toBe(100);
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play');
  onTestFinished(() => play.mockRestore());
  await test.first().click();
  // The contexts are the media elements on which play was called. The last one must carry the
  // application's volume, 99 of 100, as 0.99.
  await expect.poll(() => play.mock.contexts.at(-1), PATIENCE).toHaveProperty('volume', 0.99);
  await test.last().click();
  expect(systemDevices.getAudioInputTest()).toMatchObject({ status: 'idle', hasRecording: false });

  // A second step, to 98, shows that the speaker test uses the present volume and not the one from
  // the recording's playback.
  await step('Sound volume', 'ArrowLeft');
  await button('Test Audio Output Devices').click();
  await expect.poll(() => play.mock.contexts.at(-1), PATIENCE).toHaveProperty('volume', 0.98);
  await button('Done').click();
  await when(() => systemDevices.getAudioOutputTest().status === 'idle');
  // Leaving the page has to stop the originals and the clones; stopping may take a moment, hence
  // the poll.
  await expect.poll(countLive, PATIENCE).toBe(0);
});

test.each([
  ['sound', 'audioinput', 'toSettingsAudioAside'],
  ['camera', 'videoinput', 'toSettingsVideoAside'],
] as const)('the %s page lists what was switched on without a word from the browser', async (_page, kind, open) => {
  const { root } = await startQuietPage();
  const { mediaDevices } = navigator;
  const label = 'Switched on';
  const device = { kind, deviceId: 'new', groupId: '', label } as MediaDeviceInfo;
  // The real devices stay in the list, so the page works as usual and only the additional entry is
  // new.
  const listed = [...(await mediaDevices.enumerateDevices()), device];
  // No devicechange event is sent. The page can learn of the device only by asking for the list
  // itself when it opens.
  const list = vi.spyOn(mediaDevices, 'enumerateDevices').mockResolvedValue(listed);
  onTestFinished(() => list.mockRestore());
  root.navigation[open]();
  await expect.element(panel.getByRole('option', { name: label }), PATIENCE).toBeInTheDocument();
  // One look at the list has to be enough; repeated queries would fail here.
  expect(list).toHaveBeenCalledOnce();
});

test('the sound page says what is missing, and what the buttons of a headset do', async () => {
  const { root, show } = await startQuietPage();
  const { state } = root.mediaDevicesStore;
  // Spread over the real hardware state further down, so only these four flags differ from what
  // the application reports.
  const headset = { isSupportedHardware: true, isSyncedHardware: true, isMic: true, isEndActiveCall: true };
  const systemDevices: MediaDevices['state']['systemDevices'] = {
    ...state.systemDevices,
    // Empty lists bring out the texts for missing devices. The speaker's box still offers the
    // system's choice, and the microphone's box is gone, as the lookup of a single combobox below
    // requires.
    getDevices: () => ({ audioInput: [], audioOutput: [], video: [] }),
    getHardwareSync: () => ({ ...state.systemDevices.getHardwareSync(), ...headset }),
  };
  // Copies of the store and its state are changed, so the application's own store stays as it was.
  const store = { ...root.mediaDevicesStore, state: { ...state, systemDevices } };
  show(<SettingsDevicesAudioAsideContent {...root} store={store} testSoundUrl="" onClose={noop} />);

  await expect.element(page.getByText('There are no microphones available')).toBeVisible();
  await expect.element(page.getByRole('combobox')).toHaveDisplayValue('As in the system');
  // Comparing the whole list also proves that the microphone's own checkboxes, such as echo
  // cancellation, are not shown without a microphone.
  expect(page.getByRole('checkbox').elements()).toEqual([
    page.getByLabelText("Use the device's buttons for calls").element(),
  ]);
  await page.getByRole('button', { name: 'The buttons are ready' }).hover();
  await expect.element(page.getByRole('list')).toHaveTextContent(/^Supported actions:.*Mic control.*End active call$/);
  expect(page.getByRole('listitem').elements()).toHaveLength(3);
});

test('the camera page shows a muted camera, takes a background picture, and closes the camera behind it', async () => {
  const { root } = await startQuietPage();
  const { state, executableActions } = root.mediaDevicesStore;
  // The camera is muted before the page opens, so the picture in the panel has to come despite
  // that.
  executableActions.muteVideoFromUser.execute();
  const countLive = watchTracks('video');
  root.navigation.toSettingsVideoAside();
  // Gives undefined until there is a video element, which lets the poll go on instead of failing.
  const getWidth = () => panel.query()?.querySelector('video')?.videoWidth;
  await expect.poll(getWidth, PATIENCE).toBe(1280);
  await panel.getByRole('radio', { name: '360p' }).click();
  // At 360p the picture is 640 wide, so the new width shows that the choice reached the running
  // video and not just the radio button.
  await expect.poll(getWidth, PATIENCE).toBe(640);
  await root.setLocale('vi-VN');
  await expect.element(panel.getByRole('radio', { name: 'Tự động' })).toBeVisible();
  // Back to English, because the lookups that follow use English texts.
  await root.setLocale('en');

  await panel.getByText('Replace background').click();
  const upload = (content: BlobPart) =>
    userEvent.upload(
      panel.element().querySelector('[type=file]')!,
      new File([content], 'wall.png', { type: 'image/png' }),
    );
  // The name and type say PNG but the content can't be decoded, so the error must come from
  // reading the picture. The base image has to stay in use.
  await upload('no picture');
  await expect.element(panel.getByText('Unable to process background image')).toBeVisible();
  expect(state.videoBackground.getState().image.isBaseImage).toBe(true);
  expect(await findAccessibilityFaults(panel.element())).toEqual([]);

  // The disk is full.
  const write = vi.spyOn(FileSystemFileHandle.prototype, 'createWritable');
  // Set only now, so that the first upload fails for its content alone and this one for the
  // storage alone.
  write.mockRejectedValue(new DOMException('', 'QuotaExceededError'));
  onTestFinished(() => write.mockRestore());
  const canvas = createCanvas(400, 100);
  await upload((await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve)))!);
  await expect.element(panel.getByText(/could not be saved/), PATIENCE).toBeVisible();
  // The picture is used although it couldn't be saved, and the 400 by 100 canvas has become 1920
  // by 1080.
  expect(state.videoBackground.getState().image).toMatchObject({ id: 'wall.png', width: 1920, height: 1080 });

  await button('Done').click();
  await expect.poll(countLive, PATIENCE).toBe(0);
});

test('the extended settings of a camera open by key, and give the focus back', async () => {
  const { root } = await startQuietPage();
  const dialog = page.getByRole('dialog', { name: 'Extended settings' });
  root.navigation.toSettingsVideoAside();
  await expect.element(button('Extended settings'), PATIENCE).toBeVisible();
  button('Extended settings').element().focus();
  await userEvent.keyboard('{Enter}');
  // Enabled sliders mean that the dialog has its track; the accessibility check then sees the
  // finished controls.
  await expect.element(dialog.getByRole('slider').first(), PATIENCE).toBeEnabled();
  expect(await findAccessibilityFaults(dialog.element())).toEqual([]);
  await userEvent.keyboard('{Escape}');
  // Without this, someone using the keyboard would have to find their place in the page again
  // after closing the dialog.
  await expect.element(button('Extended settings')).toHaveFocus();
});

test('a camera without any control has no extended settings', async () => {
  const { root } = await startQuietPage();
  // Every track reports no capabilities, as a camera with nothing to adjust would. The real camera
  // is still opened.
  const capabilities = vi.spyOn(MediaStreamTrack.prototype, 'getCapabilities').mockReturnValue({});
  onTestFinished(() => capabilities.mockRestore());
  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  onTestFinished(() => open.mockRestore());
  root.navigation.toSettingsVideoAside();

  // Tells the trial from the ordinary preview by its wish for pan. The type check comes first,
  // since video may also be a plain boolean, on which the in operator would throw.
  const findTrial = () => open.mock.calls.findIndex(([wish]) => typeof wish?.video === 'object' && 'pan' in wish.video);
  await expect.poll(findTrial, PATIENCE).not.toBe(-1);
  const stream = (await open.mock.results[findTrial()]!.value) as MediaStream;
  // A stream is inactive once all its tracks have ended, so this shows that the trial was stopped
  // again.
  await expect.poll(() => stream.active, PATIENCE).toBe(false);
  await panel.getByText('Mirror reflection').click();
  expect(root.mediaDevicesStore.state.systemDevices.getVideoDeviceSettings().isActiveMirrorViewMode).toBe(false);
  // query looks once and doesn't wait, so it proves something only after the trial is over, which
  // the steps above ensure.
  expect(button('Extended settings').query()).toBeNull();
});
