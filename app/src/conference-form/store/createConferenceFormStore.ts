/*
 * Builds the conference form's store: a ConferenceFormModel, the actions that save, delete and
 * generate a PIN, two reactions, and a flat set of functions for callers. An action gets the model
 * as instance and the ports as dependencies, calls the server port and writes the outcome back to
 * the model. Requests can outlast the form, so code that runs after an answer checks that its node
 * is alive or is wrapped in whileAlive.
 */
import { AsyncExecutableAction, SaveFormAction, Store, SyncWithRetryReaction } from '@pelora/framework';
import { hasInvalidPinError } from '@pelora/vcs-api';
import { isAlive } from 'mobx-state-tree';

import { tellOnce } from '../../shared';
import type { PresenceReport } from '../contracts';
import { ConferenceFormErrors } from '../fields/errors';
import { StatusSubscriptionReaction } from '../members/StatusSubscriptionReaction';
import { ConferenceCommandAction, describeDeleting } from '../power/ConferenceCommandAction';
import { whileAlive } from '../whileAlive';
import type { ConferenceFormCoreApi } from './ConferenceFormCoreApi';
import { ConferenceFormModel } from './ConferenceFormModel';
import type { ConferenceFormSyncAdapter, SavedForm } from './serverPorts';

type Dependencies = { coreApi: ConferenceFormCoreApi; serverApi: ConferenceFormSyncAdapter };
type Context = { instance: ConferenceFormModel; dependencies: Dependencies };

class ConferenceFormSyncReaction extends SyncWithRetryReaction<Context> {}

class ConferenceParticipantsStatusReaction extends StatusSubscriptionReaction<Context> {
  protected getVisibleNumbers() {
    return this.instance.fields.participants.visibility.visibleEntries;
  }

  protected setStatuses(reports: PresenceReport[]) {
    this.instance.fields.participants.setStatuses(reports);
  }
}

class SaveConferenceAction extends SaveFormAction<Context> {
  protected override getSaveData(): SavedForm {
    const { fields } = this.instance;
    // Later keys win, so savedSchedule replaces the schedule in currentState. The four keys after
    // it serve the comparison in EditConferenceServerApi.setData, which finds out what the user
    // changed; noteUnanswered lets it record a request that failed with server trouble.
    return {
      ...fields.currentState,
      schedule: fields.savedSchedule,
      chosenSchedule: fields.start.schedule.chosenState,
      before: fields.rememberedState,
      unanswered: fields.unanswered,
      noteUnanswered: fields.noteUnanswered,
    };
  }

  protected override handleErrorAction(error: unknown): void {
    // The form was closed, which is what cancelled the save.
    if (!isAlive(this.instance)) return;
    const { pin } = this.instance.fields.identity;
    // With the field enabled, a rejected PIN is marked at the field itself. This adds to the
    // general handling rather than replacing it: super runs for PIN errors too.
    if (!pin.disabled && hasInvalidPinError({ error, pin: pin.value }))
      tellOnce(error, () => pin.setServerError(ConferenceFormErrors.PIN_IS_NOT_CORRECT));
    super.handleErrorAction(error);
  }
}

class GenerateConferencePinAction extends AsyncExecutableAction<Context> {
  protected run() {
    const { promise, abort } = this.dependencies.serverApi.generatePin();
    const { pin } = this.instance.fields.identity;
    // The conference may have been opened meanwhile, which has put the loaded PIN back.
    const fill = whileAlive(pin, (value: string) => {
      // Tested when the number arrives, not when it was requested, since the field may become
      // disabled in between; a disabled field keeps its value.
      if (!pin.disabled) pin.setValue(value);
    });
    return { promise: promise.then(fill), abort };
  }
}

class DeleteConferenceValidator {
  constructor(private readonly form: ConferenceFormModel) {}

  /**
   * Both conditions are read from the form at the time of the call. For a new conference isCreator
   * is loaded as true, so there the permanent switch alone decides.
   */
  isValid() {
    const { dependentData, start } = this.form.fields;
    return dependentData.isCreator && start.isPermanentConference.value;
  }
}

