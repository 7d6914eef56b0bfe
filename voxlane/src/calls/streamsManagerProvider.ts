/*
 * Picks the room's picture and the presentation out of the streams that a manager has received. A
 * spectator is served by the receiving manager, where a stream is found by participant id, and
 * everybody else by the main manager, where track labels decide. Both ways return the manager with
 * a getter that reads the streams anew on each call.
 */
import type { ContentCodec } from '../api/wire';
import type { RemoteStreams } from '../bus/callEvents';
import type { RemoteStreamsManager } from './remoteStreamsManager';

/** Whether the server offers a presentation as a stream of its own. */
export type ContentedStreamInfo = { isAvailable: boolean; codec?: ContentCodec };

type StreamsManagerTools = { manager: RemoteStreamsManager; getRemoteStreams: () => RemoteStreams };
type WithStateInfo = { stateInfo: ContentedStreamInfo };

const ROOM_PARTICIPANT_ID = 'default';
const CONTENT_LABEL = 'dual';

/** Knows which of the received streams is the room and which the presentation. */
export class StreamsManagerProvider {
  constructor(
    private readonly mainManager: RemoteStreamsManager,
    private readonly recvManager: RemoteStreamsManager,
  ) {}

  getActiveStreamsManagerTools({ isSpectator, stateInfo }: WithStateInfo & { isSpectator: boolean }) {
    return isSpectator
      ? this.getRecvRemoteStreamsManagerTools({ stateInfo })
      : this.getMainRemoteStreamsManagerTools({ stateInfo });
  }

  getMainRemoteStreamsManagerTools({ stateInfo }: WithStateInfo): StreamsManagerTools {
    const manager = this.mainManager;
    return {
      manager,
      getRemoteStreams: () => {
        const streams = manager.getStreams();
        // A stream without tracks counts as the room too, since no label of it can match.
        const mainStream = streams.find((stream) => !hasContentTrack(stream));
        // Any stream but the main one will do here, whatever its labels. While nothing is offered,
        // a second stream that is still there stays hidden.
        const contentedStream = stateInfo.isAvailable ? streams.find((stream) => stream !== mainStream) : undefined;
        return { mainStream, contentedStream };
      },
    };
  }

  getRecvRemoteStreamsManagerTools({ stateInfo }: WithStateInfo): StreamsManagerTools {
    const manager = this.recvManager;
    return {
      manager,
      getRemoteStreams: () => ({
        mainStream: manager.getStreams(ROOM_PARTICIPANT_ID)[0],
        contentedStream: this.getRecvRemoteContentedStream({ stateInfo }),
      }),
    };
  }

  /** The server names it after its codec. */
  getRecvRemoteContentedStream({ stateInfo: { isAvailable, codec } }: WithStateInfo): MediaStream | undefined {
    // The codec is lowered for the lookup, so 'H264' would ask for 'content_h264'. An offer
    // without a codec gives undefined.
    return isAvailable && codec ? this.recvManager.getStreams(`content_${codec.toLowerCase()}`)[0] : undefined;
  }
}

function hasContentTrack(stream: MediaStream): boolean {
  return stream.getTracks().some(({ label }) => label.includes(CONTENT_LABEL));
}
