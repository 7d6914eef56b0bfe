type Group = { participantId: string; stream: MediaStream; tracks: Map<string, RecordedTrack> };
type RecordedTrack = { track: MediaStreamTrack; stopListening: () => void };

export type RemovedTrack = { participantId: string; trackId: string; isRemovedStream: boolean };
type AddOptions = {
  /** Id of the stream in which the other side has announced the track. */
  streamHint?: string;
  onRemoved?: (removed: RemovedTrack) => void;
};

/** The received tracks of one peer connection, joined to streams as the other side means them. */
export class RemoteStreamsManager {
  /** In the order in which they came; the key joins participant and group. */
  private readonly groups = new Map<string, Group>();

  /** The first stream of all. */
  get mainStream(): MediaStream | undefined {
    return this.getStreams()[0];
  }

  addTrack(
    track: MediaStreamTrack,
    { streamHint, onRemoved }: AddOptions = {},
  ): { isAddedTrack: boolean; isAddedStream: boolean; participantId?: string } {
    if (this.findGroupOf(track.id)) return { isAddedTrack: false, isAddedStream: false };
    const { participantId, groupId } = identify(track, streamHint);
    const key = JSON.stringify([participantId, groupId]);
    const known = this.groups.get(key);
    const group = known ?? { participantId, stream: new MediaStream(), tracks: new Map<string, RecordedTrack>() };
    this.groups.set(key, group);
    group.stream.addTrack(track);

    const handleEnded = () => {
      const { isRemovedTrack, isRemovedStream } = this.removeTrack(track.id);
      if (isRemovedTrack) onRemoved?.({ participantId, trackId: track.id, isRemovedStream });
    };
    track.addEventListener('ended', handleEnded);
    const stopListening = () => track.removeEventListener('ended', handleEnded);
    group.tracks.set(track.id, { track, stopListening });
    return { isAddedTrack: true, isAddedStream: !known, participantId };
  }

  removeTrack(trackId: string): { isRemovedTrack: boolean; isRemovedStream: boolean } {
    const [key, group] = this.findGroupOf(trackId) ?? [];
    const recorded = group?.tracks.get(trackId);
    if (key === undefined || !group || !recorded) return { isRemovedTrack: false, isRemovedStream: false };
    recorded.stopListening();
    group.stream.removeTrack(recorded.track);
    group.tracks.delete(trackId);
    const isRemovedStream = group.tracks.size === 0;
    if (isRemovedStream) this.groups.delete(key);
    return { isRemovedTrack: true, isRemovedStream };
  }

  /** Removes the participant's tracks that are not to be kept. True when there were any. */
  removeStaleTracks(participantId: string, keepTrackIds: readonly string[]): boolean {
    const stale = this.findGroups(participantId)
      .flatMap(({ tracks }) => [...tracks.keys()])
      .filter((trackId) => !keepTrackIds.includes(trackId));
    for (const trackId of stale) this.removeTrack(trackId);
    return stale.length > 0;
  }

  /** Those of one participant, or all. */
  getStreams(participantId?: string): MediaStream[] {
    return this.findGroups(participantId).map(({ stream }) => stream);
  }

  reset(): void {
    for (const { tracks } of this.groups.values()) {
      for (const { stopListening } of tracks.values()) stopListening();
    }
    this.groups.clear();
  }

  private findGroups(participantId: string | undefined): Group[] {
    const groups = [...this.groups.values()];
    return participantId === undefined ? groups : groups.filter((group) => group.participantId === participantId);
  }

  private findGroupOf(trackId: string): [key: string, group: Group] | undefined {
    return [...this.groups].find(([, { tracks }]) => tracks.has(trackId));
  }
}

/** What tells most about a track depends on the browser and on the server. */
function identify(track: MediaStreamTrack, streamHint: string | undefined) {
  const { msid } = track.getSettings() as MediaTrackSettings & { msid?: string };
  return {
    participantId: (streamHint ?? msid ?? track.label) || track.id,
    groupId: msid ?? streamHint ?? track.label ?? track.id,
  };
}
