import { compareStructural, reaction, when } from 'mobx';

import { isCancelError } from '@pelora/async';
import { watchReaction } from '@pelora/framework';
import { BackoffRequester } from '@pelora/timeout-requester';
import { msPerMinute, msPerSecond, noop } from '@pelora/utils';
import { isLoginRefused, isNotReadyForConnectionError } from '@pelora/voxlane';

import { watchWhile } from '../model/subscribers';
import { defineReaction } from './defineReaction';

/** In ms. A call that is answered no longer rings before it begins, and whoever hangs up may call somebody else at once. */
const PAUSE_AFTER_CALL = 3 * msPerSecond;

/**
 * Keeps the profile registered for as long as it is ready for that. A call that is up puts off the stop, and any call the
 * new start for a changed profile: either would end it. Where the connector gives up, the profile is loaded again now and
 * then: the server may have given the account a new password.
 */
export const AutoConnectReaction = defineReaction(
  (coreApi) => coreApi.connectionReactions?.autoConnect,
  (port, { model, sip, own }) => {
    let isStarted = false;
    let cancelStopWait: () => void = noop;
    /** What the connection was made with, until it is stopped. */
    let connectedWith: object | undefined;
    const stop = () => {
      connectedWith = undefined;
      sip.stopAutoConnect().catch(noop);
    };
    const recovery = new BackoffRequester(30 * msPerSecond, 5 * msPerMinute);
    const recoverLater = (error: unknown) =>
      recovery.request(() => {
        port.loadProfile();
        // A refused login would be refused again, and lock the account in the end. A new one registers by itself.
        if (isLoginRefused(error)) recoverLater(error);
        else sip.startAutoConnect();
      });

    const isReady = () => {
      if (!port.isReadyForRegistration()) return false;
      const { identityNumber, registrationPassword } = port.getProfileCredentials();
      return Boolean(identityNumber?.trim() && registrationPassword?.trim());
    };
    const { call } = model.statusesRoot;
    /** Up, in the waiting room, ringing on either side, or about to end, also while the connection is gone. */
    const hasCall = () => !call.isIdle() || model.incomingIsAvailable;
    let cancelConnectWait: () => void = noop;
    const connectAfterCall = (connect: () => void) => {
      cancelConnectWait();
      if (hasCall() && isReady()) sip.renewPassword();
      cancelConnectWait = reaction(
        hasCall,
        (isInCall, _, wait) => {
          if (isInCall) return;
          wait.dispose();
          if (!isReady()) return;
          connectedWith = port.getMutableConnectionFields();
          connect();
        },
        { fireImmediately: true, delay: PAUSE_AFTER_CALL },
      );
    };
    const start = () => {
      cancelStopWait();
      isStarted = true;
      // The profile may have been gone for a moment only.
      if (!compareStructural(port.getMutableConnectionFields(), connectedWith))
        connectAfterCall(() => sip.startAutoConnect());
      const stopWatching = watchReaction(
        () => port.getMutableConnectionFields(),
        () => {
          recovery.reset();
          connectAfterCall(() => sip.restartAutoConnect());
        },
        { compare: 'structural' },
      );
      return () => {
        stopWatching();
        cancelConnectWait();
      };
    };
    const onLeave = () => {
      if (!isStarted) return;
      isStarted = false;
      recovery.reset();
      // While the user hangs up, the call needs its connection: without one it would count as lost.
      cancelStopWait = when(() => !model.isCallActive && !call.isDisconnecting(), stop);
    };

    own(sip.subscribe('auto-connect:before-attempt', () => recovery.cancelRequest()));
    own(sip.subscribe('auto-connect:success', () => recovery.reset()));
    own(
      sip.subscribe('auto-connect:stop-attempts-by-error', (error) => {
        if (isStarted && !isNotReadyForConnectionError(error) && !isCancelError(error)) recoverLater(error);
      }),
    );
    own(watchWhile(isReady, start, { onLeave, fireImmediately: true }));
    own(() => {
      recovery.reset();
      cancelStopWait();
      if (isStarted && !model.isCallActive) stop();
    });
  },
);
