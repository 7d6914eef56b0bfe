import { actionOf, Store, StoreReaction } from '@pelora/framework';
import { autorun } from 'mobx';
import type { Instance } from 'mobx-state-tree';

import type { ChatServerApi } from '../adapters/ChatServerApi';
import { buildPollMessage } from '../messages/content';
import type { UnsentMessage, UnsentMessages } from '../messages/UnsentMessages';
import { ChatMessageFormModel } from './formModels';

export type FormDependencies = { serverApi: Pick<ChatServerApi, 'sendMessage'>; unsentMessages: UnsentMessages };
export type ChatMessageFormStore = ReturnType<typeof createChatMessageFormStore>;
type Context = { instance: Instance<typeof ChatMessageFormModel>; dependencies: FormDependencies };

const SendChatMessageAction = actionOf(
  ({ instance: { textMessage }, dependencies: { serverApi, unsentMessages } }: Context) => {
    void unsentMessages.keepUnlessTaken(textMessage.value, serverApi.sendMessage(textMessage.value));
    textMessage.resetValue();
  },
  ({ instance }) => instance.textMessage.getField().hasValid(),
);

const SendPollValidator = ({ instance }: Context) => instance.poll.canSubmit;

const SendPollAction = actionOf(({ instance: { poll }, dependencies: { serverApi } }: Context) => {
  void serverApi.sendMessage(buildPollMessage({ pollId: crypto.randomUUID(), ...poll.trimmedData, mode: poll.mode }));
  poll.reset();
}, SendPollValidator);

/**
 * Puts a message that failed back into the empty input. It stays among the unsent until the user sends or changes it:
 * the very failure restarts the chat, and so ends this form.
 */
class RestoreUnsentMessageReaction extends StoreReaction<Context> {
  protected run() {
    const { textMessage } = this.instance;
    const { unsentMessages } = this.dependencies;
    let restored: UnsentMessage | undefined;
    return autorun(() => {
      if (restored && textMessage.value !== restored.text) {
        unsentMessages.remove(restored);
        restored = undefined;
      }
      const { oldest } = unsentMessages;
      if (textMessage.value !== '' || !oldest) return;
      restored = oldest;
      textMessage.setValue(oldest.text);
    });
  }
}

/** The message and the poll that are being written. */
export function createChatMessageFormStore(dependencies: FormDependencies) {
  return new Store(() => ChatMessageFormModel.create(), {
    dependencies,
    executableActionFactories: { sendMessage: SendChatMessageAction, sendPoll: SendPollAction },
    reactions: [(context) => new RestoreUnsentMessageReaction(context)],
    instanceToPublicAPI: ({ textMessage, poll }) => {
      const { optionFields, newOptionField, attemptCommitPollNewOptionFieldValue } = poll.optionsForm;
      return {
        getTextMessageField: () => textMessage.getField(),
        getPollQuestionField: () => poll._question.getField(),
        applyToTextMessageField: (text: string) => textMessage.setValue(textMessage.value + text),
        getPollOptions: (): readonly string[] => optionFields.options,
        getPollMode: () => poll.mode,
        getPollNewOptionFieldValue: () => newOptionField.trimmedValue,
        getTrimmedPollData: () => poll.trimmedData,
        canAddPollOption: () => optionFields.canAdd,
        canRemovePollOption: () => optionFields.canRemove,
        setPollMode: poll.setMode,
        attemptCommitPollNewOptionFieldValue,
        addPollOption: () => optionFields.add(),
        removePollOption: optionFields.remove,
        setPollOption: optionFields.set,
        resetPoll: poll.reset,
      };
    },
  }).getPublicAPI();
}
