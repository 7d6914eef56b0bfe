import type { DebugLogger } from '@pelora/features';

import { hasPurgatory } from '../tools/rooms';
import type { SipConnector } from './sipConnector';

/** What a caller can hear of the start of a call, and of its end. */
export type CallProgressHandlers<Target> = {
  onBeforeProgressCall?: (target: Target) => void;
  /** The call is up. Without a room yet, it counts as not waiting. */
  onSuccessProgressCall?: (progress: { isPurgatory: boolean }) => void;
  /** The server has put the call into the waiting room. */
  onEnterPurgatory?: () => void;
  /** Any other room. It may be known before the call is up. */
  onEnterConference?: (progress: { isSuccessProgressCall: boolean }) => void;
  onFailProgressCall?: () => void;
  /** The start is over, well or not. */
  onFinishProgressCall?: () => void;
  /** Only after a start that went well. */
  onEndedCall?: () => void;
};

/** Runs `startCall` and tells its caller what becomes of it. What `onSuccessProgressCall` throws counts as a failure. */
export async function followCall<Target>({
  connector,
  target,
  handlers,
  startCall,
  log,
}: {
  connector: Pick<SipConnector, 'on' | 'onceRace'>;
  target: Target;
  handlers: CallProgressHandlers<Target>;
  startCall: () => Promise<RTCPeerConnection>;
  log: DebugLogger;
}): Promise<RTCPeerConnection> {
  let room: string | undefined;
  let isSuccessProgressCall = false;
  log('subscribeEnterConference: onEnterConference');
  const stopListening = connector.on('api:enter-room', (entered) => {
    ({ room } = entered);
    log('enterRoom', { room, isSuccessProgressCall });
    if (hasPurgatory(room)) handlers.onEnterPurgatory?.();
    else handlers.onEnterConference?.({ isSuccessProgressCall });
  });
  try {
    log('onBeforeProgressCall');
    handlers.onBeforeProgressCall?.(target);
    const connection = await startCall();
    log('onSuccess');
    isSuccessProgressCall = true;
    handlers.onSuccessProgressCall?.({ isPurgatory: hasPurgatory(room) });
    connector.onceRace(['call:ended', 'call:failed'], () => {
      stopListening();
      handlers.onEndedCall?.();
    });
    return connection;
  } catch (error) {
    log('onFail');
    stopListening();
    handlers.onFailProgressCall?.();
    throw error;
  } finally {
    log('onFinish');
    handlers.onFinishProgressCall?.();
  }
}
