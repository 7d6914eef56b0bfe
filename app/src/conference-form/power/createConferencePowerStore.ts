/*
 * Builds the store behind the power buttons: three flags about the conference and four actions on
 * it. The flags are read when the model is created, and nothing here changes them later, so after
 * a successful action the owner has to bring the screen up to date. Each action is a
 * ConferenceCommandAction that differs only in its command. Starting asks no question; the other
 * three do.
 */
import { Store } from '@pelora/framework';
import { types } from 'mobx-state-tree';

import type { ConferenceFormCoreApi } from '../store/ConferenceFormCoreApi';
import type { EditConferenceServerApi } from '../store/serverPorts';
import {
  type ActionProgress,
  type ConferenceCommand,
  ConferenceCommandAction,
  describeDeleting,
} from './ConferenceCommandAction';

export type ConferencePowerSources = ActionProgress & {
  coreApi: ConferenceFormCoreApi;
  serverApi: Pick<
    EditConferenceServerApi,
    'startConference' | 'stopConference' | 'stopAndDeleteConference' | 'deleteConference' | 'hasAbortedError'
  >;
  /** This and the next two are asked once. */
  hasConferenceActive: () => boolean;
  hasTemporaryConference: () => boolean;
  hasScheduledConference: () => boolean;
};

const ConferencePowerModel = types
  .model('ConferencePower', { isActive: false, isTemporary: false, isScheduled: false })
  .views((self) => ({
    // Offers deletion for a conference that is planned but not running. Temporary and scheduled
    // but inactive gives true; the same conference once active gives false, since stopping it then
    // deletes it as well.
    get isNotStartedScheduleConference() {
      return !self.isActive && self.isTemporary && self.isScheduled;
    },
  }));

export function createConferencePowerStore({ coreApi, serverApi, ...form }: ConferencePowerSources) {
  // Called from the factory given to the store, so the form is asked when the model is made.
  const getData = () => ({
    isActive: form.hasConferenceActive(),
    isTemporary: form.hasTemporaryConference(),
    isScheduled: form.hasScheduledConference(),
  });
  // Returns a factory, not an action, so the store decides when one is made. The spread of form
  // brings startAction and endAction into coreApi, where the action expects them. Spreading copies
  // own properties only, so coreApi has to be a plain object and not an instance with its methods
  // on the prototype.
  const actionFor = (command: ConferenceCommand) => () =>
    new ConferenceCommandAction({ coreApi: { ...coreApi, ...form }, serverApi }, command);

  return new Store(() => ConferencePowerModel.create(getData()), {
    executableActionFactories: {
      startConference: actionFor({
        // An arrow, so the server is called when the action runs, and as a method of serverApi.
        request: () => serverApi.startConference(),
        showSuccess: coreApi.showSuccessStartConference,
        showFailure: coreApi.showFailedToStartConference,
      }),
      stopConference: actionFor({
        question: {
          showConfirmation: coreApi.showStopConferenceConfirmation,
          hideConfirmation: coreApi.hideStopConferenceConfirmation,
        },
        request: () => serverApi.stopConference(),
        showSuccess: coreApi.showSuccessStopConference,
        showFailure: coreApi.showFailedToStopConference,
      }),
      stopAndDeleteConference: actionFor({
        question: {
          showConfirmation: coreApi.showStopAndDeleteConferenceConfirmation,
          hideConfirmation: coreApi.hideStopAndDeleteConferenceConfirmation,
        },
        request: () => serverApi.stopAndDeleteConference(),
        showSuccess: coreApi.showSuccessStopAndDeleteConference,
        showFailure: coreApi.showFailedToStopAndDeleteConference,
      }),
      deleteConference: actionFor(describeDeleting({ coreApi, serverApi })),
    },
    reactions: [],
    // Functions instead of values, so that the model is read at the time of the call.
    instanceToPublicAPI: (power) => ({
      hasActive: () => power.isActive,
      hasTemporary: () => power.isTemporary,
      hasNotStartedScheduleConference: () => power.isNotStartedScheduleConference,
    }),
  }).getPublicAPI();
}
