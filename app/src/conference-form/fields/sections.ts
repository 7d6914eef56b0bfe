/*
 * Defines the form's sections for identity, start, email and settings, each wrapped so that it can
 * remember a state and return to it. Text is cleaned by the prepare function given to its field,
 * and rules are attached in `afterCreate`, some of them resting while their field has no use. The
 * start section holds a nested schedule model and passes state and validity through to it.
 */
import { createFieldsModel, withRememberedState } from '@pelora/framework';
import { formatDigitsOnly, removeDeprecatedSymbols } from '@pelora/utils';
import { createMaxLengthRule, emailRule, requiredFieldRule } from '@pelora/validation-rules';
import { types } from 'mobx-state-tree';

import { CONFERENCE_PIN_MAX_LENGTH, CONFERENCE_TEXT_FORBIDDEN_SYMBOLS } from '../limits';
import { ConferenceScheduleFields } from '../schedule/ConferenceScheduleFields';
import type { ConferenceSchedule } from '../schedule/values';
import { ConferenceFormErrors } from './errors';
import { flagField, textField, validate } from './fieldKinds';

const dropForbiddenSymbols = (text: string) => removeDeprecatedSymbols(text, CONFERENCE_TEXT_FORBIDDEN_SYMBOLS);

/**
 * An empty PIN passes the first rule. '0123' is refused for its leading zero, and the length limit
 * is 15.
 */
const pinRules = [
  (pin: string) => (pin.startsWith('0') ? ConferenceFormErrors.PIN_SHOULD_NOT_START_WITH_ZERO : undefined),
  createMaxLengthRule({ maxLength: CONFERENCE_PIN_MAX_LENGTH, errorText: ConferenceFormErrors.PIN_IS_TOO_LONG }),
];

export const ConferenceIdentityFields = withRememberedState(
  createFieldsModel({
    name: textField('', dropForbiddenSymbols),
    description: textField('', dropForbiddenSymbols),
    pin: textField('', formatDigitsOnly),
  }).actions((self) => ({
    afterCreate() {
      validate(self, self.name, [requiredFieldRule]);
      // A disabled PIN is not checked, so it cannot hold up the form while it is out of use.
      validate(self, self.pin, pinRules, () => !self.pin.disabled);
    },
  })),
);

type StartState = { isPermanentConference: boolean; isStartImmediately: boolean; schedule: ConferenceSchedule };

export const ConferenceStartFields = withRememberedState(
  types
    .model('ConferenceStartFields', {
      isPermanentConference: flagField(),
      isStartImmediately: flagField(),
      schedule: types.optional(ConferenceScheduleFields, {}),
    })
    .views((self) => ({
      // Written by hand because the schedule is a model with a state of its own and not a single
      // field. `setCurrentState` must cover the same three keys, or a reset would leave one
      // behind.
      get currentState(): StartState {
        return {
          isPermanentConference: self.isPermanentConference.value,
          isStartImmediately: self.isStartImmediately.value,
          schedule: self.schedule.currentState,
        };
      },
      // The two flags have no rules, so the schedule alone decides.
      hasValid: () => self.schedule.hasValid(),
    }))
    .actions((self) => ({
      setCurrentState(state: StartState) {
        self.isPermanentConference.setValue(state.isPermanentConference);
        self.isStartImmediately.setValue(state.isStartImmediately);
        self.schedule.setCurrentState(state.schedule);
      },
    })),
);

/**
 * Empty pieces are dropped: 'one, , two,' gives 'one' and 'two', and an empty text gives an empty
 * list.
 */
export const splitEmails = (text: string): string[] =>
  text
    .split(',')
    .map((address) => address.trim())
    .filter(Boolean);

/**
 * One bad address fails the whole text. An empty list has nothing to fail, so inviting nobody by
 * email is valid.
 */
const invitedEmailsRule = (text: string) =>
  splitEmails(text).some((address) => emailRule(address)) ? ConferenceFormErrors.INVITED_EMAILS_INVALID : undefined;

export const ConferenceEmailFields = withRememberedState(
  createFieldsModel({
    isNotifyByEmail: flagField(),
    organizerEmail: textField(),
    invitedEmails: textField(),
  }).actions((self) => ({
    afterCreate() {
      // Both address fields are checked only while notifying is switched on.
      validate(self, self.organizerEmail, [emailRule], () => self.isNotifyByEmail.value);
      validate(self, self.invitedEmails, [invitedEmailsRule], () => self.isNotifyByEmail.value);
    },
  })),
);

/**
 * No field here has a rule. The lecturer layout is the one flag that begins switched on.
 */
export const ConferenceFormSettingsFields = withRememberedState(
  createFieldsModel({
    isOpenConference: flagField(),
    isCustomLayoutLecturer: flagField(true),
    isShowParticipantsWithoutVideo: flagField(),
    isMicOffOnEntry: flagField(),
    isShowParticipantLabels: flagField(),
    isAllowRequestWord: flagField(),
    isAllowReactions: flagField(),
    isAllowWhiteboard: flagField(),
    isEnableChat: flagField(),
    isEnableRecording: flagField(),
    isEnableRecordingProtocols: flagField(),
  }),
);
