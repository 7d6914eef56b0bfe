import type { AbortableRequest } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import { noop } from '@pelora/utils';

const log = createDebugLogger('WebRTCConnection');

const REMOTE_BROWSER_CHANNEL_LABEL = 'control';
export const ABORTED_ERROR_MESSAGE = 'aborted';

export type RemoteBrowserSignalingApi = {
  getIceServers(): AbortableRequest<{ iceServers: RTCIceServer[] }>;
  /** Gives the remote browser's answer to the offer. */
  connect(offer: {
    sessionDescription: RTCSessionDescriptionInit;
  }): AbortableRequest<{ sessionDescription: RTCSessionDescriptionInit }>;
};

/** The remote browser's screen and the channel that steers it. It has nothing to do with the SIP connections. */
export class WebRTCConnection {
  private readonly signalingApi: RemoteBrowserSignalingApi;
  private readonly listeners = new Set<(message: unknown) => void>();
  /** Of the current connect. Its abort closes all that this connect has opened. */
  private controller: AbortController | undefined;
  private channel: RTCDataChannel | undefined;

  constructor({ signalingApi }: { signalingApi: RemoteBrowserSignalingApi }) {
    this.signalingApi = signalingApi;
  }

  /** Gives the screen. Fails with "aborted" when a disconnect or another connect comes in between. */
  async connect(): Promise<MediaStream> {
    this.controller?.abort();
    const controller = new AbortController();
    this.controller = controller;
    const { signal } = controller;
    try {
      const { iceServers } = await guardRequest(this.signalingApi.getIceServers(), signal);
      const peer = this.open(iceServers, signal);
      const stream = waitForVideo(peer, signal);
      await this.negotiate(peer, signal);
      return await guard(stream, signal);
    } catch (error) {
      controller.abort();
      throw error;
    }
  }

  /** Forgets the listeners too. */
  disconnect(): void {
    this.controller?.abort();
    this.listeners.clear();
  }

  onMessage(listener: (message: unknown) => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  /** Nothing is queued: input that can't be sent now would be stale later. */
  sendMessage(message: object): void {
    if (this.channel?.readyState === 'open') this.channel.send(JSON.stringify(message));
    else log('WebRTC DataChannel is not ready');
  }

  private open(iceServers: RTCIceServer[], signal: AbortSignal): RTCPeerConnection {
    const peer = new RTCPeerConnection({ iceServers });
    const channel = peer.createDataChannel(REMOTE_BROWSER_CHANNEL_LABEL);
    this.channel = channel;
    signal.addEventListener('abort', () => {
      channel.close();
      peer.close();
      this.channel = undefined;
    });
    channel.binaryType = 'arraybuffer';
    channel.addEventListener('message', ({ data }) => this.receive(data), { signal });
    peer.addTransceiver('video', { direction: 'recvonly' });
    const disconnectWhenOver = () => {
      if (peer.connectionState === 'failed' || peer.connectionState === 'closed') this.disconnect();
    };
    peer.addEventListener('connectionstatechange', disconnectWhenOver, { signal });
    return peer;
  }

  private async negotiate(peer: RTCPeerConnection, signal: AbortSignal): Promise<void> {
    await guard(peer.setLocalDescription(), signal);
    // The offer carries all candidates: there is no way to send one later.
    await guard(waitForCandidates(peer, signal), signal);
    if (!peer.localDescription) throw new Error(ABORTED_ERROR_MESSAGE);
    const { type, sdp } = peer.localDescription;
    const answer = await guardRequest(this.signalingApi.connect({ sessionDescription: { type, sdp } }), signal);
    await guard(peer.setRemoteDescription(answer.sessionDescription), signal);
  }

  private receive(data: unknown): void {
    const message = decode(data);
    log('dataChannel: message', message);
    for (const listener of Array.from(this.listeners)) listener(message);
  }
}

/** A closed peer connection leaves its pending steps without an end, so the abort has to release whoever waits. */
async function guard<Result>(
  step: Promise<Result>,
  signal: AbortSignal,
  abortStep: () => void = noop,
): Promise<Result> {
  const { promise, resolve, reject } = Promise.withResolvers<Result>();
  const abort = () => {
    reject(new Error(ABORTED_ERROR_MESSAGE));
    abortStep();
  };
  step.then(resolve, reject);
  if (signal.aborted) abort();
  signal.addEventListener('abort', abort);
  const result = await promise.finally(() => signal.removeEventListener('abort', abort));
  if (signal.aborted) throw new Error(ABORTED_ERROR_MESSAGE);
  return result;
}

function guardRequest<Result>(request: AbortableRequest<Result>, signal: AbortSignal): Promise<Result> {
  return guard(request.promise, signal, () => request.abort());
}

function waitForCandidates(peer: RTCPeerConnection, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const check = () => peer.iceGatheringState === 'complete' && resolve();
    peer.addEventListener('icegatheringstatechange', check, { signal });
    check();
  });
}

/** With the sound, if that has come before the picture. */
function waitForVideo(peer: RTCPeerConnection, signal: AbortSignal): Promise<MediaStream> {
  return new Promise((resolve) => {
    const tracks = new Map<string, MediaStreamTrack>();
    const collect = ({ track }: RTCTrackEvent) => {
      tracks.set(track.kind, track);
      if (track.kind !== 'video') return;
      peer.removeEventListener('track', collect);
      resolve(new MediaStream([...tracks.values()]));
    };
    peer.addEventListener('track', collect, { signal });
  });
}

function decode(data: unknown): unknown {
  const text = data instanceof ArrayBuffer ? new TextDecoder().decode(data) : data;
  if (typeof text !== 'string') return text;
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}
