/*
 * Checks what survives from one start of the media store to the next, and what happens when the
 * stored data is broken. A new start is played by creating a second store on the same inputs,
 * while pictures go through the browser's own file storage. That storage outlives a single test,
 * so both files are removed before each one. Since saving and loading run in the background, the
 * tests poll for a settled state before they compare.
 */
import { beforeEach, expect, test } from 'vitest';

import { deferred } from '@pelora/utils';

import { executeAction } from '../../shared';
import { backgroundVideoCatalog } from '../background/backgroundVideoCatalog';
import type { MediaDevicesState } from '../contracts';
import type { MediaDevicesInputs } from '../core/createMediaDevicesFromCore';
import { backgroundImageStorage as files } from '../images/BackgroundImageStorage';
import { inventDevices } from '../testing/inventDevices';
import { paint } from '../testing/senses';
import { createPreferencesStorage, startMediaDevices } from '../testing/startMediaDevices';

const NAMES = ['avatar.json', 'background.json'];

// A removal may fail, for instance where there is no file, and that must not fail the test, so the
// outcomes are ignored.
beforeEach(() => Promise.allSettled(NAMES.map((name) => files.removeImage(name))).then(() => {}));

/**
 * Avatar and background share one storage and differ by file name. Inputs given by a test come
 * last and so replace these.
 */
const start = (inputs?: Partial<MediaDevicesInputs>) =>
  startMediaDevices({ avatarStorage: files, videoBackgroundStorage: files, ...inputs });

/**
 * A painted blue area serves as the picture, so it can be recognised later by the colour that is
 * sent.
 */
const picture = (name: string, width = 1280, height = 720) => {
  const dataURL = paint(width, height, '#0000ff').toDataURL();
  return { id: name, name, type: 'image/png', width, height, dataURL };
};

/**
 * A snapshot of everything the first test compares. The share resolution is read in two places,
 * which have to agree after a restart too.
 */
const readAll = ({ avatar, mediaSharing, systemDevices, videoBackground }: MediaDevicesState) => ({
  avatar: avatar.getImage(),
  background: videoBackground.getState(),
  selections: systemDevices.getSelections(),
  microphone: systemDevices.getAudioInputSettings(),
  camera: systemDevices.getVideoDeviceSettings(),
  user: systemDevices.getUserMediaSettings(),
  shareResolutions: [mediaSharing.getResolution().id, mediaSharing.getScreenSources().resolution?.id],
});

test('a new store on the same storage has every choice, the avatar and the background', async () => {
  const devices = await inventDevices();
  // Both starts get this same object, and with it the same preferences storage; that is what makes
  // the second one a restart.
  const inputs = {
    systemDevicesPreferences: createPreferencesStorage(),
    initialState: { videoBackgroundSources: backgroundVideoCatalog },
  };
  const { store, state, actions } = await start(inputs);
  actions.selectVideoDevice.execute(devices.idOf('Side'));
  actions.selectVideoResolution.execute('360p');
  actions.setMirrorViewMode.execute(false);
  actions.selectAudioInputDevice.execute(devices.idOf('Headset'));
  actions.setEchoCancellation.execute(false);
  actions.setNoiseSuppression.execute(true);
  actions.setAudioInputVolume.execute(300);
  actions.muteVideoFromUser.execute();
  actions.setSelfViewHidden.execute(false);
  actions.selectShareResolution.execute('720p');
  actions.selectVideoBackgroundSource.execute('fog');
  actions.setVideoBackgroundBlurStrength.execute(0.3);
  actions.setVideoBackgroundMode.execute('video');
  // A photograph of several megabytes.
  const photograph = picture('sea.png');
  // The spaces make the text six million characters longer and leave the picture as it is, so the
  // size is tested without painting a huge image.
  actions.setVideoBackgroundImage.execute({ ...photograph, dataURL: photograph.dataURL + ' '.repeat(6_000_000) });
  const blob = await (await fetch(picture('me').dataURL)).blob();
  // The blob is also passed as the options of the file, which takes its type from there.
  await executeAction(actions.selectAvatarFiles, [new File([blob], 'me.png', blob)]);
  // Both pictures have to be stored before the store is destroyed, or the next one might find
  // nothing to load.
  await expect
    .poll(() => [state.avatar.getPersistence(), state.videoBackground.getState().image.isLoading])
    .toEqual(['synced', false]);
  const chosen = readAll(state);
  store.destroy();

  const next = await start(inputs);
  // Pictures load after the start, so their ids are awaited before the full comparison.
  await expect
    .poll(() => [next.state.avatar.getImage().id, next.state.videoBackground.getState().image.id])
    .toEqual(['me.png', 'sea.png']);
  expect(readAll(next.state)).toEqual(chosen);
  expect(next.takeMessages()).toEqual([]);
});

