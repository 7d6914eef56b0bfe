/*
 * Composes the state of the whole form: the fields with their loading and change tracking, the
 * progress of actions, and which picker is open. The rules for the availability of fields are
 * attached through `onSynced`. The open picker is one optional value, so two can't be open at
 * once.
 */
import { ActionProgressModel, createFormModel } from '@pelora/framework';
import { type Instance, types } from 'mobx-state-tree';

import { subscribeConferenceFieldAvailability } from '../fields/availability';
import { ConferenceFormFields } from '../fields/ConferenceFormFields';

const ConferenceFormNavigation = types
  .model('ConferenceFormNavigation', {
    currentModalType: types.maybe(types.enumeration(['ADD_PARTICIPANTS', 'ADD_MODERATORS'])),
  })
  .views((self) => ({
    get isAddParticipantsModalShown() {
      return self.currentModalType === 'ADD_PARTICIPANTS';
    },
    get isAddModeratorsModalShown() {
      return self.currentModalType === 'ADD_MODERATORS';
    },
  }))
  .actions((self) => ({
    // Replaces whichever picker was open; there is no stack to return to.
    showAddParticipantsModal() {
      self.currentModalType = 'ADD_PARTICIPANTS';
    },
    showAddModeratorsModal() {
      self.currentModalType = 'ADD_MODERATORS';
    },
    hideModal() {
      self.currentModalType = undefined;
    },
  }));

export const ConferenceFormModel = types.compose(
  'ConferenceFormModel',
  createFormModel(ConferenceFormFields, { onSynced: subscribeConferenceFieldAvailability }),
  ActionProgressModel,
  types.model({ navigation: types.optional(ConferenceFormNavigation, {}) }),
);

/**
 * Shares its name with the model, so one import serves as both value and instance type.
 */
export interface ConferenceFormModel extends Instance<typeof ConferenceFormModel> {}
