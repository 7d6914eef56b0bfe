/*
 * Drives the availability from start to end, each reaction acting on the state that another has
 * brought about. The sync leads to AVAILABLE, which has the name registered; that leads to ACTIVE,
 * which starts the service. An error of the service leads back to the sync. They share nothing but
 * the model and the adapters.
 */
import { ReactionDisposers, StoreReaction, togglePredicateReaction } from '@pelora/framework';
import { createIntervalRequester } from '@pelora/timeout-requester';
import { reaction } from 'mobx';

import { executeAction } from '../../shared';
import type { AvailabilityContext, CheckChatAction, SetChatNameAction } from './actions';

type Context = AvailabilityContext & { executableActions: { checkChat: CheckChatAction; setName: SetChatNameAction } };

/** Asks again and again whether the chat is enabled, for as long as there can be one. After an error it begins anew. */
export class ChatSyncReaction extends StoreReaction<Context> {
  protected run() {
    const { coreApi, serverApi } = this.dependencies;
    const { checkChat } = this.executableActions;
    const requester = createIntervalRequester({
      requestInterval: coreApi.getRequestInterval(),
      isDontStopOnFail: true,
      request: () => executeAction(checkChat, undefined),
    });
    let offError: (() => void) | undefined;

    // Also cancels a check under way, so that its answer can't change the state after the stop.
    const stopSync = () => {
      this.debug('stopSync');
      requester.stop();
      checkChat.cancel();
      offError?.();
      this.instance.setNotSynced();
    };
    const startSync = () => {
      this.debug('startSync');
      // Stopping first removes the earlier error listener, so there is one at a time. It also
      // returns the state to NOT_SYNCED, which ends a running service before a new check can
      // activate it.
      stopSync();
      requester.start();
      offError = serverApi.onError((error) => {
        this.debug('chat error', error);
        startSync();
      });
    };

    // Fires at once with the present conference, and again when another one replaces it.
    this.addDisposer(coreApi.onAvailableToStartChat({ onAvailable: startSync, onNotAvailable: stopSync }));
    return stopSync;
  }
}

export class ChatModeratorReaction extends StoreReaction<Context> {
  protected run() {
    return reaction(this.dependencies.coreApi.hasModerator, (isModerator) => this.instance.setIsModerator(isModerator));
  }
}

/**
 * Leaving AVAILABLE cancels the registration, for example when a check finds the chat disabled
 * meanwhile.
 */
export class ChatSetNameReaction extends StoreReaction<Context> {
  protected run() {
    const { setName } = this.executableActions;
    const cancel = () => setName.cancel();
    this.addDisposer(
      togglePredicateReaction(
        () => this.instance.isAvailable,
        () => setName.execute(),
        cancel,
      ),
    );
    return cancel;
  }
}

/**
 * Runs the service while the chat is active or banned. It must go on during a ban, since the end
 * of the ban is reported by the service itself.
 */
export class ChatRunReaction extends StoreReaction<Context> {
  protected run() {
    const { serverApi } = this.dependencies;
    const subscriptions = new ReactionDisposers();
    const start = () => {
      serverApi.startChat();
      subscriptions.addDisposer(serverApi.onBan(() => this.instance.setBanned()));
      subscriptions.addDisposer(serverApi.onLiftBan(() => this.instance.setActive()));
    };
    const stop = () => {
      serverApi.stopChat();
      subscriptions.unsubscribe();
    };
    this.addDisposer(togglePredicateReaction(() => this.instance.isActivated, start, stop));
    return stop;
  }
}
