import { compareStructural, when } from 'mobx';

import { isCancelError } from '@pelora/async';
import { watchReaction } from '@pelora/framework';
import { BackoffRequester } from '@pelora/timeout-requester';
import { msPerMinute, msPerSecond, noop } from '@pelora/utils';
import { isLoginRefused, isNotReadyForConnectionError } from '@pelora/voxlane';

import { watchWhile } from '../model/subscribers';
import { defineReaction } from './defineReaction';

/**
 * Keeps the profile registered for as long as it is ready for that. A call that is up puts off the stop, and a restart for a
 * changed profile: either would end it. Where the connector gives up, the profile is loaded again now and then: the server
 * may have given the account a new password.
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
    const start = () => {
      cancelStopWait();
      isStarted = true;
      const fields = port.getMutableConnectionFields();
      // A call outlasts a moment without the profile, but not a new start.
      if (!compareStructural(fields, connectedWith)) sip.startAutoConnect();
      connectedWith = fields;
      let cancelRestartWait: () => void = noop;
      const stopWatching = watchReaction(
        () => port.getMutableConnectionFields(),
        (changed) => {
          recovery.reset();
          cancelRestartWait();
          cancelRestartWait = when(
            () => !model.isCallActive,
            () => {
              if (!isReady()) return;
              connectedWith = changed;
              sip.restartAutoConnect();
            },
          );
        },
        { compare: 'structural' },
      );
      return () => {
        stopWatching();
        cancelRestartWait();
      };
    };
    const onLeave = () => {
      if (!isStarted) return;
      isStarted = false;
      recovery.reset();
      cancelStopWait = when(() => !model.isCallActive, stop);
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
