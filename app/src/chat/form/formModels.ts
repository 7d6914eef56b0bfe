import { createValidatedFieldModel } from '@pelora/framework';
import { requiredFieldRule } from '@pelora/validation-rules';
import { types } from 'mobx-state-tree';

import type { PollMode } from '../contracts';

export const MESSAGE_MAX_LENGTH = 500;
export const POLL_QUESTION_MAX_LENGTH = 100;
export const POLL_OPTION_MAX_LENGTH = 50;
export const POLL_MAX_OPTIONS = 5;
const DEFAULT_POLL_MODE: PollMode = 'multiple';
const MIN_OPTIONS = 2;

const createRequiredText = () =>
  createValidatedFieldModel(types.string, { initialValue: '', getRules: () => [requiredFieldRule] });
const createEmptyOptions = () => Array.from({ length: MIN_OPTIONS }, () => '');

const PollQuestionModel = createRequiredText();

const PollOptionsModel = types
  .model('PollOptions', { options: types.optional(types.array(types.string), createEmptyOptions) })
  .views((self) => ({
    get canAdd() {
      return self.options.length < POLL_MAX_OPTIONS;
    },
    get canRemove() {
      return self.options.length > MIN_OPTIONS;
    },
    get trimmedOptions() {
      return self.options.map((option) => option.trim()).filter(Boolean);
    },
  }))
  .actions((self) => ({
    set(index: number, text: string) {
      if (index >= 0 && index < self.options.length) self.options[index] = text;
    },
    add(text = '') {
      if (self.canAdd) self.options.push(text);
    },
    remove(index: number) {
      if (self.canRemove) self.options.replace(self.options.filter((_, position) => position !== index));
    },
    reset() {
      self.options.replace(createEmptyOptions());
    },
  }));

const PollNewOptionFieldModel = types
  .model('PollNewOptionField', { value: '' })
  .views((self) => ({
    get trimmedValue() {
      return self.value.trim();
    },
  }))
  .actions((self) => ({
    setValue(value: string) {
      self.value = value;
    },
  }));

const PollOptionsFormModel = types
  .model('PollOptionsForm', {
    optionFields: types.optional(PollOptionsModel, {}),
    newOptionField: types.optional(PollNewOptionFieldModel, {}),
  })
  .actions(({ optionFields, newOptionField }) => ({
    /** The first character that isn't blank makes a new answer. */
    attemptCommitPollNewOptionFieldValue(value: string) {
      newOptionField.setValue(value);
      if (!newOptionField.trimmedValue || !optionFields.canAdd) return;
      optionFields.add(newOptionField.trimmedValue);
      newOptionField.setValue('');
    },
    reset() {
      optionFields.reset();
      newOptionField.setValue('');
    },
  }));

const PollFormModel = types
  .model('PollForm', {
    _question: PollQuestionModel,
    optionsForm: types.optional(PollOptionsFormModel, {}),
    mode: types.optional(types.enumeration<PollMode>(['single', 'multiple']), DEFAULT_POLL_MODE),
  })
  .views((self) => ({
    get trimmedData() {
      return { question: self._question.value.trim(), options: self.optionsForm.optionFields.trimmedOptions };
    },
    get isBlank() {
      return this.trimmedData.question === '' && this.trimmedData.options.length === 0;
    },
    get canSubmit() {
      return this.trimmedData.question !== '' && this.trimmedData.options.length >= MIN_OPTIONS;
    },
  }))
  .actions((self) => ({
    setMode(mode: PollMode) {
      self.mode = mode;
    },
    reset() {
      self._question.resetValue();
      self.optionsForm.reset();
      self.mode = DEFAULT_POLL_MODE;
    },
  }));

export const ChatMessageFormModel = types.model('ChatMessageForm', {
  textMessage: createRequiredText(),
  poll: types.optional(PollFormModel, {}),
});
