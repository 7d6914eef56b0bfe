/*
 * Keeps fields of the conference form enabled or disabled as other values change. Each `offer`
 * ties one field to a condition through a MobX reaction. When the condition turns false, the field
 * is disabled and goes back to its remembered value. Conditions build on one another, so one
 * switch can put a whole group out of use. The returned function ends all the reactions.
 */
import { reaction } from 'mobx';

import type { ConferenceFormFields } from './ConferenceFormFields';

type SwitchedField<Value> = { enable(): void; disable(): void; setValue(value: Value): void };

/** A field that goes out of use forgets what the user did to it. Its value is still sent. */
function resolveAvailabilityActions<Value>(field: SwitchedField<Value>, getRemembered: () => Value | undefined) {
  return (isAvailable: boolean) => {
    if (isAvailable) {
      field.enable();
      return;
    }
    field.disable();
    const remembered = getRemembered();
    // Only undefined means that nothing is remembered. A remembered false or empty text is put
    // back like any other value.
    if (remembered !== undefined) field.setValue(remembered);
  };
}

/** Enables each field while it has a meaning. Returns the end of that. */
export function subscribeConferenceFieldAvailability(fields: ConferenceFormFields): () => void {
  const { identity, start, email, settings } = fields;
  const { schedule } = start;
  const { repeat } = schedule;
  // Read anew at each call, so a field returns to what is remembered at that moment and not to
  // what was there when this began.
  const loaded = () => fields.rememberedState;
  const loadedRepeat = () => loaded().schedule?.repeat;

  const isNewConference = () => fields.dependentData.conferenceNumber === undefined;
  const mayBePermanent = () => isNewConference() && fields.dependentData.isNotExistPermanentConference;
  const isRecorded = () => isNewConference() && settings.isEnableRecording.value;
  const isInviting = () => email.isNotifyByEmail.value;
  const isScheduled = () => schedule.isEnableSchedule.value;
  const mayRepeat = () => start.isPermanentConference.value && isScheduled();
  // Includes the conditions above it. If the conference stops being permanent, `mayRepeat` turns
  // false and takes the frequency, week days, interval and end date out of use with it, whatever
  // the repeat switch holds.
  const isRepeated = () => mayRepeat() && repeat.isRepeatEnabled.value;

  const disposers: (() => void)[] = [];
  // Firing at once matters: a condition that is false from the start never changes to false, and
  // its field would otherwise stay enabled.
  const offer = <Value>(field: SwitchedField<Value>, isAvailable: () => boolean, get: () => Value | undefined) =>
    disposers.push(reaction(isAvailable, resolveAvailabilityActions(field, get), { fireImmediately: true }));

  const isClosed = () => !settings.isOpenConference.value;
  const hasEmailService = () => fields.dependentData.isEnableEmailService;
  const hasInterval = () => isRepeated() && repeat.isUsedInterval;
  const hasEnd = () => isRepeated() && repeat.isAfterEndDateEndType;

  offer(identity.pin, isClosed, () => loaded().pin);
  offer(start.isPermanentConference, mayBePermanent, () => loaded().isPermanentConference);
  offer(start.isStartImmediately, isNewConference, () => loaded().isStartImmediately);
  offer(settings.isEnableRecording, isNewConference, () => loaded().isEnableRecording);
  offer(settings.isEnableRecordingProtocols, isRecorded, () => loaded().isEnableRecordingProtocols);
  offer(email.isNotifyByEmail, hasEmailService, () => loaded().isNotifyByEmail);
  offer(email.organizerEmail, isInviting, () => loaded().organizerEmail);
  offer(email.invitedEmails, isInviting, () => loaded().invitedEmails);
  offer(schedule.timestamp, isScheduled, () => loaded().schedule?.timestamp);
  offer(schedule.duration, isScheduled, () => loaded().schedule?.duration);
  offer(repeat.isRepeatEnabled, mayRepeat, () => loadedRepeat()?.isRepeatEnabled);
  offer(repeat.frequency, isRepeated, () => loadedRepeat()?.frequency);
  offer(repeat.endType, isRepeated, () => loadedRepeat()?.endType);
  offer(repeat.weekDays, isRepeated, () => loadedRepeat()?.weekDays);
  offer(repeat.intervalTypeDays, isRepeated, () => loadedRepeat()?.intervalTypeDays);
  offer(repeat.intervalTypeMonths, isRepeated, () => loadedRepeat()?.intervalTypeMonths);
  offer(repeat.interval, hasInterval, () => loadedRepeat()?.interval);
  offer(repeat.endDate, hasEnd, () => loadedRepeat()?.endDate);

  // Fields stay as they last were, enabled or not. Only the following of conditions stops.
  return () => {
    for (const dispose of disposers) dispose();
  };
}