class DeleteConferenceAction extends ConferenceCommandAction {
  constructor({ instance, dependencies: { coreApi, serverApi } }: Context) {
    const progress = { startAction: () => instance.startAction(), endAction: () => instance.endAction() };
    // The spread order puts the form's own startAction and endAction over any in coreApi, so a
    // deletion shows as an action of this form; describeDeleting still gets coreApi unchanged. The
    // validator has to wait for super, because this can't be used before it.
    super({ coreApi: { ...coreApi, ...progress }, serverApi }, describeDeleting({ coreApi, serverApi }));
    this.validator = new DeleteConferenceValidator(instance);
  }
}

/**
 * Wraps state in functions so that a call reads the current value, which also lets MobX track it
 * in an observer. The nodes taken apart here are captured once, so fields, navigation and repeat
 * have to remain the same objects for the form's lifetime.
 */
function toPublicApi(form: ConferenceFormModel) {
  const { fields, navigation } = form;
  const { participants, moderators } = fields;
  const { repeat } = fields.start.schedule;
  return {
    hasNotSynced: () => form.isNotSynced,
    hasLoading: () => form.isLoading,
    hasSaveInProgress: () => form.isSaveInProgress,
    hasActionInProgress: () => form.isActionInProgress,
    hasSyncError: () => form.isSyncError,
    hasSynced: () => form.isSynced,
    canSave: () => form.isSaveAllowed,
    canReset: () => form.isCancelAllowed,
    getIdentityFields: () => fields.identityFields,
    getStartFields: () => fields.startFields,
    getSavedSchedule: () => fields.savedSchedule,
    getEmailFields: () => fields.emailFields,
    getSettingsFields: () => fields.settingsFields,
    getRememberedState: () => fields.rememberedState,
    getConferenceNumber: () => fields.dependentData.conferenceNumber,
    hasCreator: () => fields.dependentData.isCreator,
    getCreator: () => fields.dependentData.creator,
    hasActive: () => fields.dependentData.isActive,
    hasDailyFrequency: () => repeat.isDailyFrequency,
    hasWeeklyFrequency: () => repeat.isWeeklyFrequency,
    hasMonthlyFrequency: () => repeat.isMonthlyFrequency,
    hasWeeklyWithoutDays: () => repeat.isWeeklyWithoutDays,
    hasAddParticipantsModalShown: () => navigation.isAddParticipantsModalShown,
    hasAddModeratorsModalShown: () => navigation.isAddModeratorsModalShown,
    hideModal: () => navigation.hideModal(),
    showAddParticipantsModal: () => navigation.showAddParticipantsModal(),
    showAddModeratorsModal: () => navigation.showAddModeratorsModal(),
    startAction: whileAlive(form, form.startAction),
    endAction: whileAlive(form, form.endAction),
    getParticipants: () => participants.participants,
    getParticipantsCount: () => participants.participantsCount,
    addParticipants: participants.addParticipants,
    deleteParticipant: participants.deleteParticipant,
    markParticipantsVisibility: whileAlive(form, participants.markParticipantsVisibility),
    // A copy, so that callers can't change the model's list through it.
    getModerators: () => [...moderators.numbers],
    getModeratorsCount: () => moderators.numbers.length,
    addModerators: moderators.addModerators,
    deleteModerator: moderators.deleteModerator,
  };
}

/**
 * maxRetryCount goes to the sync reaction alone; the actions aren't given it.
 */
export function createConferenceFormStore(dependencies: Dependencies, maxRetryCount = 0) {
  return new Store((): ConferenceFormModel => ConferenceFormModel.create(), {
    dependencies,
    executableActionFactories: {
      generateConferencePin: (context: Context) => new GenerateConferencePinAction(context),
      save: (context: Context) => new SaveConferenceAction(context),
      deleteConference: (context: Context) => new DeleteConferenceAction(context),
    },
    reactions: [
      (context: Context) => new ConferenceFormSyncReaction(context, { maxRetryCount }),
      (context: Context) => new ConferenceParticipantsStatusReaction(context),
    ],
    instanceToPublicAPI: toPublicApi,
  }).getPublicAPI();
}
