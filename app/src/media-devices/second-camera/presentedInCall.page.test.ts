/*
 * Places calls from a test page and checks which camera is sent as the presentation, and what
 * starts and stops it. `startPresenter` puts a coordinator with presentation enabled in place of
 * the root's own, prepares the second camera and returns helpers around the one connection state.
 * The tests place their call through these helpers, then wait on that state and on the invented
 * devices, because both settle asynchronously.
 */
import { when } from 'mobx';
import { expect, onTestFinished, test } from 'vitest';

import { createCallMediaCoordinatorFromCore, type CallMediaInputs } from '../../call-media';
import { executeAction } from '../../shared';
import { IN_WORKSPACE, practiceProfile, shownMessages, startTestPage, storeProfiles } from '../../testing';
import { inventDevices } from '../testing/inventDevices';

const MUST_STOP = { kind: 'sharedesktop', headers: { 'x-webrtc-share-state': 'YOUMUSTSTOPSENDCONTENT' } };
const FOR_PRESENTING = { secondStreamPresentationSettingsStore: { isPresentationSecondStreamCall: true } };

/** A guest whose coordinator presents, which the root's own never does. "Side" is the second camera. */
async function startPresenter(inputs: Partial<CallMediaInputs> = {}) {
  const devices = await inventDevices();
  const { root, server } = await startTestPage({
    stored: (own) => ({ ...IN_WORKSPACE, ...storeProfiles('Gus', practiceProfile(own)) }),
  });
  await when(() => root.appState.isLoaded);
  // The new coordinator is bound to the same connection, so the root's own is shut down first and
  // the two never react to one call together.
  await executeAction(root.callMediaCoordinatorStore.executableActions.shutdown, undefined);
  const { mediaDevicesStore, notificator, sessionConnectionStateStore: connection } = root;
  const uses = { incoming: true, hangUp: true, mainStream: true, presentation: true, temporaryForCall: true };
  const coordinator = createCallMediaCoordinatorFromCore({
    mediaDevicesStore,
    notificator,
    bindings: [{ connection, ...uses }],
    ...inputs,
  });
  onTestFinished(() => coordinator.destroy());
  const { secondCamera } = mediaDevicesStore.state;
  mediaDevicesStore.executableActions.prepareSecondCamera.execute('test');
  // The tests begin with a finished preparation, so a failure in them comes from the share itself.
  await when(secondCamera.hasPrepared);

  const { state } = connection;
  const actions = coordinator.executableActions;
  return {
    root,
    server,
    devices,
    state,
    run: (name: 'startSecondCamera' | 'stopSecondCamera' | 'hangUpCall') => executeAction(actions[name], undefined),
    async call() {
      await executeAction(actions.connectAndCallToServer, { connection, conference: '10001' });
      await when(() => state.getConferenceToken() !== undefined);
    },
    async expectPresented(name: string) {
      await when(state.hasActiveShare);
      // The presented track is looked up among the opened devices by identity, so the name proves
      // which camera it came from.
      const { videoTrack } = state.getPresentationSnapshot().context;
      expect(devices.opened.find(({ track }) => track === videoTrack)?.name).toBe(name);
    },
    async expectSecondCameraOff() {
      await when(() => !state.hasShareInProgress() && !secondCamera.hasShareAvailable());
      // The state alone would not reveal a camera left running, so the device itself has to be out
      // of use as well.
      await expect.poll(devices.inUse).not.toContain('Side');
    },
  };
}

test('the second camera is presented until the user, the server, its cable or the end of the call stops it', async () => {
  const { root, server, devices, call, run, expectPresented, expectSecondCameraOff } = await startPresenter();
  await call();
  // The order matters: `hangUpCall` comes last because the rounds before it need the call to go
  // on.
  const ends = {
    user: () => run('stopSecondCamera'),
    server: () => server.command('info/10001', MUST_STOP),
    // Each round opens `Side` again, so the last one opened is the live one. A track fires no
    // `ended` event when the page stops it, so a pulled cable is played by dispatching that event
    // by hand.
    cable: () => devices.opened.findLast(({ name }) => name === 'Side')!.track.dispatchEvent(new Event('ended')),
    call: () => run('hangUpCall'),
  };
  for (const [name, end] of Object.entries(ends)) {
    await run('startSecondCamera');
    await expectPresented('Side');
    await end();
    await expectSecondCameraOff();
    // Only the stop by the server is told to the user. The two rounds after it expect `false`, so
    // the message must also have gone by then.
    await expect.poll(() => shownMessages(root).includes('stoppedPresentationFromServer')).toBe(name === 'server');
  }
});

test('a second camera that is busy is told as that, and can be presented once it is free', async () => {
  const { root, devices, call, run, expectPresented, expectSecondCameraOff } = await startPresenter();
  await call();
  devices.occupy('Side');
  await run('startSecondCamera');
  await expectSecondCameraOff();
  await expect.poll(() => shownMessages(root)).toContain('notReadableErrorVideo');
  devices.repair('Side');
  await run('startSecondCamera');
  await expectPresented('Side');
});

test('the automatic share runs for as long as the type of the call allows a presentation', async () => {
  const { server, call, expectPresented, expectSecondCameraOff } = await startPresenter({
    isAutoShareSecondCamera: true,
  });
  const setType = (type: string) =>
    server.command('info/10001', { kind: 'uselic', headers: { 'x-webrtc-use-license': type } });
  await call();
  await expectPresented('Side');
  // No `startSecondCamera` is run in this test: the share has to end with `AUDIO` and come back
  // with `AUDIOPLUSPRESENTATION` by itself.
  await setType('AUDIO');
  await expectSecondCameraOff();
  await setType('AUDIOPLUSPRESENTATION');
  await expectPresented('Side');
});

test('a call that is made for presenting presents the camera', async () => {
  const { call, state, root } = await startPresenter(FOR_PRESENTING);
  await call();
  const { realTrack } = root.mediaDevicesStore.state.systemDevices.getVideoPreview();
  // There is no wait before this check, so the share has to be active by the time `call` fulfils,
  // and it carries the very track of the video preview.
  expect([state.hasActiveShare(), state.getPresentationSnapshot().context.videoTrack]).toEqual([true, realTrack]);
});

test('a call that is made for presenting ends when there is no camera to present', async () => {
  const { call, state, root } = await startPresenter(FOR_PRESENTING);
  // Muting takes away the track that the call would present, so `call` rejects and the connection
  // is closed instead of going on without a picture.
  root.mediaDevicesStore.executableActions.muteVideoFromUser.execute();
  await expect(call()).rejects.toThrow('VideoTrack does not exist');
  await when(state.hasDisconnected);
  await expect.poll(() => shownMessages(root)).toContain('shareNotAvailable');
});
