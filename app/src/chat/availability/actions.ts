/*
 * Holds the two requests that carry a chat from unknown to active. The check says whether the chat
 * is enabled, and AVAILABLE is then the sign to register the user's name, whose success makes the
 * chat active.
 */
import { AsyncExecutableAction } from '@pelora/framework';
import type { Instance } from 'mobx-state-tree';

import type { ChatCoreApi } from '../adapters/ChatCoreApi';
import type { ChatServerApi } from '../adapters/ChatServerApi';
import type { ChatAvailabilityModel } from './ChatAvailabilityModel';

export type ChatAdapters = { serverApi: ChatServerApi; coreApi: ChatCoreApi };
export type AvailabilityContext = { instance: Instance<typeof ChatAvailabilityModel>; dependencies: ChatAdapters };

const CHAT_NAME_MAX_LENGTH = 120;

export class CheckChatAction extends AsyncExecutableAction<AvailabilityContext, void, boolean> {
  /**
   * Takes effect only from NOT_SYNCED; later checks leave an active or banned chat as it is.
   */
  protected override beforeRun(): void {
    this.instance.setSyncInProgress();
  }

  protected run() {
    return this.dependencies.serverApi.requestCheckChat();
  }

  protected override handleSuccessAction(isEnabled: boolean): void {
    if (isEnabled) this.instance.setAvailable();
    else this.instance.setNotAvailable();
  }
}

export class SetChatNameAction extends AsyncExecutableAction<AvailabilityContext, void, unknown> {
  protected run() {
    const { coreApi, serverApi } = this.dependencies;
    // A name of 150 characters is sent as its first 120. A missing name becomes an empty one,
    // which `requestSetName` rejects, so the chat ends as not available.
    return serverApi.requestSetName((coreApi.getName() ?? '').slice(0, CHAT_NAME_MAX_LENGTH));
  }

  protected override handleSuccessAction(): void {
    this.instance.setActive();
  }

  /**
   * A cancelled request is no failure: the state is left to whoever cancelled it.
   */
  protected override handleErrorAction(error: unknown): void {
    if (!this.dependencies.serverApi.hasAbortedError(error)) this.instance.setNotAvailable();
  }
}
