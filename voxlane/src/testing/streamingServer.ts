/*
 * Answers offers with real peer connections that send one shared camera and microphone stream, so
 * it needs a browser with media devices. `sendOffer` is a mock around `answer`, which lets a test
 * inspect the offers as well. Connections pile up until `close` shuts them and stops the media.
 */
import { vi } from 'vitest';

import type { SendRecvOffer } from '../calls/recvSession';

/** The server as a spectator meets it: it answers every offer with picture and sound of the room. */
export class StreamingServer {
  readonly connections: RTCPeerConnection[] = [];
  readonly sendOffer = vi.fn<SendRecvOffer>((_params, offer) => this.answer(offer));
  private readonly media = navigator.mediaDevices.getUserMedia({ audio: true, video: true });

  /** An offer that knows the last connection belongs to it. */
  private async answer({ sdp = '' }: RTCSessionDescriptionInit): Promise<RTCSessionDescriptionInit> {
    // An offer with the same ICE user fragment as the last connection's remote description
    // renegotiates that connection; another fragment opens a new one.
    const credentials = /a=ice-ufrag:.*/.exec(sdp)?.[0] ?? '';
    const known = this.connections.at(-1);
    const connection = known?.remoteDescription?.sdp.includes(credentials) ? known : await this.connect();
    await connection.setRemoteDescription({ type: 'offer', sdp });
    await connection.setLocalDescription();
    // The answer is sent in one piece, so its candidates have to be gathered first. The state may
    // change to "gathering" before "complete", hence the loop.
    while (connection.iceGatheringState !== 'complete') {
      await new Promise((resolve) => connection.addEventListener('icegatheringstatechange', resolve, { once: true }));
    }
    const { id } = await this.media;
    return { type: 'answer', sdp: connection.localDescription!.sdp.replaceAll(id, 'default') };
  }

  private async connect(): Promise<RTCPeerConnection> {
    const connection = new RTCPeerConnection();
    this.connections.push(connection);
    const stream = await this.media;
    for (const track of stream.getTracks()) connection.addTrack(track, stream);
    return connection;
  }

  async close(): Promise<void> {
    for (const connection of this.connections) connection.close();
    for (const track of (await this.media).getTracks()) track.stop();
  }
}
