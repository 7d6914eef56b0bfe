/*
 * Drives the avatar through the started media devices: pictures painted on a canvas go in as
 * files, and the checks read the state and the colour of the track that a call sends. The computer
 * under test has no devices, so the avatar is what its calls send. The last test adds a second
 * participant, who looks at the room from the other side.
 */
import { expect, inject, onTestFinished, test } from 'vitest';

import * as Telvon from '@pelora/telvon';
import { SipConnector, SipConnectorFacade } from '@pelora/voxlane';

import { executeAction } from '../../shared';
import { inventDevices } from '../testing/inventDevices';
import { colorOf, paint } from '../testing/senses';
import { startMediaDevices } from '../testing/startMediaDevices';
import { AVATAR_MAX_FILE_SIZE } from './avatarImage';

/**
 * The name `me` comes back as the image's id in the first test.
 */
async function toFile(canvas: HTMLCanvasElement, type: string): Promise<File> {
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type));
  return new File([blob!], 'me', { type });
}

/**
 * Selecting under the owner `settings` makes the action resolve to true or false instead of
 * undefined.
 */
async function startWithoutCamera() {
  await inventDevices([]);
  const media = await startMediaDevices();
  const select = (file: File) => executeAction(media.actions.selectAvatarFiles, { files: [file], owner: 'settings' });
  return { ...media, select };
}

test('a small picture is taken at once, and a running call sends it until it is removed', async () => {
  const { state, actions, call, select, sentColor } = await startWithoutCamera();
  const { video } = await call();
  expect(await select(await toFile(paint(640, 480, '#0000ff'), 'image/jpeg'))).toBe(true);
  // A JPEG of 640 by 480 fits the avatar's size, so it is redrawn at once, and what is redrawn
  // becomes a PNG of 1280 by 720.
  expect(state.avatar.getImage()).toMatchObject({ id: 'me', type: 'image/png', width: 1280, height: 720 });
  await expect.poll(sentColor).toBe('blue');
  expect(video.readyState).toBe('ended');

  expect(await select(await toFile(paint(64, 48, '#ff0000'), 'image/png'))).toBe(false);
  actions.removeAvatarImage.execute();
  await expect.poll(sentColor).toBe('avatar');
});

test('a large picture waits for its crop, which only its owner can cancel', async () => {
  const { state, actions, call, select, sentColor } = await startWithoutCamera();
  await call();
  // One pixel wider than the avatar, while 720 still fits: enough to call for a crop.
  const file = await toFile(paint(1281, 720, '#ffff00', '#ff0000'), 'image/png');
  const crop = () =>
    executeAction(actions.confirmAvatarCrop, { area: { x: 0, y: 0, width: 640, height: 360 }, owner: 'settings' });

  await select(file);
  actions.selectAvatarFiles.cancel({ owner: 'settings' });
  // After its owner's cancel there is no source left, so a crop that comes too late reports false.
  expect([state.avatar.getCropSource(), await crop()]).toEqual([undefined, false]);

  // Selecting resolves to false here because nothing is applied before the crop.
  expect([await select(file), state.avatar.getKind()]).toEqual([false, 'base']);
  actions.selectAvatarFiles.cancel({ owner: 'another' });
  expect(state.avatar.getCropSource()).toMatch(/^data:image\/png/);
  expect(await crop()).toBe(true);
  // The crop takes the top left 640 by 360 only, so yellow alone must fill the avatar.
  await expect.poll(sentColor).toBe('yellow');
});

// Each file passes the checks before the one it is meant for: the second has a good type and is
// one byte too large, the third fails only when it is decoded.
test.each([
  ['a GIF', new File(['GIF89a'], 'me.gif', { type: 'image/gif' }), 'type'],
  ['too large a file', new File([new Uint8Array(AVATAR_MAX_FILE_SIZE + 1)], 'me.jpg', { type: 'image/jpeg' }), 'size'],
  ['a broken file', new File(['no picture'], 'me.png', { type: 'image/png' }), 'processing'],
])('%s gives its error and changes nothing', async (_name, file, error) => {
  const { state, select, sentTrack } = await startWithoutCamera();
  const before = sentTrack();
  expect([await select(file), state.avatar.getError(), state.avatar.getKind()]).toEqual([false, error, 'base']);
  // Compares the track itself, so even a new track with the same picture would fail.
  expect(sentTrack()).toBe(before);
});

test('the others in a room see the avatar of a computer without devices', async () => {
  async function enterRoom(mediaStream: MediaStream) {
    const connector = new SipConnector({ Telvon });
    // Registered before connecting, so that a failed connection is cleaned up as well.
    onTestFinished(() => connector.disconnect());
    const facade = new SipConnectorFacade(connector);
    await facade.connectToServer({ sipServerIp: '127.0.0.1', sipServerUrl: inject('practiceServer') });
    await facade.callToServer({ conference: '10817', mediaStream });
    return facade;
  }
  // Has to come first: the next step but one leaves the page without devices to open.
  const otherStream = await navigator.mediaDevices.getUserMedia({ audio: true, video: true });
  onTestFinished(() => otherStream.getTracks().forEach((track) => track.stop()));
  const { call, select, state } = await startWithoutCamera();
  // No picture that the server could make up itself.
  await select(await toFile(paint(64, 36, '#0000ff'), 'image/png'));
  expect(state.avatar.getKind()).toBe('custom');

  await enterRoom((await call()).stream);
  const other = await enterRoom(otherStream);
  await expect.poll(() => colorOf(other.getRemoteStreams().mainStream?.getVideoTracks()[0])).toBe('blue');
});
