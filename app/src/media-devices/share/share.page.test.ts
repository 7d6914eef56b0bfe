/*
 * Tests sharing through the actions and the state of started media devices, and the desktop
 * requester on its own. Captures are real canvas streams, so the tests can see whether tracks were
 * in fact stopped. Results that come through delayed reactions are polled for, while awaited
 * actions are checked directly.
 */
import { expect, onTestFinished, test, vi } from 'vitest';

import { isCancelError } from '@pelora/async';
import { deferred } from '@pelora/utils';

import { executeAction } from '../../shared';
import type { PdfNavigation, ScreenShareRequester, ShareMediaUpdate } from '../contracts';
import { inventDevices } from '../testing/inventDevices';
import { paint } from '../testing/senses';
import { startMediaDevices } from '../testing/startMediaDevices';
import { DesktopCaptureRequester } from './DesktopCaptureRequester';

/**
 * Each call gives a stream of its own, so the tests can tell which of several captures has ended.
 */
const captureScreen = () => paint(160, 90, '#ffff00').captureStream();
/**
 * The prefix of the id decides the kind: 'screen:1' is an entire screen, 'window:1' is not.
 */
const source = (id: string) => ({ id, name: id, thumbnailDataURL: '', isEntireScreen: id.startsWith('screen') });

test('a share goes into the main stream and back, and its tracks end only when no stream holds them', async () => {
  const { state, actions, sentTrack } = await startMediaDevices();
  const update = (change: ShareMediaUpdate) => executeAction(actions.updateShareMedia, change);
  const avatar = sentTrack();
  const [first, second, slideShow] = [captureScreen(), captureScreen(), captureScreen()];
  // Read afresh at each call. A stream turns inactive once all its tracks have ended.
  const activity = () => [first, second, slideShow].map(({ active }) => active);
  // A stream is accepted only after a share was begun. The refusal leaves the stream running, as
  // the same one is completed successfully below.
  await expect(update({ kind: 'complete', stream: first })).rejects.toThrow('only with requested status');
  await update({ kind: 'begin', sourceType: 'screen' });
  await update({ kind: 'complete', stream: first });

  await update({ kind: 'set-destination', destination: 'user-video' });
  expect(state.mainStream.getSource()).toEqual({ videoTrack: first.getVideoTracks()[0], isShareSource: true });
  // With the share in the user's own video there is no share view to hide.
  expect(actions.hideShareView.canExecute()).toBe(false);
  await update({ kind: 'replace', stream: second });
  await update({ kind: 'set-destination', destination: 'presentation' });
  expect(sentTrack()).toBe(avatar);
  // The replaced stream has ended, the second one survives the change of destination, and the
  // slide show has not been used yet.
  expect(activity()).toEqual([false, true, true]);

  const presented = () => {
    const media = state.mediaSharing.getMedia();
    return media.status === 'available' && media.presentationStream?.id;
  };
  // The priority stream is presented in place of the second one without ending it. Once it is
  // taken away it ends, and the second is presented again.
  await update({ kind: 'set-priority-stream', stream: slideShow });
  expect(presented()).toBe(slideShow.id);
  await update({ kind: 'set-priority-stream' });
  expect([presented(), activity()]).toEqual([second.id, [false, true, false]]);

  // The view is hidden here so that the last check can show that a reset makes it visible again.
  actions.hideShareView.execute();
  // No error is given, so the state has to supply its own.
  await update({ kind: 'fail' });
  expect(state.mediaSharing.getMedia()).toMatchObject({ status: 'failed', error: { idOrText: 'shareNotAvailable' } });
  await update({ kind: 'reset' });
  expect([state.mediaSharing.hasShareViewHidden(), activity()]).toEqual([false, [false, false, false]]);
});

test('a selected source outlasts every poll that still lists it', async () => {
  const { state, actions } = await startMediaDevices();
  const poll = (...ids: string[]) => actions.replaceScreenShareSources.execute({ sources: ids.map(source) });
  poll('screen:1', 'window:1');
  actions.selectScreenShareSource.execute('window:1');
  poll('window:2', 'window:1');
  // This window is in no poll so far. Setting it as the priority source adds it to the end of the
  // list and leaves the selection alone.
  actions.setScreenSharePrioritySource.execute(source('window:3'));
  expect(state.mediaSharing.getScreenSources()).toMatchObject({
    entireScreens: [],
    windows: ['window:2', 'window:1', 'window:3'].map(source),
    selectedSourceId: 'window:1',
    prioritySourceId: 'window:3',
    syncStatus: 'synced',
  });
  // This poll lists neither the selected nor the priority source, so both are dropped. The next
  // one lists them again, but neither choice comes back.
  poll('window:2');
  poll('window:1', 'window:3');
  expect(state.mediaSharing.getScreenSources()).toMatchObject({
    selectedSourceId: undefined,
    prioritySourceId: undefined,
  });
});

