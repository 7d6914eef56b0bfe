/*
 * Keeps the fields that say how a conference repeats, and derives from them which ones count at
 * the moment. Fields that a chosen frequency doesn't use keep their values, so switching back and
 * forth loses nothing. currentState hands all of them out as one plain record and setCurrentState
 * takes such a record in, correcting an end date that has passed. Validation follows the same
 * derived views, so an unused field can't block the form.
 */
import { createOptionalFieldModel } from '@pelora/framework';
import { getNextDayTick, isNotBeforeMinDate, parseMaxNumber, parseMinNumber } from '@pelora/utils';
import { requiredFieldRule } from '@pelora/validation-rules';
import { types } from 'mobx-state-tree';

import { choiceField, flagField, textField, validate } from '../fields/fieldKinds';
import { createSelfAdjustingDateField } from './createSelfAdjustingDateField';
import { type ConferenceRepeat, DAILY_MODES, END_TYPES, FREQUENCIES, MONTHLY_MODES, WEEKDAY_NAMES } from './values';

const atLeastOne = parseMinNumber({ minValue: 1 });
const atMostThreeDigits = parseMaxNumber({ maxValue: 999 });
/**
 * The minimum is worked out on each call, so a form left open past midnight compares with the new
 * day.
 */
const isAhead = isNotBeforeMinDate({ getMinDate: () => getNextDayTick().minDate });

export const ConferenceRepeatFields = types
  .model('ConferenceRepeatFields', {
    isRepeatEnabled: flagField(),
    frequency: choiceField(FREQUENCIES),
    interval: textField('1', (text) => atMostThreeDigits(atLeastOne(text))),
    endType: choiceField(END_TYPES),
    endDate: createSelfAdjustingDateField({ getNextDateTick: () => getNextDayTick() }),
    weekDays: createOptionalFieldModel(types.array(types.enumeration(WEEKDAY_NAMES)), { initialValue: [] }),
    intervalTypeDays: choiceField(DAILY_MODES),
    intervalTypeMonths: choiceField(MONTHLY_MODES),
  })
  .views((self) => ({
    get isDailyFrequency() {
      return self.frequency.value === 'daily';
    },
    get isWeeklyFrequency() {
      return self.frequency.value === 'weekly';
    },
    get isMonthlyFrequency() {
      return self.frequency.value === 'monthly';
    },
    get isAfterEndDateEndType() {
      return self.endType.value === 'after_end_date';
    },
    get isEveryNDays() {
      return self.intervalTypeDays.value === 'every_n_days';
    },
    get isEmptyWeekDays() {
      return self.weekDays.value.length === 0;
    },
    // The return types here are written out because these getters read others through this, which
    // TypeScript may not manage to infer.
    get isWeeklyWithoutDays(): boolean {
      return this.isWeeklyFrequency && this.isEmptyWeekDays;
    },
    get isUsedDailyInterval(): boolean {
      return this.isDailyFrequency && this.isEveryNDays;
    },
    // Weekly and monthly rules always count in intervals, a daily one only with 'every_n_days'.
    // For 'daily' with 'workdays' this is false, and the interval is neither needed nor checked.
    get isUsedInterval(): boolean {
      return !this.isDailyFrequency || this.isUsedDailyInterval;
    },
    get currentState(): ConferenceRepeat {
      return {
        isRepeatEnabled: self.isRepeatEnabled.value,
        frequency: self.frequency.value,
        interval: self.interval.value,
        endType: self.endType.value,
        endDate: self.endDate.value,
        // A copy: the list itself would change along with what is remembered of it.
        weekDays: [...self.weekDays.value],
        intervalTypeDays: self.intervalTypeDays.value,
        intervalTypeMonths: self.intervalTypeMonths.value,
      };
    },
    // Speaks for the interval alone. A weekly rule without days is still valid here;
    // isWeeklyWithoutDays tells of it separately.
    hasValid: () => self.interval.getField().hasValid(),
  }))
  .actions((self) => ({
    setCurrentState(repeat: ConferenceRepeat) {
      self.isRepeatEnabled.setValue(repeat.isRepeatEnabled);
      self.frequency.setValue(repeat.frequency);
      self.interval.setValue(repeat.interval);
      self.endType.setValue(repeat.endType);
      // An end date that is no longer ahead gives way to the field's own, which its ticker keeps
      // in the future. Either one goes through setValue and so becomes the chosen value as well.
      self.endDate.setValue(isAhead(repeat.endDate) ? repeat.endDate : self.endDate.value);
      self.weekDays.setValue(repeat.weekDays);
      self.intervalTypeDays.setValue(repeat.intervalTypeDays);
      self.intervalTypeMonths.setValue(repeat.intervalTypeMonths);
    },
    afterCreate() {
      // The interval is required only while repeating is on and the rule uses it; the condition is
      // a function, so it is asked again as the fields change.
      validate(self, self.interval, [requiredFieldRule], () => self.isRepeatEnabled.value && self.isUsedInterval);
    },
  }));
