/*
 * Gathers the statistics of a call's tracks from the peer connection in one go. Senders are picked
 * by the kind and order of their tracks, receivers by the remote streams they belong to; then all
 * reports are asked for together and put under fixed names. A track that isn't there leaves its
 * report undefined and doesn't make the reading fail.
 */
import type { RemoteStreams } from '../bus/callEvents';
import type { SynchronizationSources } from './collectedStatistics';

type Receivers = { audio?: RTCRtpReceiver; video?: RTCRtpReceiver; secondVideo?: RTCRtpReceiver };

/** What the peer connection tells of each track that it carries. */
export type PeerConnectionStats = {
  /**
   * `Required` strips the question marks from the keys, so there is an entry for each kind even
   * when its receiver is missing.
   */
  synchronizationSources: { [Kind in keyof Required<Receivers>]: SynchronizationSources };
  audioSenderStats?: RTCStatsReport;
  videoSenderFirstStats?: RTCStatsReport;
  videoSenderSecondStats?: RTCStatsReport;
  audioReceiverStats?: RTCStatsReport;
  videoReceiverFirstStats?: RTCStatsReport;
  videoReceiverSecondStats?: RTCStatsReport;
};

export async function collectPeerConnectionStats(
  connection: Pick<RTCPeerConnection, 'getSenders' | 'getReceivers'>,
  remoteStreams: RemoteStreams,
): Promise<PeerConnectionStats> {
  const senders = connection.getSenders();
  // A sender's track is null while it sends nothing, hence the `?.`; such a sender is passed over.
  const audioSender = senders.find(({ track }) => track?.kind === 'audio');
  const videoSenders = senders.filter(({ track }) => track?.kind === 'video');
  const { audio, video, secondVideo } = findReceivers(connection.getReceivers(), remoteStreams);

  // The order is a contract with the return below, which takes the reports by index: 0 to 2 are
  // the senders, 3 to 5 the receivers.
  const sources = [audioSender, videoSenders[0], videoSenders[1], audio, video, secondVideo];
  // The async wrapper turns a missing source into undefined. A `getStats` that rejects makes the
  // whole reading reject.
  const reports = await Promise.all(sources.map(async (source) => source?.getStats()));
  return {
    synchronizationSources: {
      audio: readSynchronizationSources(audio),
      video: readSynchronizationSources(video),
      secondVideo: readSynchronizationSources(secondVideo),
    },
    audioSenderStats: reports[0],
    videoSenderFirstStats: reports[1],
    videoSenderSecondStats: reports[2],
    audioReceiverStats: reports[3],
    videoReceiverFirstStats: reports[4],
    videoReceiverSecondStats: reports[5],
  };
}

/** The room and the presentation may arrive in any order, so they are told apart by their streams. */
function findReceivers(
  receivers: readonly RTCRtpReceiver[],
  { mainStream, contentedStream }: RemoteStreams,
): Receivers {
  const audio = receivers.find(({ track }) => track.kind === 'audio');
  const videos = receivers.filter(({ track }) => track.kind === 'video');
  // With neither stream known, the order of the receivers is all there is to go by.
  if (!mainStream && !contentedStream) return { audio, video: videos[0], secondVideo: videos[1] };
  const findIn = (stream: MediaStream | undefined) =>
    videos.find(({ track }) => stream?.getVideoTracks().includes(track));
  // With one stream known, the other video stays undefined and isn't guessed. If just
  // `contentedStream` is there, its track becomes `secondVideo` and `video` is empty, even if
  // another video receiver exists.
  return { audio, video: findIn(mainStream), secondVideo: findIn(contentedStream) };
}

function readSynchronizationSources(receiver: RTCRtpReceiver | undefined): SynchronizationSources {
  // An empty list gives an undefined `item`, so a receiver that has had no packets lately still
  // reports its track.
  return { trackIdentifier: receiver?.track.id, item: receiver?.getSynchronizationSources()[0] };
}