test('a screen takes the place of the camera, and when it ends the camera stays off', async () => {
  const devices = await inventDevices();
  const stream = captureScreen();
  const screenShare = {
    requestShare: vi.fn<ScreenShareRequester['requestShare']>(async () => stream),
    requestUpdateVideoTrack: vi.fn(async () => {}),
    cancelRequest() {},
  };
  const { state, actions, call, sentTrack, sentColor, takeMessages } = await startMediaDevices({ screenShare });
  await call();
  actions.replaceScreenShareSources.execute({ sources: [source('screen:1'), source('window:1')] });
  actions.selectVideoSource.execute('screenDemonstration');
  // Only the next request fails. Later ones fall back to the stream given above.
  screenShare.requestShare.mockRejectedValueOnce(new DOMException('Permission denied', 'NotAllowedError'));
  actions.selectScreenShareSource.execute('window:1');
  await expect.poll(takeMessages).toContain('screenRecordingPermissionDenied');

  actions.selectScreenShareSource.execute('screen:1');
  const [track] = stream.getVideoTracks();
  await expect.poll(sentTrack).toBe(track);
  // The request carries no size limits, because none follow from the resolution in force before
  // 720p is chosen.
  expect(screenShare.requestShare).toHaveBeenLastCalledWith({ sourceId: 'screen:1' });
  actions.selectShareResolution.execute('720p');
  // The running track is adjusted to the new limits. With no maximum, 1280 and 720 pass through
  // unchanged.
  await expect
    .poll(() => screenShare.requestUpdateVideoTrack)
    .toHaveBeenCalledWith(track, { maxWidth: 1280, maxHeight: 720 });
  expect(devices.inUse()).toEqual(['Desk']);

  // Browsers fire this event when a capture ends from outside, not when a script calls stop(), so
  // it is dispatched by hand. That alone leaves readyState at 'live'; the 'ended' expected below
  // shows that the track was really stopped.
  track!.dispatchEvent(new Event('ended'));
  await expect.poll(() => [state.systemDevices.getVideoSource(), sentColor()]).toEqual(['cam', 'avatar']);
  expect([track!.readyState, state.systemDevices.hasVideoEnabled()]).toEqual(['ended', false]);
});

test('a capture that comes after its cancellation is stopped', async () => {
  const late = deferred<MediaStream>();
  const getUserMedia = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockReturnValue(late.promise);
  onTestFinished(() => getUserMedia.mockRestore());
  const requester = new DesktopCaptureRequester();
  // The rejection is turned into a value at once, so it does not count as unhandled before the
  // test awaits it.
  const outcome = requester
    .requestShare({ sourceId: 'screen:1', maxWidth: 1280, maxHeight: 0 })
    .catch((error: unknown) => error);
  // A maximum height of 0 sets no limit and is left out of the constraints.
  const mandatory = { chromeMediaSource: 'desktop', chromeMediaSourceId: 'screen:1', maxWidth: 1280 };
  expect(getUserMedia).toHaveBeenCalledWith({ audio: false, video: { mandatory } });

  requester.cancelRequest();
  const stream = captureScreen();
  // The browser delivers its stream only after the cancellation. The caller gets a cancel error
  // and never sees the stream, so the requester itself has to stop it.
  late.resolve(stream);
  expect(await outcome).toSatisfy(isCancelError);
  await expect.poll(() => stream.active).toBe(false);
});

test('of two documents the later is shared, and only pages that exist and load are turned to', async () => {
  const { state, actions } = await startMediaDevices();
  const share = (name: string) => {
    // Page 2 of each document cannot be loaded; every other number gives a page.
    const getPage = async (pageNumber: number) =>
      pageNumber === 2 ? Promise.reject(new Error('Torn')) : { pageNumber };
    return executeAction(actions.replaceShareFile, {
      kind: 'pdf',
      document: { numPages: 4, fingerprints: [name], getPage },
    });
  };
  // Both files are set without waiting in between, so the first document's page arrives when the
  // second is already the current one.
  await Promise.all([share('first'), share('second')]);
  expect(state.mediaSharing.getFile()).toMatchObject({ isLoading: false, pdf: { id: 'second', numberPage: 1 } });

  // Each entry is a turn and the page expected after it, starting from page 1. Next fails on the
  // torn page 2, and after last it would lead to 5 of 4, so both leave the page as it was.
  const turns: [PdfNavigation, number][] = [
    [{ kind: 'next' }, 1],
    [{ kind: 'last' }, 4],
    [{ kind: 'next' }, 4],
    [{ kind: 'prev' }, 3],
    [{ kind: 'select', numberPage: 1.5 }, 3],
    [{ kind: 'first' }, 1],
  ];
  for (const [navigation, numberPage] of turns) {
    await executeAction(actions.navigateSharePdfPage, navigation);
    // Number and page are compared together, since a failed turn must change neither.
    expect(state.mediaSharing.getFile()).toMatchObject({ pdf: { numberPage, page: { pageNumber: numberPage } } });
  }
});
