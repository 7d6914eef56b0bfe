/*
 * Connects the controller to a second peer connection in the same page, which plays the remote
 * browser, so that offer, answer, video and data channel are real. Only the signaling is replaced:
 * its `connect` hands the offer straight to the other peer and gives back that peer's answer. The
 * first test follows a whole session in both directions, the second ends a connect halfway and
 * counts what was closed.
 */
import { expect, onTestFinished, test, vi } from 'vitest';

import { createAbortableRequest } from '@pelora/async';
import { createCanvas, deferred } from '@pelora/utils';

import { createRemoteBrowserController } from './RemoteBrowserController';
import type { RemoteBrowserSignalingApi } from './WebRTCConnection';

/**
 * Both ends live in one page and reach each other without any ICE server.
 */
const getIceServers = () => createAbortableRequest(async () => ({ iceServers: [] }));

/** The other end: it sends a picture, and keeps what it is told. */
function createRemoteBrowser() {
  const peer = new RTCPeerConnection();
  onTestFinished(() => peer.close());
  const told: unknown[] = [];
  // The channel comes into being with the connecting side, so the test has to wait for it here.
  const opened = deferred<RTCDataChannel>();
  peer.addEventListener('datachannel', ({ channel }) => {
    channel.addEventListener('message', ({ data }) => told.push(JSON.parse(data as string)));
    opened.resolve(channel);
  });
  const connect: RemoteBrowserSignalingApi['connect'] = ({ sessionDescription }) =>
    createAbortableRequest(async () => {
      await peer.setRemoteDescription(sessionDescription);
      // Added after the offer is set, so that the track takes the video place the offer holds; an
      // answer can't add one of its own.
      peer.addTrack(createCanvas(16, 16).captureStream().getTracks()[0]!);
      await peer.setLocalDescription();
      // The answer is handed over once, so it has to hold all candidates already.
      await expect.poll(() => peer.iceGatheringState).toBe('complete');
      return { sessionDescription: peer.localDescription! };
    });
  return { signalingApi: { getIceServers, connect }, told, channel: opened.promise };
}

test('the screen arrives, input is sent as messages, and only a replacement by another moderator counts as one', async () => {
  const remote = createRemoteBrowser();
  const controller = createRemoteBrowserController(remote.signalingApi);
  onTestFinished(() => controller.disconnect());
  const onReplaced = vi.fn<() => void>();
  controller.onReplacedByAnotherAdmin(onReplaced);
  // Sent before there is a channel and therefore dropped: the list of received messages below
  // begins with "back".
  controller.sendReload();

  const stream = await controller.connect().promise;
  expect(stream.getTracks().map(({ kind }) => kind)).toEqual(['video']);
  const channel = await remote.channel;
  expect(channel.label).toBe('control');
  // Neither plain text nor another reason may count as a replacement. The third message goes as
  // bytes, to cover the decoding of binary data.
  channel.send('no JSON');
  channel.send(JSON.stringify({ type: 'disconnected', reason: 'timeout' }));
  channel.send(
    new TextEncoder().encode(JSON.stringify({ type: 'disconnected', reason: 'replaced_by_another_client' })),
  );
  await expect.poll(() => onReplaced).toHaveBeenCalled();

  controller.sendBack();
  controller.sendMouseClick({ x: 3, y: 4, modifiers: ['Shift', 'Shift', 'Control'] });
  controller.sendKeydown({ key: 'Enter', code: 'Enter' });
  controller.sendChar('ä');
  // Shift is 8 and Control is 2, so the mask is 10 although Shift was given twice.
  const click = { x: 3, y: 4, button: 'left', clickCount: 1, modifiers: 10 };
  await expect
    .poll(() => remote.told)
    .toEqual([
      { type: 'navigate', url: 'back' },
      { type: 'mouse', mouseEvent: { type: 'mousePressed', ...click } },
      { type: 'mouse', mouseEvent: { type: 'mouseReleased', ...click } },
      {
        type: 'keyboard',
        keyEvent: { type: 'keyDown', key: 'Enter', code: 'Enter', text: '', autoRepeat: false, modifiers: 0 },
      },
      { type: 'keyboard', keyEvent: { type: 'char', text: 'ä' } },
    ]);
  // The channel keeps the order, so the two earlier messages were handled before the replacement,
  // and neither has called the callback.
  expect(onReplaced).toHaveBeenCalledOnce();

  controller.disconnect();
  await expect.poll(() => stream.active).toBe(false);
});

test.each(['aborted', 'refused'])(
  'a connect that is %s while the answer is awaited leaves nothing open',
  async (message) => {
    const close = vi.spyOn(RTCPeerConnection.prototype, 'close');
    onTestFinished(() => close.mockRestore());
    const asked = deferred();
    // This abort is a mere spy that leaves the promise pending, so the connection itself has to
    // reject the waiting connect.
    const answer = { ...deferred<never>(), abort: vi.fn<() => void>() };
    const connect = () => {
      asked.resolve();
      return answer;
    };
    const request = createRemoteBrowserController({ getIceServers, connect }).connect();
    // By now the peer connection is open and the offer is made, so there is something to close.
    await asked.promise;
    if (message === 'aborted') request.abort();
    else answer.reject(new Error(message));
    await expect(request.promise).rejects.toThrow(message);
    // The peer closes once, though an aborted connect aborts its controller a second time on the
    // way out. A refused request is already over and must not be aborted.
    expect([close.mock.calls.length, answer.abort.mock.calls.length]).toEqual([1, message === 'aborted' ? 1 : 0]);
  },
);
