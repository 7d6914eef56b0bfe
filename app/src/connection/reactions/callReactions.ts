import { createFeatureLogger } from '@pelora/features';
import { watchReaction } from '@pelora/framework';
import type { CallEnd } from '@pelora/voxlane';

import { hasCallerGivenUp, runCleanup } from '../failures';
import { subscribeParticipantRole, subscribeSpectatorRole, watchWhile } from '../model/subscribers';
import { defineReaction } from './defineReaction';

const logDisconnect = createFeatureLogger('DisconnectAfterEndCall');
const logTermination = createFeatureLogger('CallTerminationReaction');

const REQUEST_TIMEOUT = 408;

/** Only moves during the call count, not the role that it begins with. */
export const RoleChangeReaction = defineReaction(
  (coreApi) => coreApi.connectionReactions?.role,
  (port, { model, own }) => {
    const mute = () => {
      port.muteAudioFromUser();
      port.muteVideoFromUser();
    };
    const watchRole = () => {
      const stops = [
        subscribeParticipantRole(model, () => port.onPromotedToParticipant()),
        subscribeSpectatorRole(model, mute),
      ];
      return () => runCleanup(...stops);
    };
    own(watchWhile(() => model.isCallInProgress, watchRole));
  },
);

/** On a connection that lasts for one call, this is also what keeps a broken call from being placed again. */
export const DisconnectAfterEndCall = defineReaction(
  (coreApi) => coreApi,
  ({ connectionReactions }, { sip, temporaryCallService, own }) => {
    const handleEnd = () => {
      const handled = sip.shouldDisconnectAfterCall
        ? temporaryCallService.disconnect()
        : connectionReactions?.callLifecycle?.onCallEndedOrFailed();
      handled?.catch(logDisconnect);
    };
    own(sip.subscribe('call:ended', handleEnd));
    own(sip.subscribe('call:failed', handleEnd));
  },
);

/**
 * Says why the other side has ended a call, and that a broken one is lost once it isn't placed again any more. An end that
 * came from this side needs no word.
 */
export const CallTerminationReaction = defineReaction(
  (coreApi) => coreApi.connectionReactions?.callTermination,
  (port, { sip, own }) => {
    /** Then another attempt may follow, and it is told only how they end. */
    const isPlacedAgain = () => sip.connector.callReconnectManager.state === 'attempting';
    const explain = (end: CallEnd, hasFailed: boolean) => {
      const { originator, cause, disconnectCause, message } = end;
      if (originator !== 'remote') return;
      const statusCode = message && 'status_code' in message ? message.status_code : undefined;
      logTermination('call is over', {
        originator,
        cause,
        disconnectCause,
        callId: message?.getHeader('Call-ID'),
        cseq: message?.getHeader('CSeq'),
        method: message?.method,
        statusCode,
      });
      if (disconnectCause) {
        port.showDisconnectCause(disconnectCause);
      } else if (hasFailed && !hasCallerGivenUp(end) && !isPlacedAgain()) {
        if (cause === 'Incompatible SDP') port.showCallEndedFromServer();
        else if (statusCode === REQUEST_TIMEOUT) port.showNoAnswer();
        else port.showRemotePartyUnavailable();
      }
    };
    own(sip.subscribe('call:failed', (end) => explain(end, true)));
    own(sip.subscribe('call:ended', (end) => explain(end, false)));
    own(sip.subscribe('call-reconnect:terminal', () => port.showCallLost()));
    if (!sip.shouldDisconnectAfterCall) return;
    // There, a call that was up and breaks isn't placed again.
    let isBroken = false;
    own(sip.subscribe('call-reconnect:armed', () => (isBroken = false)));
    own(sip.subscribe('call-reconnect:failure-detected', () => (isBroken = true)));
    own(sip.subscribe('call:ended', () => isBroken && port.showCallLost()));
  },
);

/** Shown anew in each room for as long as the interpreter has no channel of her own. */
export const InterpreterErrorReaction = defineReaction(
  (coreApi) => coreApi.mediaPlatform?.interpreterError,
  (port, { model, own }) =>
    own(
      watchReaction(
        () => ({
          room: model.room,
          isAvailableToShowError:
            model.isCallActive && port.isInterpreter() && port.hasAvailableChannels() && !port.hasPrivateAudioChannel(),
        }),
        ({ isAvailableToShowError }) => {
          port.hideCallErrors();
          if (isAvailableToShowError) port.showInterpreterMustBeParticipant();
        },
        { compare: 'shallow' },
      ),
    ),
);

/** Entering the room reports nothing; only a change of the call type in it does. */
export const LicenseChangeReaction = defineReaction(
  (coreApi) => coreApi.effects,
  (effects, { model, own }) => {
    const { call, callSession } = model.statusesRoot;
    const watchLicense = () =>
      watchReaction(
        () => callSession.license,
        (license) => effects.onLicenseChanged({ ...callSession.callTypes, license }),
      );
    own(watchWhile(call.isInRoom, watchLicense));
  },
);
