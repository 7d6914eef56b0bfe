/*
 * Keeps the state of one opened settings dialog: the form's values, a snapshot of them as loaded,
 * and the state of the request machine. Filling the form from the server's record takes the
 * snapshot, and the difference between the two decides what may be saved and what is sent. The
 * stop time is tied to the shutdown switch: turning it on proposes a time if there is none ahead,
 * and turning it off takes the proposal back. The outer model adds loading and comparison to the
 * inner one, which knows only values and their errors.
 */
import { createOptionalFieldModel, initialSnapshot, pickChanges, takeEvent } from '@pelora/framework';
import { formatDigitsOnly, msPerHour, msPerMinute, msPerSecond, removeDeprecatedSymbols } from '@pelora/utils';
import type { ConferenceRecord } from '@pelora/vcs-api';
import { addDisposer, type Instance, types } from 'mobx-state-tree';

import { CONFERENCE_TEXT_FORBIDDEN_SYMBOLS } from '../../conference-form';
import { ConferenceSettingsFlags } from './ConferenceSettingsFlags';
import { type ConferenceSettingsEvent, conferenceSettingsMachine } from './machine';
import { startValidation } from './validation';

export const STOP_TIME_STEP_MINUTES = 5;

/** The first mark of five minutes that is an hour ahead, in seconds. */
function proposeStopTime(): number {
  const step = STOP_TIME_STEP_MINUTES * msPerMinute;
  // Rounds up to the step and returns seconds: at 00:31:20 an hour ahead is 01:31:20, which gives
  // 01:35:00.
  return (Math.ceil((Date.now() + msPerHour) / step) * step) / msPerSecond;
}

const ValuesModel = types
  .model('ConferenceSettingsModel', {
    active: false,
    temporary: false,
    isScheduled: false,
    settings: types.optional(ConferenceSettingsFlags, {}),
    fieldPin: createOptionalFieldModel(types.string, { initialValue: '' }),
    fieldDescription: createOptionalFieldModel(types.string, { initialValue: '' }),
    /** In seconds since the epoch. */
    fieldStopTime: createOptionalFieldModel(types.number, { initialValue: 0 }),
  })
  .views((self) => ({
    get pin() {
      return self.fieldPin.value;
    },
    get description() {
      return self.fieldDescription.value;
    },
    get stopTime() {
      return self.fieldStopTime.value;
    },
    get errorPin() {
      return self.fieldPin.error?.value;
    },
    get errorDescription() {
      return self.fieldDescription.error?.value;
    },
    get isClientErrorPin() {
      return self.fieldPin.isClientError;
    },
    get isActive() {
      return self.active;
    },
    get isTemporary() {
      return self.temporary;
    },
    get isAvailableStopTime() {
      // A stop time counts only for a running conference that is set to end.
      return self.active && self.settings.shutdown;
    },
    get isNotStartedScheduleConference() {
      return !self.active && self.temporary && self.isScheduled;
    },
  }))
  .views((self) => ({
    /** All that the user can change. */
    get values() {
      // Builds a plain object on each computation, so a stored result stays as it was when the
      // model changes later. A new setting must be added here, or its changes are neither noticed
      // nor sent.
      const { openConference, shutdown, showSelfVideo, partsWithoutVideo, displayWatermark } = self.settings;
      const flags = { openConference, shutdown, showSelfVideo, partsWithoutVideo, displayWatermark };
      return { ...flags, pin: self.pin, description: self.description, stopTime: self.stopTime };
    },
    get isFilled() {
      return self.description !== '';
    },
    get isExistErrors() {
      return self.errorPin !== undefined || self.errorDescription !== undefined;
    },
  }))
  .actions((self) => ({
    afterCreate() {
      // Ties the validation to the model's life, so it ends when the model is destroyed.
      addDisposer(self, startValidation(self.fieldPin, self.fieldDescription));
    },
    // Letters and dashes are dropped before the value is stored: 12a3-4 becomes 1234.
    setPin: (text: string) => self.fieldPin.setValue(formatDigitsOnly(text)),
    setDescription: (text: string) =>
      self.fieldDescription.setValue(removeDeprecatedSymbols(text, CONFERENCE_TEXT_FORBIDDEN_SYMBOLS)),
    setStopTime: (seconds: number) => self.fieldStopTime.setValue(seconds),
    setServerErrorPin: (messageId: string) => self.fieldPin.setServerError(messageId),
    setActive(isActive: boolean) {
      self.active = isActive;
    },
    setTemporary(isTemporary: boolean) {
      self.temporary = isTemporary;
    },
  }));

