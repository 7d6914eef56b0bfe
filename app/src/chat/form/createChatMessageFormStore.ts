import { actionOf, Store, StoreReaction } from '@pelora/framework';
import { autorun } from 'mobx';
import type { Instance } from 'mobx-state-tree';

import type { ChatServerApi } from '../adapters/ChatServerApi';
import { buildPollMessage } from '../messages/content';
import { ChatMessageFormModel } from './formModels';
import { UnsentMessages } from './UnsentMessages';

export type ChatMessageFormStore = ReturnType<typeof createChatMessageFormStore>;
type FormDependencies = { serverApi: Pick<ChatServerApi, 'sendMessage'> };
type Context = {
  instance: Instance<typeof ChatMessageFormModel>;
  dependencies: FormDependencies & { unsentMessages: UnsentMessages };
};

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

/** Puts a message that failed back into the input, once that is empty. */
class RestoreUnsentMessageReaction extends StoreReaction<Context> {
  protected run() {
    const { textMessage } = this.instance;
    const { unsentMessages } = this.dependencies;
    return autorun(() => {
      if (textMessage.value === '' && !unsentMessages.isEmpty) textMessage.setValue(unsentMessages.takeOldest() ?? '');
    });
  }
}

/** The message and the poll that are being written. They outlive the form, which goes with each restart of the chat. */
export function createChatMessageFormStore({ serverApi }: FormDependencies) {
  const unsentMessages = new UnsentMessages();
  return new Store(() => ChatMessageFormModel.create(), {
    dependencies: { serverApi, unsentMessages },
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
        forgetAll() {
          unsentMessages.forget();
          textMessage.resetValue();
          poll.reset();
        },
      };
    },
  }).getPublicAPI();
}
