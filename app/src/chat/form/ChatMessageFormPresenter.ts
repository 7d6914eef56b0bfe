import { StaticPropsViewBuilder } from '@pelora/framework';
import { type MessageDescriptor, uiMessagesDescriptors as texts } from '@pelora/translations';
import { VALIDATION_ERROR_CODE } from '@pelora/validation-rules';

import type { ChatMessageFormStore } from './createChatMessageFormStore';

export type FormFields = ReturnType<ChatMessageFormPresenter['createFields']>;
export type MessageFormProps = ReturnType<ChatMessageFormPresenter['createPropsView']>;

const pollFieldErrorText = (code: string) =>
  code === VALIDATION_ERROR_CODE.FIELD_IS_REQUIRED ? texts.fieldIsRequired : texts.unknownError;

export class ChatMessageFormPresenter extends StaticPropsViewBuilder<ChatMessageFormStore, MessageDescriptor> {
  override getFormattedError(code: string | undefined): MessageDescriptor | undefined {
    return code === undefined ? undefined : pollFieldErrorText(code);
  }

  override createFields() {
    const { state, executableActions } = this.store;
    const textMessage = this.parseFormFieldToPropsView(state.getTextMessageField());
    const question = this.parseFormFieldToPropsView(state.getPollQuestionField());
    return {
      ...state,
      getTextMessageField: () => textMessage,
      getPollQuestionField: () => question,
      hasDisabledSubmitPoll: () => !executableActions.sendPoll.canExecute(),
    };
  }

  createPropsView() {
    const { sendMessage, sendPoll } = this.store.executableActions;
    return {
      getFields: (): FormFields => this.getFields(),
      onSendMessage: () => sendMessage.execute(),
      onSendPoll: () => sendPoll.execute(),
    };
  }
}
