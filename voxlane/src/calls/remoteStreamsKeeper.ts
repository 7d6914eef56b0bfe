/*
 * Takes the tracks of two peer connections into a manager each, and raises bus events just for the
 * manager that is active at that moment. addTrack hands a track to its manager and reports its
 * arrival and, through onRemoved, its later end to tell. From there remote-tracks-changed goes out
 * first, then remote-streams-changed if a stream came or went and the tracker sees a difference.
 */
import type { CallEvents, RemoteStreams } from '../bus/callEvents';
import type { EventSet } from '../bus/eventSet';
import { RemoteStreamsManager } from './remoteStreamsManager';
import { StreamsChangeTracker } from './streamsChangeTracker';
import { type ContentedStreamInfo, StreamsManagerProvider } from './streamsManagerProvider';

/**
 * The received tracks of the call and of the spectator's own session. What is seen comes from one of the two; the other
 * one's changes are kept without a word.
 */
export class RemoteStreamsKeeper {
  readonly mainRemoteStreamsManager = new RemoteStreamsManager();
  readonly recvRemoteStreamsManager = new RemoteStreamsManager();
  readonly streamsManagerProvider = new StreamsManagerProvider(
    this.mainRemoteStreamsManager,
    this.recvRemoteStreamsManager,
  );
  private readonly streamsChangeTracker = new StreamsChangeTracker();

  constructor(
    private readonly events: EventSet<CallEvents>,
    private readonly facts: { hasSpectator: () => boolean; getStateInfo: () => ContentedStreamInfo },
  ) {}

  getRemoteStreams(): RemoteStreams {
    return this.getActiveTools().getRemoteStreams();
  }

  addTrack(manager: RemoteStreamsManager, { track, streams }: RTCTrackEvent): void {
    const { isAddedTrack, isAddedStream, participantId } = manager.addTrack(track, {
      streamHint: streams[0]?.id,
      // Runs when the track ends, perhaps long after a role change, so tell looks up the active
      // manager anew. Removals by removeStaleTracks or reset don't come through here.
      onRemoved: ({ participantId, trackId, isRemovedStream }) =>
        this.tell(manager, { changeType: 'removed', trackId, participantId }, isRemovedStream),
    });
    // A track that the manager already holds comes back without a participant and isn't told
    // again.
    if (!isAddedTrack || participantId === undefined) return;
    this.tell(manager, { changeType: 'added', trackId: track.id, participantId }, isAddedStream);
  }

  announceIfChanged(streams = this.getRemoteStreams()): void {
    if (!this.streamsChangeTracker.hasChanged(streams)) return;
    // Stored before the trigger, so a handler that calls back in is compared with these streams.
    this.streamsChangeTracker.updateLastEmittedStreams(streams);
    this.events.trigger('remote-streams-changed', { streams });
  }

  forgetAnnounced(): void {
    this.streamsChangeTracker.reset();
  }

  private tell(
    manager: RemoteStreamsManager,
    change: Omit<CallEvents['remote-tracks-changed'], 'streams'>,
    isStreamChanged: boolean,
  ): void {
    const active = this.getActiveTools();
    if (active.manager !== manager) return;
    const streams = active.getRemoteStreams();
    this.events.trigger('remote-tracks-changed', { streams, ...change });
    if (isStreamChanged) this.announceIfChanged(streams);
  }

  private getActiveTools() {
    return this.streamsManagerProvider.getActiveStreamsManagerTools({
      isSpectator: this.facts.hasSpectator(),
      stateInfo: this.facts.getStateInfo(),
    });
  }
}