/** One opening of the settings dialog. */
export const ConferenceSettingsModel = ValuesModel.volatile((self) => ({
  state: initialSnapshot(conferenceSettingsMachine),
  /** The values as they were loaded, but for those that the server may have replaced since. */
  snapshot: undefined as Partial<typeof self.values> | undefined,
}))
  .views((self) => ({
    get isValid() {
      // An empty description makes the form invalid, whereas an empty PIN is allowed.
      return self.isFilled && !self.isExistErrors;
    },
    get isInitialLoading() {
      return self.state.matches('INITIAL_LOADING');
    },
    get isRequestLoading() {
      return self.state.matches('REQUEST_LOADING');
    },
    get isFail() {
      return self.state.matches('FAIL');
    },
    get isSuccess() {
      return self.state.matches('SUCCESS');
    },
    /** What the user has changed. The rest may have been changed by others since it was loaded. */
    get changes(): Partial<typeof self.values> {
      // Before the load there is no snapshot and so no changes, which keeps saving disabled.
      return self.snapshot ? pickChanges(self.values, self.snapshot) : {};
    },
  }))
  .views((self) => ({
    hasInitialConferenceSettings: () => Object.keys(self.changes).length === 0,
  }))
  .views((self) => ({
    get isInvalidOrInitialState() {
      return !self.isValid || self.hasInitialConferenceSettings();
    },
  }))
  .actions((self) => {
    // Remembers the last proposal, to tell it from a time that the user chose.
    let proposedStopTime: number | undefined;
    const send = (type: ConferenceSettingsEvent) => {
      self.state = takeEvent(conferenceSettingsMachine, self.state, { type });
    };
    /** One that has passed would end the conference at once. */
    function renewPassedStopTime() {
      // A stop time of 0, meaning none, counts as passed too, so it is replaced by a proposal.
      if (self.stopTime * msPerSecond > Date.now()) return;
      proposedStopTime = proposeStopTime();
      self.setStopTime(proposedStopTime);
    }
    return {
      renewPassedStopTime,
      setInitialLoading: () => send('EVENT_SET_INITIAL_LOADING'),
      setRequestLoading: () => send('EVENT_SET_REQUEST_LOADING'),
      setSuccess: () => send('EVENT_SET_SUCCESS'),
      setFail: () => send('EVENT_SET_FAIL'),
      /** The stop time that is proposed goes with the switch. */
      setShutdown(isOn: boolean) {
        self.settings.setShutdown(isOn);
        if (isOn) renewPassedStopTime();
        else if (self.stopTime === proposedStopTime) self.setStopTime(self.snapshot?.stopTime ?? 0);
      },
      /** Nobody knows whether the server has stored them: from now on they are sent whatever they are. */
      forgetLoadedValues(sent: object) {
        // Dropping a name makes its value count as changed. If openConference was sent as false
        // and the answer was lost, going back to true can still be saved.
        const kept = Object.entries(self.snapshot ?? {}).filter(([name]) => !(name in sent));
        self.snapshot = Object.fromEntries(kept);
      },
      fillAndSaveSnapshotAndSetSuccess(record: ConferenceRecord) {
        self.setPin(String(record.settings.pin ?? ''));
        self.setDescription(record.description);
        self.setActive(record.active);
        self.setTemporary(record.temporary);
        self.setStopTime(record.stopTime ?? 0);
        self.settings.setAllSettings(record.settings);
        // Must come after the setters, because they clean what they store. With the raw record
        // instead, a description R&D, held in the form as RD, would look like a change at once.
        self.snapshot = self.values;
        send('EVENT_SET_SUCCESS');
      },
    };
  });

export type ConferenceSettingsInstance = Instance<typeof ConferenceSettingsModel>;
