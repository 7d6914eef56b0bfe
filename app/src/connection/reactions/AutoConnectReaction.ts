import { when } from 'mobx';

import { watchReaction } from '@pelora/framework';
import { noop } from '@pelora/utils';

import { watchWhile } from '../model/subscribers';
import { defineReaction } from './defineReaction';

/** Keeps the profile registered for as long as it is ready for that. A call that is up puts off the stop. */
export const AutoConnectReaction = defineReaction(
  (coreApi) => coreApi.connectionReactions?.autoConnect,
  (port, { model, sip, own }) => {
    let isStarted = false;
    let cancelStopWait: () => void = noop;
    const stop = () => void sip.stopAutoConnect().catch(noop);

    const isReady = () => {
      if (!port.isReadyForRegistration()) return false;
      const { identityNumber, registrationPassword } = port.getProfileCredentials();
      return Boolean(identityNumber?.trim() && registrationPassword?.trim());
    };
    const start = () => {
      cancelStopWait();
      isStarted = true;
      sip.startAutoConnect();
      return watchReaction(
        () => port.getMutableConnectionFields(),
        () => isReady() && sip.restartAutoConnect(),
        { compare: 'structural' },
      );
    };
    const onLeave = () => {
      if (!isStarted) return;
      isStarted = false;
      cancelStopWait = when(() => !model.isCallActive, stop);
    };

    own(watchWhile(isReady, start, { onLeave, fireImmediately: true }));
    own(() => {
      cancelStopWait();
      if (isStarted && !model.isCallActive) stop();
    });
  },
);
