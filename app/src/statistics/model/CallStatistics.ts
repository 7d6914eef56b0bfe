/*
 * Holds the figures of a call as a mobx-state-tree tree of inbound, outbound and additional
 * branches. A sample enters at the root and is split by key on its way down, until each record
 * gets its own part; restarts and resets take the same path. The branches come from one group
 * builder, and shared content adds a rule for new streams.
 */
import type { CollectedStatistics } from '@pelora/voxlane';
import { applySnapshot, type IAnyModelType, type Instance, type IOptionalIType, types } from 'mobx-state-tree';

import {
  AudioInboundRtp,
  AudioOutboundRtp,
  defineRecord,
  SynchronizationSources,
  VideoInboundRtps,
  VideoOutboundRtp,
} from './records';

/**
 * What a group may call on a member. The last two are optional, and a member without them is
 * passed over.
 */
type Member = { setStatistics(part: unknown): void; updateStartedTimestamp?(): void; reset?(): void };

/** A branch of the tree. It hands each member its share of a sample, and passes restarts and resets on. */
function defineGroup<Members extends Record<string, IAnyModelType>>(name: string, members: Members) {
  // Each member defaults to {}, so a group can be made from {}, and applying {} to it brings its
  // members back to their defaults.
  const properties = Object.entries(members).map(([key, model]) => [key, types.optional(model, {})]);
  return types
    .model(
      name,
      Object.fromEntries(properties) as { [Key in keyof Members]: IOptionalIType<Members[Key], [undefined]> },
    )
    .actions((self) => {
      // Follows the keys given to `defineGroup`, in their order. Groups have these actions too, so
      // they nest: a call on Inbound goes through audio and its members, then video, then
      // secondVideo.
      const forEach = (act: (member: Member, key: string) => void) => {
        for (const key of Object.keys(members)) act(Reflect.get(self, key) as Member, key);
      };
      // A missing sample counts as {}, so each member is still called, with undefined for its
      // part.
      return {
        setStatistics: (sample: Partial<Record<keyof Members, unknown>> = {}) =>
          forEach((member, key) => member.setStatistics(sample[key])),
        updateStartedTimestamp: () => forEach((member) => member.updateStartedTimestamp?.()),
        reset: () => forEach((member) => member.reset?.()),
      };
    });
}

/**
 * These are types, not data: each place in the tree that uses one holds its own instance.
 */
const codec = defineRecord('codec');
const candidate = defineRecord('candidate');
const videoMediaSource = defineRecord('videoMediaSource');
const videoRemoteInboundRtp = defineRecord('videoRemoteInboundRtp');

/** Shared content starts from nothing with each new stream. */
const InboundSecondVideo = defineGroup('InboundSecondVideo', {
  inboundRtp: VideoInboundRtps,
  codec,
  synchronizationSources: SynchronizationSources,
}).actions((self) => {
  // The group's own action, taken before the one below replaces it. Calling `self.setStatistics`
  // in there would call itself without end.
  const { setStatistics } = self;
  return {
    setStatistics(sample?: CollectedStatistics['inbound']['secondVideo']) {
      // With id A stored, a sample with id B or with no id resets first, so nothing of the old
      // stream is carried into the new one. An equal id, or none on both sides, resets nothing.
      if (sample?.inboundRtp?.id !== self.inboundRtp.id) self.inboundRtp.reset();
      setStatistics(sample);
    },
  };
});

const Inbound = defineGroup('Inbound', {
  audio: defineGroup('InboundAudio', {
    inboundRtp: AudioInboundRtp,
    remoteOutboundRtp: defineRecord('remoteOutboundRtp'),
    synchronizationSources: SynchronizationSources,
    codec,
  }),
  video: defineGroup('InboundVideo', {
    inboundRtp: VideoInboundRtps,
    synchronizationSources: SynchronizationSources,
    codec,
  }),
  secondVideo: InboundSecondVideo,
}).views((self) => ({
  /** How far the sound is ahead of the picture. Sound has no source until it is played. */
  get statisticsDelta() {
    const audio = self.audio.synchronizationSources.item;
    const video = self.video.synchronizationSources.item;
    // Compared with undefined, so a timestamp of 0 counts. Sound at 1050 and picture at 1000 give
    // a `timestamp` of 50, and the reverse gives -50. One missing value leaves the whole result
    // undefined.
    if (audio.rtpTimestamp === undefined || audio.timestamp === undefined) return undefined;
    if (video.rtpTimestamp === undefined || video.timestamp === undefined) return undefined;
    return { rtpTimestamp: audio.rtpTimestamp - video.rtpTimestamp, timestamp: audio.timestamp - video.timestamp };
  },
}));

const Outbound = defineGroup('Outbound', {
  audio: defineGroup('OutboundAudio', {
    outboundRtp: AudioOutboundRtp,
    mediaSource: defineRecord('audioMediaSource'),
    codec,
    remoteInboundRtp: defineRecord('audioRemoteInboundRtp'),
  }),
  video: defineGroup('OutboundVideo', {
    mediaSource: videoMediaSource,
    outboundRtp: VideoOutboundRtp,
    codec,
    remoteInboundRtp: videoRemoteInboundRtp,
  }),
  secondVideo: defineGroup('OutboundSecondVideo', {
    mediaSource: videoMediaSource,
    codec,
    remoteInboundRtp: videoRemoteInboundRtp,
    outboundRtp: VideoOutboundRtp,
  }),
});

const Additional = defineGroup('Additional', {
  candidatePair: defineRecord('candidatePair'),
  certificate: defineRecord('certificate'),
  transport: defineRecord('transport'),
  localCandidate: candidate,
  remoteCandidate: candidate,
});

/**
 * Serves for creating and for resetting. The root requires its three branches, so they are named
 * here, while their members fill themselves in.
 */
const EMPTY_CALL_STATISTICS = { inbound: {}, outbound: {}, additional: {} };

/** What is measured in the call of one connection. `video` is the main picture, `secondVideo` the shared content. */
const CallStatistics = types
  .model('CallStatistics', { inbound: Inbound, outbound: Outbound, additional: Additional })
  .actions((self) => ({
    // A sample carries the additional part inside `outbound`, but the tree keeps it as a branch of
    // its own.
    setStatistics({ inbound, outbound }: CollectedStatistics) {
      self.inbound.setStatistics(inbound);
      self.outbound.setStatistics(outbound);
      self.additional.setStatistics(outbound.additional);
    },
    updateAllStartedTimestamps() {
      for (const group of [self.inbound, self.outbound, self.additional]) group.updateStartedTimestamp();
    },
    /** Leaves the start times alone: only the durations of the videos begin anew, with their next report. */
    reset() {
      // The snapshot returns the stored fields of all three branches to their defaults. The calls
      // after it reach members with a reset of their own; the additional branch gets the snapshot
      // alone.
      applySnapshot(self, EMPTY_CALL_STATISTICS);
      self.inbound.reset();
      self.outbound.reset();
    },
  }));

export interface CallStatisticsStore extends Instance<typeof CallStatistics> {}

export const createEmptyCallStatistics = (): CallStatisticsStore => CallStatistics.create(EMPTY_CALL_STATISTICS);
