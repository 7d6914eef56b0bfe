/*
 * Keeps when a conference takes place, how long it lasts and how it repeats. A loaded schedule
 * goes through complete, which fills gaps and finds the next start of a running series, and the
 * result can then be written with setCurrentState. The dates move on by themselves as time passes,
 * so there are two readings: currentState as it stands now, chosenState as it was last given.
 */
import { createNextStepTick, isNotBeforeMinDate, parseMaxNumber } from '@pelora/utils';
import { createMinValueRule, requiredFieldRule } from '@pelora/validation-rules';
import { types } from 'mobx-state-tree';

import { ConferenceFormErrors } from '../fields/errors';
import { flagField, textField, validate } from '../fields/fieldKinds';
import { START_STEP_MINUTES } from '../limits';
import { ConferenceRepeatFields } from './ConferenceRepeatFields';
import { createSelfAdjustingDateField } from './createSelfAdjustingDateField';
import { findNextStart } from './findNextStart';
import type { ConferenceSchedule, LoadedSchedule } from './values';

/** The first proposal leaves some minutes for filling in the form. */
const getFirstTick = createNextStepTick({ step: START_STEP_MINUTES, delta: 4 });
/**
 * Used for every later proposal and as the minimum; its smaller delta allows a start sooner than
 * the first proposal does.
 */
const getNextDateTick = createNextStepTick({ step: START_STEP_MINUTES, delta: 1 });
const isAhead = isNotBeforeMinDate({ getMinDate: () => getNextDateTick().minDate });

const durationMinValueRule = createMinValueRule({
  minValue: 15,
  errorText: ConferenceFormErrors.LESS_THAN_MIN_VALUE_15,
});

export const ConferenceScheduleFields = types
  .model('ConferenceScheduleFields', {
    isEnableSchedule: flagField(),
    timestamp: createSelfAdjustingDateField({ getNextDateTick, getInitialValue: () => getFirstTick().freshDate }),
    duration: textField('30', parseMaxNumber({ maxValue: 999 })),
    repeat: types.optional(ConferenceRepeatFields, {}),
  })
  .views((self) => ({
    get currentState(): ConferenceSchedule {
      return {
        isEnableSchedule: self.isEnableSchedule.value,
        timestamp: self.timestamp.value,
        duration: self.duration.value,
        repeat: self.repeat.currentState,
      };
    },
    // The dates aren't asked, since they correct themselves.
    hasValid: () => self.duration.getField().hasValid() && self.repeat.hasValid(),
  }))
  .views((self) => ({
    /** The values without what the passing time has done to the dates. */
    get chosenState(): ConferenceSchedule {
      // Both dates that a ticker may move are replaced by their chosen values. If a start was
      // given as 10:00 and time has pushed it on, currentState shows the later time and this still
      // says 10:00, so the move doesn't count as an edit.
      const repeat = { ...self.repeat.currentState, endDate: self.repeat.endDate.chosenValue };
      return { ...self.currentState, timestamp: self.timestamp.chosenValue, repeat };
    },
    /** What the server doesn't know stays as it is. Of a running series it shows the next start. */
    complete(loaded: LoadedSchedule | undefined): ConferenceSchedule {
      // Nothing is written here; the caller gets a complete record. With nothing loaded, that is
      // the form's own state.
      if (!loaded) return self.currentState;
      const repeat = { ...loaded.repeat, endDate: loaded.repeat.endDate ?? self.repeat.endDate.value };
      const isRunning = loaded.isEnableSchedule && repeat.isRepeatEnabled && !isAhead(loaded.timestamp);
      // Falls back step by step: the next start of a running series, else the loaded start, else
      // the form's own proposal. A weekly series with interval 1 that began on a Monday and is
      // opened on Wednesday shows the coming Monday.
      const start = (isRunning && findNextStart(loaded, isAhead)) || loaded.timestamp;
      return { ...loaded, timestamp: start ?? self.timestamp.value, repeat };
    },
  }))
  .actions((self) => ({
    setCurrentState({ isEnableSchedule, timestamp, duration, repeat }: ConferenceSchedule) {
      self.isEnableSchedule.setValue(isEnableSchedule);
      // A start that has passed would be moved by the ticker anyway; keeping the field's own value
      // retains the proposal already shown.
      self.timestamp.setValue(isAhead(timestamp) ? timestamp : self.timestamp.value);
      self.duration.setValue(duration);
      self.repeat.setCurrentState(repeat);
    },
    afterCreate() {
      // The duration matters only for a scheduled conference, so an empty one doesn't hold back a
      // form without a schedule.
      validate(self, self.duration, [requiredFieldRule, durationMinValueRule], () => self.isEnableSchedule.value);
    },
  }));
