import { compareStructural } from 'mobx';

import { isCancelError } from '@pelora/async';
import { reactOnTrue, togglePredicateReaction, watchReaction } from '@pelora/framework';
import { BackoffRequester, TimeoutRequester } from '@pelora/timeout-requester';
import { msPerMinute, msPerSecond, noop } from '@pelora/utils';
import { isLoginRefused, isNotReadyForConnectionError } from '@pelora/voxlane';

import { defineReaction } from './defineReaction';

/**
 * In ms, before a new start. A call that is answered no longer rings before it begins, and whoever hangs up may call somebody
 * else at once.
 */
const PAUSE_AFTER_CALL = 3 * msPerSecond;

/**
 * Keeps the profile registered for as long as it is ready for that: the connection follows what the profile wants, once no
 * call is in the way. Where the connector gives up, the profile is loaded again now and then: the server may have given the
 * account a new password.
 */
export const AutoConnectReaction = defineReaction(
  (coreApi) => coreApi.connectionReactions?.autoConnect,
  (port, { model, sip, own }) => {
    /** What the profile wants to be connected with: nothing while it isn't ready. */
    const getWanted = () => {
      if (!port.isReadyForRegistration()) return undefined;
      const { identityNumber, registrationPassword } = port.getProfileCredentials();
      return identityNumber?.trim() && registrationPassword?.trim() ? port.getMutableConnectionFields() : undefined;
    };
    /** What the connection was made with, until it is stopped. */
    let connectedWith: object | undefined;

    const { call, connection } = model.statusesRoot;
    /** Up, in the waiting room, ringing on either side, or about to end, also while the connection is gone. */
    const hasCall = () => !call.isIdle() || model.incomingIsAvailable;
    /** A new start waits for any call, a stop for one that is up or being hung up: cut off, it would count as lost. */
    const hasToWait = () => (getWanted() ? hasCall() : model.isCallActive || call.isDisconnecting());

    /** Gives the connection what the profile wants. Where a call is in the way, its end asks again. */
    const settle = () => {
      const wanted = getWanted();
      if (hasToWait() || compareStructural(wanted, connectedWith)) return;
      const wasConnected = Boolean(connectedWith);
      connectedWith = wanted;
      if (!wanted) sip.stopAutoConnect().catch(noop);
      else if (wasConnected) sip.restartAutoConnect();
      else sip.startAutoConnect();
    };
    const pause = new TimeoutRequester();
    const settleAfterCall = () => (getWanted() ? pause.request(settle, PAUSE_AFTER_CALL) : settle());

    const recovery = new BackoffRequester(30 * msPerSecond, 5 * msPerMinute);
    const recoverLater = (error: unknown) =>
      recovery.request(() => {
        port.loadProfile();
        // A refused login would be refused again, and lock the account in the end. A new one registers by itself.
        if (isLoginRefused(error)) recoverLater(error);
        else sip.startAutoConnect();
      });

    /** What the connection was made with when it last came up. */
    let cameUpWith: object | undefined;
    /**
     * What the server says of the account reaches nobody who is away. It isn't asked at once: one that has just started may
     * still refuse, and would be asked by all clients together.
     */
    const followConnection = () => {
      recovery.reset();
      if (cameUpWith === connectedWith) recovery.request(() => port.loadProfile());
      cameUpWith = connectedWith;
    };

    const followProfile = () => {
      recovery.reset();
      if (getWanted() && hasCall()) sip.renewPassword();
      settle();
    };

    own(sip.subscribe('auto-connect:before-attempt', () => recovery.cancelRequest()));
    own(
      togglePredicateReaction(
        () => connection.isEstablished(),
        followConnection,
        () => recovery.cancelRequest(),
      ),
    );
    own(
      sip.subscribe('auto-connect:stop-attempts-by-error', (error) => {
        if (getWanted() && !isNotReadyForConnectionError(error) && !isCancelError(error)) recoverLater(error);
      }),
    );
    own(watchReaction(getWanted, followProfile, { compare: 'structural', fireImmediately: true }));
    own(reactOnTrue(() => !hasToWait(), settleAfterCall));
    own(() => {
      recovery.reset();
      pause.cancelRequest();
      if (connectedWith && !model.isCallActive) sip.stopAutoConnect().catch(noop);
    });
  },
);
