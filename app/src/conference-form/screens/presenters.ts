/*
 * Translates the form's stores into plain functions for the views. One presenter wraps the fields
 * in getters and setters; the form presenters add the state of the whole form, its actions and the
 * member pickers, and the edit variant adds the power actions. Views read through getters at the
 * moment they draw, so an observer follows what it has read, and changes come back through
 * callbacks that write to the store or execute an action. The view types at the end are inferred
 * from the presenters, so a changed return value changes the contract of the views.
 */
import { FeatureComposition, PropsViewBuilder } from '@pelora/framework';
import type { ComponentProps } from 'react';

import type { ActionsOrchestrator, Member } from '../contracts';
import { type ConferenceFormError, conferenceFormErrorMessages } from '../fields/errors';
import type { AddModeratorsModal } from '../members/AddModeratorsModal';
import type { AddParticipantsModal } from '../members/AddParticipantsModal';
import type { ConferenceFormModerators } from '../members/ConferenceFormModerators';
import type { ConferencePowerActions } from '../power/ConferencePowerActions';
import type { Weekday } from '../schedule/values';
import type { EditConferenceServerApi } from '../store/serverPorts';
import type { ConferenceFormPorts, ConferenceFormStores } from '../store/useConferenceFormStores';

type FormStore = ConferenceFormStores['formStore'];

/** Turns the store's fields into what the controls bind to. */
class FieldsPresenter extends PropsViewBuilder<FormStore, ConferenceFormError> {
  protected override readonly errorMessages = conferenceFormErrorMessages;

  createPropsView() {
    const { state } = this.store;
    // The weekdays are taken out because their control toggles one day at a time, while the other
    // start fields replace their whole value.
    const { weekDaysField: days, ...start } = state.getStartFields();
    // Bound here and not inside the getters below, so that repeated calls of a getter return the
    // same objects.
    const identityFields = this.bindAll(state.getIdentityFields());
    const emailFields = this.bindAll(state.getEmailFields());
    const settingsFields = this.bindAll(state.getSettingsFields());
    const hasChecked = (day: Weekday) => days.getValue().includes(day);
    const startFields = {
      ...this.bindAll(start),
      weekDaysField: {
        hasChecked,
        // Makes a new array in either case: with Monday chosen, a click on Friday gives Monday and
        // Friday, and a click on Monday gives an empty list. Days stand in the order they were
        // clicked, not in that of the week.
        onChange: (day: Weekday) =>
          days.setValue(hasChecked(day) ? days.getValue().filter((each) => each !== day) : [...days.getValue(), day]),
      },
      hasDailyFrequency: state.hasDailyFrequency,
      hasWeeklyFrequency: state.hasWeeklyFrequency,
      hasMonthlyFrequency: state.hasMonthlyFrequency,
      getSavedSchedule: state.getSavedSchedule,
      // The hint needs a complete rule. An emptied interval is invalid, and a weekly rule that
      // reports missing days has nothing to name.
      hasAvailableRepeatHint: () => start.intervalField.hasValid() && !state.hasWeeklyWithoutDays(),
    };
    return {
      getIdentityFields: () => identityFields,
      getStartFields: () => startFields,
      getEmailFields: () => emailFields,
      getSettingsFields: () => settingsFields,
    };
  }

  private bindAll<Fields extends Record<string, Parameters<FieldsPresenter['parseFormFieldToPropsView']>[0]>>(
    fields: Fields,
  ) {
    const bound = Object.entries(fields).map(([name, field]) => [name, this.parseFormFieldToPropsView(field)]);
    // `Object.entries` loses which name belongs to which type, and the cast restores it, taking
    // each value type from the field's own `getValue`. The compiler does not check the cast, so a
    // member added to `BoundField` must also be supplied by `parseFormFieldToPropsView`.
    return Object.fromEntries(bound) as { [Name in keyof Fields]: BoundField<ReturnType<Fields[Name]['getValue']>> };
  }
}

/**
 * Holds functions and not values, so that the read happens inside the control that draws the field
 * and the control is what gets redrawn.
 */
export type BoundField<Value> = {
  getValue: () => Value;
  onChange: (value: Value) => void;
  getError: () => ConferenceFormError | undefined;
  hasValid: () => boolean;
  /**
   * Kept apart from `getError` because `TextInput` shows a server error at once and moves the
   * focus to it.
   */
  hasServerError: () => boolean;
  hasDisabled: () => boolean;
};

export type FormFeatures = {
  AddParticipantsModal: { Component: typeof AddParticipantsModal };
  AddModeratorsModal: { Component: typeof AddModeratorsModal };
  ConferenceFormModerators: { Component: typeof ConferenceFormModerators };
};

type EditFeatures = FormFeatures & { ConferencePowerActions: { Component: typeof ConferencePowerActions } };

type Dependencies = ConferenceFormPorts & {
  actionsOrchestrator: ActionsOrchestrator;
  onClose: () => void;
  onSaved?: (conference: string) => void;
};

/**
 * Shared by both forms. `Given` lets the edit form demand a more specific `serverApi` without a
 * cast.
 */
abstract class ConferenceFormPresenter<
  Features extends FormFeatures,
  Given extends Dependencies,
