/*
 * Gives the root a streams store that stays empty, a follower that does nothing, and empty views
 * and steps for the rest of the streams feature.
 */
import { messagesDescriptors } from '@pelora/translations';
import { noop } from '@pelora/utils';

import type { FacadeSubscriber } from '../../connection';
import type { StreamsStore } from '../../streams';
import type { Needs } from '../parts';
import { emptyPanel, emptySlot, emptyStep } from './standIns';

declare module '../parts' {
  interface Parts {
    streamsStore: StreamsStore;
    /** For the user connection: the server may send a participant from the call to its stream. */
    followMoveToStream: FacadeSubscriber;
  }
}

export function createStreamsStore(): Needs<'streamsStore' | 'followMoveToStream'> {
  // The fields must agree with each other: no streams, none active. They stay so, since both
  // actions are noop.
  return {
    streamsStore: {
      allStreams: [],
      isEmptyStreams: true,
      isActiveStream: false,
      activeStream: undefined,
      activateStream: noop,
      deactivateStream: noop,
    },
    // Returns noop, not undefined, so the result can be called.
    followMoveToStream: () => noop,
  };
}

export const createStreamSettingsRequester = emptyStep;
export const followStreams = emptyStep;
export const createStreamsPanel = emptyPanel(messagesDescriptors.navigationStreams);
export const createStreamPlayer = emptySlot;
export const createStreamPlaybackControls = emptySlot;
export const createStreamResolutionMenu = emptySlot;
