/*
 * Gathers the six sections of the conference form into one mobx-state-tree model and answers for
 * them together: their merged values, whether they are valid, and whether anything differs from
 * the remembered state. `fill` spreads loaded values over the sections, while `rememberState` and
 * `resetToRememberState` pass the same order on to them. Beside the sections it keeps the schedule
 * as it was loaded, which `savedSchedule` needs, and the saves that got no answer, which keep the
 * form counted as changed. The getters ending in `Fields` hand out the field objects, grouped by
 * section.
 */
import type { ConferenceData } from '@pelora/vcs-api';
import { getType, type Instance, isModelType, isStateTreeNode, types } from 'mobx-state-tree';

import type { Member } from '../contracts';
import { keepUntouched } from '../schedule/keepUntouched';
import type { ConferenceSchedule, LoadedSchedule } from '../schedule/values';
import {
  type ConferenceFormParticipant,
  ConferenceModeratorsFields,
  ConferenceParticipantsFields,
} from './memberSections';
import {
  ConferenceEmailFields,
  ConferenceFormSettingsFields,
  ConferenceIdentityFields,
  ConferenceStartFields,
} from './sections';

type StateOf<Section extends { Type: { currentState: object } }> = Section['Type']['currentState'];

/**
 * The states are merged into one flat object, so a key must belong to one section alone. If two
 * sections had the same key, the later one would win.
 */
export type ConferenceFormState = StateOf<typeof ConferenceIdentityFields> &
  StateOf<typeof ConferenceStartFields> &
  StateOf<typeof ConferenceEmailFields> &
  StateOf<typeof ConferenceFormSettingsFields> &
  StateOf<typeof ConferenceParticipantsFields> &
  StateOf<typeof ConferenceModeratorsFields>;

/** What is left out keeps its default. */
export type LoadedValues = Partial<Omit<ConferenceFormState, 'schedule' | 'participants'>> & {
  schedule?: LoadedSchedule;
  /**
   * Full rows with names and statuses, whereas the form's own state reduces participants to their
   * numbers.
   */
  participants?: ConferenceFormParticipant[];
};

/** Loaded with the form, and never edited. */
export type ConferenceFormDependentData = {
  /** A new conference has none. */
  conferenceNumber?: string;
  isCreator: boolean;
  /** Of a new conference. */
  creator?: Member;
  isNotExistPermanentConference: boolean;
  isActive: boolean;
  isEnableEmailService: boolean;
};

/**
 * Holds until `fill` brings the real data. Having no conference number, the form counts as new
 * until then.
 */
const NO_DEPENDENT_DATA: ConferenceFormDependentData = {
  isCreator: true,
  isNotExistPermanentConference: false,
  isActive: false,
  isEnableEmailService: false,
};

/** A node is made when it is first read, and only then do its validators and tickers start. */
function readDeeply(node: object): void {
  // Reading the values is what creates the children. Only models are walked into, so maps, arrays
  // and plain values end the descent.
  for (const child of Object.values(node)) if (isStateTreeNode(child) && isModelType(getType(child))) readDeeply(child);
}

