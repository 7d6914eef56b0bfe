import { actionOf, Store, StoreReaction } from '@pelora/framework';
import { autorun } from 'mobx';
import { applySnapshot, getSnapshot, type Instance, type SnapshotOut } from 'mobx-state-tree';

import type { ChatServerApi } from '../adapters/ChatServerApi';
import { buildPollMessage } from '../messages/content';
import { ChatMessageFormModel } from './formModels';
import { UnsentMessages } from './UnsentMessages';

export type ChatMessageFormStore = ReturnType<typeof createChatMessageFormStore>;
type FormDependencies = { serverApi: Pick<ChatServerApi, 'sendMessage'> };
type Unsent = {
  unsentMessages: UnsentMessages<string>;
  unsentPolls: UnsentMessages<SnapshotOut<typeof ChatMessageFormModel>['poll']>;
};
type Context = { instance: Instance<typeof ChatMessageFormModel>; dependencies: FormDependencies & Unsent };

const SendChatMessageAction = actionOf(
  ({ instance: { textMessage }, dependencies: { serverApi, unsentMessages } }: Context) => {
    void unsentMessages.keepUnlessTaken(textMessage.value, serverApi.sendMessage(textMessage.value));
    textMessage.resetValue();
  },
  ({ instance }) => instance.textMessage.getField().hasValid(),
);

const SendPollValidator = ({ instance }: Context) => instance.poll.canSubmit;

const SendPollAction = actionOf(({ instance: { poll }, dependencies: { serverApi, unsentPolls } }: Context) => {
  const text = buildPollMessage({ pollId: crypto.randomUUID(), ...poll.trimmedData, mode: poll.mode });
  void unsentPolls.keepUnlessTaken(getSnapshot(poll), serverApi.sendMessage(text));
  poll.reset();
}, SendPollValidator);

/** Puts what failed back where it was written, once that is empty. */
class RestoreUnsentReaction extends StoreReaction<Context> {
  protected run() {
    const { textMessage, poll } = this.instance;
    const { unsentMessages, unsentPolls } = this.dependencies;
    return autorun(() => {
      if (textMessage.value === '' && !unsentMessages.isEmpty) textMessage.setValue(unsentMessages.takeOldest() ?? '');
      if (poll.isBlank && !unsentPolls.isEmpty) applySnapshot(poll, unsentPolls.takeOldest());
    });
  }
}

/** The message and the poll that are being written. They outlive the form, which goes with each restart of the chat. */
export function createChatMessageFormStore({ serverApi }: FormDependencies) {
  const unsent: Unsent = { unsentMessages: new UnsentMessages(), unsentPolls: new UnsentMessages() };
  return new Store(() => ChatMessageFormModel.create(), {
    dependencies: { serverApi, ...unsent },
    executableActionFactories: { sendMessage: SendChatMessageAction, sendPoll: SendPollAction },
    reactions: [(context) => new RestoreUnsentReaction(context)],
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
          unsent.unsentMessages.forget();
          unsent.unsentPolls.forget();
          textMessage.resetValue();
          poll.reset();
        },
      };
    },
  }).getPublicAPI();
}
