import type { CallSessionEvents } from '@pelora/telvon';

import type { DisconnectCause } from '../api/disconnectCause';
import { listNames } from './listNames';

type SessionEventPayloads = { [Name in Exclude<keyof CallSessionEvents, '_failed'>]: CallSessionEvents[Name][0] };

/** How a call ended. A failure found by the connector itself is "local" and brings a response of its own making. */
export type CallEnd = SessionEventPayloads['ended'] & { disconnectCause?: DisconnectCause };

/** The room's stream, and the presentation while the server offers one. */
export type RemoteStreams = { mainStream?: MediaStream; contentedStream?: MediaStream };

export type EffectiveQuality = 'low' | 'medium' | 'high';

/** What a spectator receives. */
export type RecvQuality = EffectiveQuality | 'auto';

export type CallEvents = Omit<SessionEventPayloads, 'ended' | 'failed'> & {
  ended: CallEnd;
  failed: CallEnd;
  /** `answer`: the other side called. */
  'start-call': { number: string; answer: boolean; extraHeaders?: readonly string[] };
  /** A local hang-up begins. */
  'end-call': undefined;
  'peerconnection:confirmed': RTCPeerConnection;
  'peerconnection:ontrack': RTCTrackEvent;
  'ended:fromserver': CallEnd;
  'call-status-changed': { isCallActive: boolean };
  'remote-tracks-changed': {
    streams: RemoteStreams;
    changeType: 'added' | 'removed';
    trackId: string;
    participantId: string;
  };
  'remote-streams-changed': { streams: RemoteStreams };
  'recv-session-started': undefined;
  'recv-session-ended': undefined;
  'recv-quality-changed': {
    previousQuality: RecvQuality;
    quality: RecvQuality;
    effectiveQuality: EffectiveQuality;
  };
};

export const CALL_EVENT_NAMES = listNames<CallEvents>()([
  'peerconnection',
  'connecting',
  'sending',
  'progress',
  'accepted',
  'confirmed',
  'ended',
  'failed',
  'hold',
  'unhold',
  'muted',
  'unmuted',
  'newInfo',
  'newDTMF',
  'reinvite',
  'update',
  'refer',
  'replaces',
  'sdp',
  'icecandidate',
  'getusermediafailed',
  'peerconnection:createofferfailed',
  'peerconnection:createanswerfailed',
  'peerconnection:setlocaldescriptionfailed',
  'peerconnection:setremotedescriptionfailed',
  'start-call',
  'end-call',
  'peerconnection:confirmed',
  'peerconnection:ontrack',
  'ended:fromserver',
  'call-status-changed',
  'remote-tracks-changed',
  'remote-streams-changed',
  'recv-session-started',
  'recv-session-ended',
  'recv-quality-changed',
]);