export const ConferenceFormFields = types
  .model('ConferenceFormFields', {
    identity: types.optional(ConferenceIdentityFields, {}),
    start: types.optional(ConferenceStartFields, {}),
    email: types.optional(ConferenceEmailFields, {}),
    settings: types.optional(ConferenceFormSettingsFields, {}),
    participants: types.optional(ConferenceParticipantsFields, {}),
    moderators: types.optional(ConferenceModeratorsFields, {}),
  })
  .volatile(() => ({
    dependentData: NO_DEPENDENT_DATA,
    loadedSchedule: undefined as LoadedSchedule | undefined,
    /** What the form held at each save that went out and got no answer: the server may have stored it. */
    unanswered: [] as readonly ConferenceData[],
  }))
  .views((self) => ({
    getSections: () => [self.identity, self.start, self.email, self.settings, self.participants, self.moderators],
  }))
  .views((self) => ({
    get currentState(): ConferenceFormState {
      return Object.assign({}, ...self.getSections().map((section) => section.currentState));
    },
    get rememberedState(): Partial<ConferenceFormState> {
      return Object.assign({}, ...self.getSections().map((section) => section.rememberedState));
    },
    get isFilledAndRemembered() {
      return self.getSections().every((section) => section.isFilledAndRemembered);
    },
    /** As it will be stored. */
    get savedSchedule(): ConferenceSchedule {
      const { chosenState: chosen, currentState: shown } = self.start.schedule;
      const before = self.start.getRememberedValue('schedule');
      // Without a loaded schedule and a remembered one there is nothing to compare with, so what
      // is shown is saved as it stands.
      return self.loadedSchedule && before ? keepUntouched(self.loadedSchedule, { before, chosen, shown }) : shown;
    },
    // One unanswered save makes this false even when each section is back at its remembered
    // values. Only `rememberState` empties that list.
    hasEqualState: () => self.unanswered.length === 0 && self.getSections().every((section) => section.hasEqualState()),
    hasValid: () => self.getSections().every((section) => section.hasValid()),

    get identityFields() {
      const { name, description, pin } = self.identity;
      return { nameField: name.getField(), descriptionField: description.getField(), pinField: pin.getField() };
    },
    // Flattens the section, its schedule and the repeat inside the schedule, so that a reader of
    // the fields need not know the nesting.
    get startFields() {
      const { isPermanentConference, isStartImmediately, schedule } = self.start;
      const { repeat } = schedule;
      return {
        permanentConferenceField: isPermanentConference.getField(),
        startImmediatelyField: isStartImmediately.getField(),
        enableScheduleField: schedule.isEnableSchedule.getField(),
        timestampField: schedule.timestamp.getField(),
        durationField: schedule.duration.getField(),
        repeatEnabledField: repeat.isRepeatEnabled.getField(),
        frequencyField: repeat.frequency.getField(),
        intervalField: repeat.interval.getField(),
        endTypeField: repeat.endType.getField(),
        endDateField: repeat.endDate.getField(),
        weekDaysField: repeat.weekDays.getField(),
        intervalTypeDaysField: repeat.intervalTypeDays.getField(),
        intervalTypeMonthsField: repeat.intervalTypeMonths.getField(),
      };
    },
    get emailFields() {
      return {
        notifyByEmailField: self.email.isNotifyByEmail.getField(),
        organizerEmailField: self.email.organizerEmail.getField(),
        invitedEmailsField: self.email.invitedEmails.getField(),
      };
    },
    get settingsFields() {
      const { settings } = self;
      return {
        openConferenceField: settings.isOpenConference.getField(),
        customLayoutLecturerField: settings.isCustomLayoutLecturer.getField(),
        showParticipantsWithoutVideoField: settings.isShowParticipantsWithoutVideo.getField(),
        micOffOnEntryField: settings.isMicOffOnEntry.getField(),
        showParticipantLabelsField: settings.isShowParticipantLabels.getField(),
        allowRequestWordField: settings.isAllowRequestWord.getField(),
        allowReactionsField: settings.isAllowReactions.getField(),
        allowWhiteboardField: settings.isAllowWhiteboard.getField(),
        enableRecordingField: settings.isEnableRecording.getField(),
        enableRecordingProtocolsField: settings.isEnableRecordingProtocols.getField(),
        enableChatField: settings.isEnableChat.getField(),
      };
    },
  }))
  .actions((self) => ({
    // As this is one action, reactions run only after the sections, the loaded schedule and the
    // dependent data are all in place.
    fill(loaded: LoadedValues, dependentData?: ConferenceFormDependentData) {
      // Later spreads win: the current values, then the loaded ones, then the completed schedule.
      // `complete` is called even when no schedule was loaded, because the sections are given a
      // whole state.
      const state = { ...self.currentState, ...loaded, schedule: self.start.schedule.complete(loaded.schedule) };
      for (const section of self.getSections()) section.fill(state);
      self.loadedSchedule = loaded.schedule;
      if (dependentData) self.dependentData = dependentData;
    },
    noteUnanswered(sent: ConferenceData) {
      // Volatile state is observed by reference, so a new array is assigned. A push into the old
      // one would go unnoticed.
      self.unanswered = [...self.unanswered, sent];
    },
    // What the form holds now becomes the state to compare with, and earlier unanswered saves stop
    // counting.
    rememberState() {
      self.unanswered = [];
      for (const section of self.getSections()) section.rememberState();
    },
    // Leaves the unanswered saves on their list, so the form may still count as changed
    // afterwards.
    resetToRememberState() {
      for (const section of self.getSections()) section.resetToRememberState();
    },
    // Sections are created lazily. Without this walk, the rules that a section sets up in its own
    // `afterCreate` would wait until something read that section.
    afterCreate() {
      readDeeply(self);
    },
  }));

/**
 * Shares its name with the model, so one import serves as both value and type.
 */
export interface ConferenceFormFields extends Instance<typeof ConferenceFormFields> {}
