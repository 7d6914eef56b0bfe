import { observable, runInAction, when } from 'mobx';

import { ReactionDisposers, reactOnTrue, togglePredicateReaction, watchReaction } from '@pelora/framework';
import { noop } from '@pelora/utils';

import { watchWhile } from '../model/subscribers';
import { defineReaction } from './defineReaction';

export const HideConnectionErrorsReaction = defineReaction(
  (coreApi) => coreApi.connectionReactions?.connectedErrors,
  (port, { model, own }) =>
    own(
      reactOnTrue(
        () => model.isFurtherConnected,
        () => port.hideConnectionErrors(),
      ),
    ),
);

export const UnstableConnectionReaction = defineReaction(
  (coreApi) => coreApi.connectionReactions?.unstableConnection,
  (port, { model, sip, own }) => {
    const isSignalingUnstable = observable.box(false);
    own(sip.subscribe('auto-connect:signaling-unstable', () => runInAction(() => isSignalingUnstable.set(true))));
    own(sip.subscribe('auto-connect:signaling-restored', () => runInAction(() => isSignalingUnstable.set(false))));
    own(
      togglePredicateReaction(
        () => model.isCallOrPurgatory && (isSignalingUnstable.get() || !model.statusesRoot.connection.isEstablished()),
        () => port.show(),
        () => port.hide(),
      ),
    );
    own(() => port.hide());
  },
);

/** What has become of the account on the server is told after the call, so as not to disturb it. */
export const AccountChangesReaction = defineReaction(
  (coreApi) => coreApi.connectionReactions?.account,
  (port, { model, sip, coreApi, own, isAlive }) => {
    // Anybody can send this command through the server, so only a refused login proves it.
    const announceDeletion = async () => {
      if (!(await port.hasRefusedLogin()) || !isAlive()) return;
      port.showAccountDeletedFromServer();
      port.resetEnteredPassword();
      port.onAccountDeletedFromServer?.();
    };
    const watchAccountChanges = () => {
      const subscriptions = new ReactionDisposers();
      const announceWhen = (
        name: 'api:account:changed' | 'api:account:deleted',
        isDue: () => boolean,
        announce: () => void,
      ) => {
        let cancelWait: () => void = noop;
        subscriptions.addDisposer(() => cancelWait());
        subscriptions.addDisposer(
          sip.subscribe(name, () => {
            cancelWait();
            cancelWait = when(isDue, announce);
          }),
        );
      };
      announceWhen(
        'api:account:changed',
        () => !model.isCallActive,
        () => port.showCredentialsChangedFromServer(),
      );
      announceWhen(
        'api:account:deleted',
        () => coreApi.getCallContext().isScreencast === true || !model.isCallActive,
        () => void announceDeletion(),
      );
      return () => subscriptions.unsubscribe();
    };

    own(watchWhile(() => !model.isOutOfCall, watchAccountChanges, { fireImmediately: true }));
    own(
      watchReaction(
        () => ({ isConnecting: model.isConnecting, isConnected: model.isConnected }),
        ({ isConnected }, previous) => isConnected && previous?.isConnecting && port.hideConnectionErrors(),
        { compare: 'shallow' },
      ),
    );
  },
);
