/*
 * Defines the states a share passes through and the source it carries. A source leads from
 * NO_SOURCE to READY, a start to STARTING, its completion to SHARING, and a reset from any of the
 * last three back to NO_SOURCE. An event that a state does not list changes nothing there.
 */
import { assign, setup } from 'xstate';

import type { SizeOfShare, SourcePresentationType } from './values';

/** The source of a share. Sources are told apart by identity: a new one is captured anew, whatever its id. */
export interface ShareStreamRequester {
  readonly typeSourcePresentation: SourcePresentationType;
  readonly sourceId?: string;
  requestMediaStream(options: { resolution: SizeOfShare | undefined }): Promise<MediaStream>;
  cancelRequestMediaStream(): void;
  readonly getAudioVolume?: () => number;
}

type Context = { requesterMediaStream: ShareStreamRequester | undefined };
type Event =
  | { type: 'EVENT_SET_SOURCE'; requesterMediaStream: ShareStreamRequester }
  | { type: 'EVENT_START_SHARING' | 'EVENT_COMPLETE_SHARING_START' | 'EVENT_RESET' };

/**
 * Empty at run time: it only carries the context and event types into setup for inference.
 */
const types: { context?: Context; events?: Event } = {};

/**
 * Entering NO_SOURCE clears the requester, so a reset needs no action of its own. STARTING takes
 * no new source, which keeps the requester the same until the start completes or is reset. In
 * SHARING a new source replaces the old one in the context while the state stays the same.
 */
export const shareContentMachine = setup({
  types,
  actions: {
    setRequesterMediaStream: assign(({ event }) =>
      event.type === 'EVENT_SET_SOURCE' ? { requesterMediaStream: event.requesterMediaStream } : {},
    ),
    resetRequesterMediaStream: assign({ requesterMediaStream: undefined }),
  },
}).createMachine({
  id: 'share-content-state',
  initial: 'NO_SOURCE',
  context: { requesterMediaStream: undefined },
  states: {
    NO_SOURCE: {
      entry: 'resetRequesterMediaStream',
      on: { EVENT_SET_SOURCE: { target: 'READY', actions: 'setRequesterMediaStream' } },
    },
    READY: {
      on: {
        EVENT_SET_SOURCE: { actions: 'setRequesterMediaStream' },
        EVENT_START_SHARING: 'STARTING',
        EVENT_RESET: 'NO_SOURCE',
      },
    },
    STARTING: { on: { EVENT_COMPLETE_SHARING_START: 'SHARING', EVENT_RESET: 'NO_SOURCE' } },
    SHARING: { on: { EVENT_SET_SOURCE: { actions: 'setRequesterMediaStream' }, EVENT_RESET: 'NO_SOURCE' } },
  },
});