> extends FeatureComposition<ConferenceFormStores, Features> {
  constructor(
    parts: { store: ConferenceFormStores; features: Features },
    protected readonly dependencies: Given,
  ) {
    // `dependencies` is assigned after this call returns, so nothing that runs inside the base
    // constructor may read it.
    super(parts);
  }

  createPropsView() {
    const { formStore } = this.store;
    const { state, executableActions: actions } = formStore;
    const { actionsOrchestrator, onClose, onSaved } = this.dependencies;
    return {
      ...new FieldsPresenter({ store: formStore }).getPropsView(),
      actionsOrchestrator,
      getConferenceNumber: state.getConferenceNumber,
      // The name as it stands in the field now, which may not be saved yet.
      getConferenceName: () => state.getIdentityFields().nameField.getValue(),
      canSave: state.canSave,
      canReset: state.canReset,
      canDeleteConference: () => actions.deleteConference.canExecute(),
      // Wider than `canReset`: a running save and an open picker count too, though the fields may
      // be as they were loaded. Leaving then could lose the outcome of the save or the members
      // being picked.
      hasUnsaved: () =>
        state.canReset() ||
        state.hasSaveInProgress() ||
        state.hasAddParticipantsModalShown() ||
        state.hasAddModeratorsModalShown(),
      hasInitialError: state.hasSyncError,
      hasInitialLoader: state.hasLoading,
      hasSavingLoader: () => state.hasSaveInProgress() || state.hasActionInProgress(),
      hasCreator: state.hasCreator,
      hasAddParticipantsModalShown: state.hasAddParticipantsModalShown,
      hasAddModeratorsModalShown: state.hasAddModeratorsModalShown,
      getParticipants: state.getParticipants,
      getParticipantsCount: state.getParticipantsCount,
      getModeratorsCount: state.getModeratorsCount,
      onClose,
      // The form closes in `onSuccess` alone; otherwise it stays open with what was typed.
      onSave: () =>
        actions.save.execute(undefined, {
          onSuccess(conference) {
            // Closes first and reports second, so the owner's `onSaved` runs when it has already
            // been asked to close the form.
            onClose();
            onSaved?.(conference);
          },
        }),
      // The wrapper drops the click event, which would otherwise reach `execute` as its argument.
      onGenerateConferencePin: () => actions.generateConferencePin.execute(),
      onDeleteConference: () => actions.deleteConference.execute(undefined, { onSuccess: onClose }),
      onDeleteParticipant: state.deleteParticipant,
      onChangeParticipantsVisibility: state.markParticipantsVisibility,
      onClickAddParticipants: state.showAddParticipantsModal,
      onClickAddModerators: state.showAddModeratorsModal,
    };
  }

  protected createMemberFeatures() {
    const { formStore, conferenceModeratorsStore } = this.store;
    const { state } = formStore;
    const { coreApi, serverApi, actionsOrchestrator } = this.dependencies;
    // Widens the generic `Features` to the part both forms share, so that the component types
    // below are concrete.
    const features: FormFeatures = this.features;
    // Both pickers close through the same `hideModal`, since the store holds one modal at a time.
    const picker = { coreApi, serverApi, actionsOrchestrator, onClose: state.hideModal };
    return {
      AddParticipantsModal: this.createFeatureWrapper(features.AddParticipantsModal.Component, {
        ...picker,
        getParticipants: state.getParticipants,
        hasSynced: () => !state.hasNotSynced(),
        // A picked member's name becomes both its display name and its watermark, as the starting
        // value for each.
        onEnter: (picked: Required<Member>[]) =>
          state.addParticipants(
            picked.map(({ number, name, status }) => ({ number, status, displayName: name, watermark: name })),
          ),
      } satisfies ComponentProps<typeof AddParticipantsModal>),
      AddModeratorsModal: this.createFeatureWrapper(features.AddModeratorsModal.Component, {
        ...picker,
        getModerators: state.getModerators,
        // Two stores have to learn of the pick: the form keeps bare numbers, while the moderators
        // store, which `ConferenceFormModerators` is given, receives the whole members.
        onEnter(picked: Member[]) {
          state.addModerators(picked.map(({ number }) => number));
          conferenceModeratorsStore.state.addModeratorsCandidates(picked);
        },
      }),
      ConferenceFormModerators: this.createFeatureWrapper(features.ConferenceFormModerators.Component, {
        store: conferenceModeratorsStore,
        onDeleteModerator: state.deleteModerator,
      }),
    };
  }
}

export class CreateConferenceFormPresenter extends ConferenceFormPresenter<FormFeatures, Dependencies> {
  createComposition() {
    return this.createMemberFeatures();
  }
}

export class EditConferenceFormPresenter extends ConferenceFormPresenter<
  EditFeatures,
  Dependencies & { serverApi: EditConferenceServerApi }
> {
  createComposition() {
    const { state } = this.store.formStore;
    const { coreApi, serverApi, onClose } = this.dependencies;
    return {
      ...this.createMemberFeatures(),
      ConferencePowerActions: this.createFeatureWrapper(this.features.ConferencePowerActions.Component, {
        coreApi,
        serverApi,
        startAction: state.startAction,
        endAction: state.endAction,
        hasConferenceActive: state.hasActive,
        // Follows the field, so it changes as soon as the user flips the switch, before a save.
        hasTemporaryConference: () => !state.getStartFields().permanentConferenceField.getValue(),
        // Unlike the line above, this asks the remembered state and not the field. A conference
        // without a schedule counts as not scheduled.
        hasScheduledConference: () => state.getRememberedState().schedule?.isEnableSchedule ?? false,
        onSuccess: onClose,
      }),
    };
  }
}

export type FormView = ReturnType<CreateConferenceFormPresenter['createPropsView']>;
export type StartFieldsView = ReturnType<FormView['getStartFields']>;
export type MemberFeatures = ReturnType<CreateConferenceFormPresenter['createComposition']>;
