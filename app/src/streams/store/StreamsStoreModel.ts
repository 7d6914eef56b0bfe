/*
 * Keeps the webcasts on offer, which one is watched or awaited, and the state of the player. Each
 * new list is merged into `_streams`, and `activeStream` is a reference into that map, so it
 * yields the same node as the list does. The views come in several blocks because each builds on
 * what the earlier ones put on `self`: index, then neighbours, then their ids.
 */
import { types } from 'mobx-state-tree';

import { ConferenceSettingsModel } from '../../live-conference';
import type { StreamFields } from '../contracts';
import { StreamItemModel } from './StreamItemModel';

/**
 * `isAtEnd` tells a pause at the end of a stream from the user's own, since only the latter is
 * carried over to the next stream.
 */
const StreamPlayerModel = types.model('StreamPlayer', { isPlaying: true, isAtEnd: false, isOnAir: false });

export const StreamsStoreModel = types
  .model('StreamsStore', {
    _streams: types.map(StreamItemModel),
    _player: types.optional(StreamPlayerModel, {}),
    status: types.optional(types.enumeration(['NOT_AVAILABLE', 'REQUESTED', 'AVAILABLE']), 'NOT_AVAILABLE'),
    activeStream: types.safeReference(StreamItemModel),
    /** Is watched as soon as the next list has it. */
    awaitedStreamId: types.maybe(types.string),
    conferenceSettings: types.optional(ConferenceSettingsModel, {}),
  })
  .views((self) => ({
    get isNotAvailable() {
      return self.status === 'NOT_AVAILABLE';
    },
    get isRequested() {
      return self.status === 'REQUESTED';
    },
    get isAvailable() {
      return self.status === 'AVAILABLE';
    },
    get allStreams() {
      return [...self._streams.values()];
    },
    get isEmptyStreams() {
      return self._streams.size === 0;
    },
    get isActiveStream() {
      return self.activeStream !== undefined;
    },
    get isPlaying() {
      return self._player.isPlaying;
    },
    get isOnAir() {
      return self._player.isOnAir;
    },
    hasEnabledStream: () => self.conferenceSettings.isEnabledStream,
  }))
  .views((self) => ({
    get activeStreamIndex() {
      return self.activeStream && self.allStreams.indexOf(self.activeStream);
    },
  }))
  .views((self) => {
    // Goes by the order of the map. With the first stream watched, the index is 0: a step of 1
    // reads place 1, and a step of -1 reads place -1, where an array has nothing, so the result is
    // undefined.
    const findNeighbour = (step: number) =>
      self.activeStreamIndex === undefined ? undefined : self.allStreams[self.activeStreamIndex + step];
    return {
      get nextStream() {
        return findNeighbour(1);
      },
      get previousStream() {
        return findNeighbour(-1);
      },
    };
  })
  .views((self) => ({
    get nextStreamId() {
      return self.nextStream?.id;
    },
    get prevStreamId() {
      return self.previousStream?.id;
    },
    get hasNextStream() {
      return self.nextStream !== undefined;
    },
    get hasPrevStream() {
      return self.previousStream !== undefined;
    },
  }))
  .actions((self) => {
    function activateStream(id: string) {
      self.awaitedStreamId = undefined;
      // The user's own pause goes along from one stream to the next.
      if (!self.activeStream || self._player.isAtEnd) self._player.isPlaying = true;
      // Has to follow the check above, which asks whether anything was watched before. An id that
      // isn't in the map leaves nothing watched.
      self.activeStream = self._streams.get(id);
    }
    function deactivateStream() {
      self.awaitedStreamId = undefined;
      self.conferenceSettings.reset();
      self.activeStream = undefined;
    }
    return {
      activateStream,
      /** For a stream that the list may not have yet, or no longer. */
      awaitStream(id: string) {
        if (self._streams.has(id)) activateStream(id);
        else self.awaitedStreamId = id;
      },
      deactivateStream,
      setRequested() {
        self.status = 'REQUESTED';
      },
      setAvailableAndUpdateStreams(streams: readonly StreamFields[]) {
        const listed = new Set(streams.map(({ id }) => id));
        // `allStreams` is a copy, so the map can lose entries during the loop. If the watched
        // stream is removed, the safe reference turns undefined by itself.
        for (const { id } of self.allStreams) if (!listed.has(id)) self._streams.delete(id);
        for (const stream of streams) {
          // A known stream is updated in place rather than replaced, which keeps its levels, its
          // chosen resolution and the reference to it.
          const known = self._streams.get(stream.id);
          if (known) known.update(stream);
          // Without an address there is nothing to watch.
          else if (stream.src) self._streams.put(stream);
        }
        self.status = 'AVAILABLE';
        // Comes after the map is filled, because `activateStream` looks the id up there. The wait
        // ends with this list, whether or not the id is found.
        if (self.awaitedStreamId !== undefined) activateStream(self.awaitedStreamId);
      },
      setNotAvailableAndResetStreams() {
        self.status = 'NOT_AVAILABLE';
        // Also drops an awaited id and resets the conference settings, which clearing the map
        // alone wouldn't do.
        deactivateStream();
        self._streams.clear();
      },
      toNext() {
        if (self.nextStreamId !== undefined) activateStream(self.nextStreamId);
      },
      toPrev() {
        if (self.prevStreamId !== undefined) activateStream(self.prevStreamId);
      },
      play() {
        self._player.isPlaying = true;
      },
      // A plain `pause()` counts as the user's own and takes back an earlier `isAtEnd`.
      pause(isAtEnd = false) {
        self._player.isPlaying = false;
        self._player.isAtEnd = isAtEnd;
      },
      watchLive() {
        self._player.isOnAir = true;
      },
      watchPlayBack() {
        self._player.isOnAir = false;
      },
    };
  });
