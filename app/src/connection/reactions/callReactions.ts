import { createFeatureLogger } from '@pelora/features';
import { watchReaction } from '@pelora/framework';
import { type CallEnd, isHangUp, sessionSelectors } from '@pelora/voxlane';

import { tellOnce } from '../../shared';
import { runCleanup } from '../failures';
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
 * Tells of each end of a call that nobody wanted, once: why the other side has ended or refused it, or that it was lost.
 * While a broken call is placed again nothing is told, only how that ends.
 */
export const CallTerminationReaction = defineReaction(
  (coreApi) => coreApi.connectionReactions?.callTermination,
  (port, { sip, own }) => {
    /** How far the call has come, if the user has placed it or it is up. Stays while it is placed again. */
    let progress: 'placed' | 'up' | undefined;
    // A connection that lasts for one call ends with it.
    const isPlacedAgain = () =>
      !sip.shouldDisconnectAfterCall &&
      sessionSelectors.selectIsCallReconnecting(sip.connector.sessionManager.getSnapshot());

    const explainRefusal = ({ cause, message }: CallEnd) => {
      const statusCode = message && 'status_code' in message ? message.status_code : undefined;
      if (cause === 'Incompatible SDP') port.showCallEndedFromServer();
      else if (statusCode === REQUEST_TIMEOUT) port.showNoAnswer();
      else port.showRemotePartyUnavailable();
    };
    const explain = (end: CallEnd, isRefused: boolean) => {
      const { originator, cause, disconnectCause, message } = end;
      logTermination('call is over', {
        originator,
        cause,
        disconnectCause,
        callId: message?.getHeader('Call-ID'),
        cseq: message?.getHeader('CSeq'),
        method: message?.method,
        statusCode: message && 'status_code' in message ? message.status_code : undefined,
      });
      if (disconnectCause) port.showDisconnectCause(disconnectCause);
      else if (isHangUp(end)) return;
      else if (isRefused) explainRefusal(end);
      // Whoever was just answering the call is told of this end, too.
      else if (progress === 'up') tellOnce(end, () => port.showCallLost());
      else if (progress === 'placed') port.showRemotePartyUnavailable();
    };
    const handleEnd = (end: CallEnd, isRefused: boolean) => {
      if (isPlacedAgain()) return;
      explain(end, isRefused);
      progress = undefined;
    };
    own(
      sip.subscribe('call:start-call', ({ answer }) => {
        if (!isPlacedAgain()) progress = answer ? undefined : 'placed';
      }),
    );
    own(sip.subscribe('call:accepted', () => (progress = 'up')));
    own(sip.subscribe('call:failed', (end) => handleEnd(end, end.originator === 'remote')));
    own(sip.subscribe('call:ended', (end) => handleEnd(end, false)));
    own(
      sip.subscribe('call-reconnect:terminal', () => {
        if (progress === 'up') port.showCallLost();
        else port.showRemotePartyUnavailable();
        progress = undefined;
      }),
    );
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
