import type { AbortableRequest } from '@pelora/async';
import { ActionProgressModel, AsyncExecutableAction, Store } from '@pelora/framework';
import { type Instance, types } from 'mobx-state-tree';

import type { ChatCoreApi } from '../adapters/ChatCoreApi';
import type { ChatServerApi } from '../adapters/ChatServerApi';

export type SettingsDependencies = {
  serverApi: Pick<ChatServerApi, 'enableChat' | 'disableChat' | 'clearChat' | 'hasAbortedError'>;
  coreApi: Pick<ChatCoreApi, 'hideAllNotifications' | `showErrorFailedTo${'Enable' | 'Disable' | 'Clear'}Chat`> & {
    chatEnabled: () => void;
    chatDisabled: () => void;
  };
};
export type ChatSettingsStore = ReturnType<typeof createChatSettingsStore>;

const progress = types.optional(ActionProgressModel, {});
const ChatSettingsModel = types.model('ChatSettings', { enable: progress, disable: progress, clear: progress });

type Context = { instance: Instance<typeof ChatSettingsModel>; dependencies: SettingsDependencies };
type Command = {
  mark: 'enable' | 'disable' | 'clear';
  request: () => AbortableRequest<unknown>;
  onSuccess?: () => void;
  showError: () => void;
};

class ChatSettingsAction extends AsyncExecutableAction<Context, void, unknown> {
  constructor(
    context: Context,
    private readonly command: Command,
  ) {
    super(context);
  }

  protected override beforeRun(): void {
    this.dependencies.coreApi.hideAllNotifications();
    this.instance[this.command.mark].startAction();
  }

  protected run() {
    return this.command.request();
  }

  protected override handleSuccessAction(): void {
    this.command.onSuccess?.();
  }

  protected override handleErrorAction(error: unknown): void {
    if (!this.dependencies.serverApi.hasAbortedError(error)) this.command.showError();
  }

  protected override handleFinallyAction(): void {
    // The store may have ended while the question was open.
    this.instance[this.command.mark]?.endAction();
  }
}

/** What a moderator can do to a chat. */
export function createChatSettingsStore(dependencies: SettingsDependencies) {
  const { serverApi, coreApi } = dependencies;
  const actionFor = (command: Command) => (context: Context) => new ChatSettingsAction(context, command);
  return new Store(() => ChatSettingsModel.create(), {
    dependencies,
    executableActionFactories: {
      enableChat: actionFor({
        mark: 'enable',
        request: serverApi.enableChat,
        onSuccess: coreApi.chatEnabled,
        showError: coreApi.showErrorFailedToEnableChat,
      }),
      disableChat: actionFor({
        mark: 'disable',
        request: serverApi.disableChat,
        onSuccess: coreApi.chatDisabled,
        showError: coreApi.showErrorFailedToDisableChat,
      }),
      clearChat: actionFor({
        mark: 'clear',
        request: serverApi.clearChat,
        showError: coreApi.showErrorFailedToClearChat,
      }),
    },
    reactions: [],
    instanceToPublicAPI: (model) => ({
      hasEnableChatInProgress: () => model.enable.isActionInProgress,
      hasDisableChatInProgress: () => model.disable.isActionInProgress,
      hasClearChatInProgress: () => model.clear.isActionInProgress,
    }),
  }).getPublicAPI();
}
