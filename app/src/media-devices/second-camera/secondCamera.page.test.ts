/*
 * Checks the second camera at the level of the media store, without a call: its preparation, the
 * ownership of its share, and its conflict with a screen share. The tests drive the store through
 * `request` and `release`, which carry an owner's name, and compare the store's state with what
 * the invented devices report as opened or in use.
 */
import { expect, test } from 'vitest';

import { isCancelError } from '@pelora/async';

import { executeAction } from '../../shared';
import { inventDevices } from '../testing/inventDevices';
import { colorOf } from '../testing/senses';
import { startMediaDevices } from '../testing/startMediaDevices';

async function startWithTwoCameras() {
  const devices = await inventDevices();
  const media = await startMediaDevices();
  const request = (owner: string) => executeAction(media.actions.requestSecondCameraStream, { owner, isAuto: false });
  const release = (owner: string) => executeAction(media.actions.releaseSecondCameraStream, owner);
  return { ...media, devices, request, release };
}

test('the preparation learns the resolutions, and is repeated on request after a failure', async () => {
  const { devices, state, actions } = await startWithTwoCameras();
  devices.occupy('Side');
  actions.prepareSecondCamera.execute('settings');
  await expect.poll(state.secondCamera.hasPreparationFailed).toBe(true);
  devices.repair('Side');
  // The same owner asks again after the failure, and that alone has to start a new attempt.
  actions.prepareSecondCamera.execute('settings');
  await expect.poll(state.secondCamera.hasPrepared).toBe(true);
  expect(state.secondCamera.getSettings().resolutions.map(({ id }) => id)).toEqual(['auto', 'CIF', '360p']);
  // Preparing opens the camera only for a while: once the resolutions are known, no device may
  // stay in use.
  expect(devices.inUse()).toEqual([]);

  // `Side` becomes the main camera, so the second one falls to `Front`. What was learnt about
  // `Side` does not hold for `Front`, hence the preparation counts as not done.
  actions.selectVideoDevice.execute(devices.idOf('Side'));
  expect(state.secondCamera.getSettings().deviceId).toBe(devices.idOf('Front'));
  expect(state.secondCamera.hasPrepared()).toBe(false);
});

test('the share of the second camera belongs to its owner alone', async () => {
  const { devices, state, actions, request, release } = await startWithTwoCameras();
  await request('call');
  // A request alone does not publish the stream: until the owner commits, the share is only
  // requested.
  expect([state.secondCamera.hasShareRequested(), state.secondCamera.getShareStream()]).toEqual([true, undefined]);
  actions.commitSecondCameraStream.execute('call');

  await expect(request('another')).rejects.toThrow('Second camera already has an owner');
  // Neither a release by a stranger nor a reset of the ordinary share may end it, as the red
  // picture below shows.
  await release('another');
  await executeAction(actions.updateShareMedia, { kind: 'reset' });
  await expect.poll(() => colorOf(state.secondCamera.getShareStream()?.getVideoTracks()[0])).toBe('red');
  // The second camera does not appear as shared media, yet it blocks a screen share with an error
  // of its own.
  expect(state.mediaSharing.getMedia().status).toBe('not-available');
  expect(state.mediaSharing.getScreenShareReadinessError()).toEqual({
    idOrText: 'shareScreenNotAvailableAfterSecondCam',
  });

  await release('call');
  expect([devices.inUse(), state.mediaSharing.hasScreenShareReady()]).toEqual([[], true]);
});

test('it is refused while a screen is shared, and closed when it comes after its release', async () => {
  const { devices, state, actions, request, release } = await startWithTwoCameras();
  actions.updateShareMedia.execute({ kind: 'begin', sourceType: 'screen' });
  await expect(request('call')).rejects.toThrow('Second camera is unavailable');
  // The refused caller never became an owner, so its release must leave the requested screen share
  // alone.
  await release('call');
  expect(state.mediaSharing.getMedia().status).toBe('requested');
  actions.updateShareMedia.execute({ kind: 'reset' });

  const grant = devices.holdAnswers();
  // The handler is attached at once, so the later rejection is not reported as unhandled and can
  // be examined as a value.
  const outcome = request('call').catch((error: unknown) => error);
  // The release has to come after the browser was asked; earlier, there would be no late stream to
  // close.
  await expect.poll(() => devices.getUserMedia).toHaveBeenCalled();
  await release('call');
  grant();
  expect(await outcome).toSatisfy(isCancelError);
  // Exactly one track was opened, after the release, and it has to be stopped although no caller
  // received its stream.
  await expect.poll(() => devices.opened.map(({ track }) => track.readyState)).toEqual(['ended']);
});