test('a microphone that an automatic answer has muted is open at the next start, unless the user mutes it too', async () => {
  const inputs = { systemDevicesPreferences: createPreferencesStorage() };
  const { state, actions } = await start(inputs);
  // Starts another store on the same storage and reads its settings, while the first store goes
  // on.
  const readNext = async () => (await start(inputs)).state.systemDevices.getUserMediaSettings();
  actions.setAudioInputVolume.execute(300);
  actions.muteAudioAutomatically.execute();
  expect(state.systemDevices.getUserMediaSettings()).toMatchObject({ audioVolume: 0, isMutedAudio: true });
  // The running store shows a volume of 0 and a mute; the record has kept 300 and left the
  // automatic mute out.
  expect(await readNext()).toMatchObject({ audioVolume: 300, isMutedAudio: false });
  actions.unmuteAudioFromClient.execute();
  actions.muteAudioFromUser.execute();
  expect(await readNext()).toMatchObject({ isMutedAudio: true });
  actions.muteAudioAutomatically.execute();
  // Here the user's mute came first and the automatic one found the volume at 0 already, so the
  // user's choice is still recorded.
  expect(await readNext()).toMatchObject({ isMutedAudio: true });
});

test('a muted microphone returns to its chosen volume, also after a new start', async () => {
  const inputs = { systemDevicesPreferences: createPreferencesStorage() };
  const { actions } = await start(inputs);
  actions.setAudioInputVolume.execute(300);
  actions.muteAudioFromUser.execute();

  const next = await start(inputs);
  const getSettings = () => next.state.systemDevices.getUserMediaSettings();
  // The restored microphone is muted at volume 0, yet the 300 is not lost: unmuting brings it
  // back.
  expect(getSettings()).toMatchObject({ audioVolume: 0, isMutedAudio: true });
  next.actions.unmuteAudioFromClient.execute();
  expect(getSettings()).toMatchObject({ audioVolume: 300, isMutedAudio: false });
});

test('a picture that is chosen and removed at once is gone', async () => {
  const { state, actions } = await start();
  actions.setVideoBackgroundImage.execute(picture('sea.png'));
  actions.resetVideoBackgroundImage.execute();
  await expect.poll(() => state.videoBackground.getState().image).toMatchObject({ isLoading: false, isFailed: false });
  // The state alone would not show a save that finishes after the removal, so the file itself is
  // looked for.
  await expect(files.getImage('background.json')).rejects.toMatchObject({ name: 'NotFoundError' });
});

test('a picture chosen while the old one is still being read stays, and is stored', async () => {
  const reading = deferred<unknown>();
  // The copy inherits from the real storage and replaces reading alone, so saving still reaches
  // the real files.
  const { state, actions } = await start({
    videoBackgroundStorage: Object.assign(Object.create(files) as typeof files, { getImage: () => reading.promise }),
  });
  actions.setVideoBackgroundImage.execute(picture('new.png'));
  // The old picture arrives after the new one was chosen, the order in which a late answer could
  // overwrite the choice.
  reading.resolve(picture('old.png'));
  await expect.poll(() => files.getImage('background.json')).toMatchObject({ id: 'new.png' });
  expect(state.videoBackground.getState().image.id).toBe('new.png');
});

test('a small avatar of an earlier version is enlarged and stored again', async () => {
  await files.saveImage('avatar.json', picture('me.png', 640, 360));
  const { sentColor } = await start();
  // 640 by 360 is doubled to 1280 by 720, so the proportions stay. The file is polled, as the
  // enlarged picture is written back later.
  await expect.poll(() => files.getImage('avatar.json')).toMatchObject({ id: 'me.png', width: 1280, height: 720 });
  await expect.poll(sentColor).toBe('blue');
});

// Three depths of damage: text that does not parse, JSON without a record, and a full record whose
// image data is no picture.
test.each([
  ['no JSON', '{"id":'],
  ['no record', 'null'],
  ['no picture', JSON.stringify({ ...picture('me.png'), dataURL: 'data:image/png;base64,AAAA' })],
])('files with %s in them and a record that fails leave the defaults', async (_name, text) => {
  // The files are written past the image storage, because its own saving would not produce such
  // contents.
  const folder = await navigator.storage.getDirectory();
  for (const name of NAMES) {
    const file = await folder.getFileHandle(name, { create: true });
    // Piping closes the writable at its end, and it is the closing that puts the contents into the
    // file.
    await new Blob([text]).stream().pipeTo(await file.createWritable());
  }
  const fail = () => {
    throw new Error('The storage is broken');
  };
  const { state, sentColor, call } = await start({ systemDevicesPreferences: { read: fail, write: fail } });
  // The two pictures fail differently: the avatar reports a failed persistence, the background
  // falls back to the base image and is marked as failed.
  await expect.poll(state.avatar.getPersistence).toBe('failed');
  await expect.poll(() => state.videoBackground.getState().image).toMatchObject({ isBaseImage: true, isFailed: true });
  await expect.poll(sentColor).toBe('avatar');
  // Broken storage must not stand in the way of a call, so the video sent still has to change from
  // the avatar to green.
  await call();
  await expect.poll(sentColor).toBe('green');
});
