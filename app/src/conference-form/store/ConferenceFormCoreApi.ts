/*
 * Puts the notificator and the member directory behind one flat object for the stores to call.
 * Messages, and the hiding of confirmations, are fired without a result. The three calls that show
 * a confirmation return what `show` returns, so that the caller can go by the user's answer.
 */
import { hasActionCanceledError } from '@pelora/notifications';

import { fireNotificationCommand, type Notificator, tellOnce } from '../../shared';
import type { MemberPickerCoreApi } from '../contracts';

export type CoreSources = {
  notificator: Pick<Notificator, 'conferences' | 'confirms'>;
  directory: MemberPickerCoreApi;
};

export type ConferenceFormCoreApi = ReturnType<typeof createConferenceFormCoreApi>;

/**
 * Wraps a command so that it runs when the returned function is called, not when the API is built,
 * and its result is dropped.
 */
const fire = (command: () => unknown) => (): void => void fireNotificationCommand(command());
/**
 * Calls `show` on its entry at the time of use, which keeps `this` intact.
 */
const show = (entry: { show(): unknown }) => fire(() => entry.show());

export function createConferenceFormCoreApi({ notificator: { conferences, confirms }, directory }: CoreSources) {
  const { errors, notifications } = conferences;
  return {
    ...directory,
    hideAllNotifications: fire(() => conferences.hideAll()),
    hasUnconfirmedError: hasActionCanceledError,

    // Not wrapped in `fire`, because the caller needs the result.
    showDeleteConferenceConfirmation: () => confirms.confirmRemoveConference.show(),
    hideDeleteConferenceConfirmation: fire(() => confirms.confirmRemoveConference.hide()),
    showStopConferenceConfirmation: () => confirms.confirmStopConference.show(),
    hideStopConferenceConfirmation: fire(() => confirms.confirmStopConference.hide()),
    showStopAndDeleteConferenceConfirmation: () => confirms.confirmStopAndRemoveConference.show(),
    hideStopAndDeleteConferenceConfirmation: fire(() => confirms.confirmStopAndRemoveConference.hide()),

    showSuccessSavingForm: show(notifications.settingsSaved),
    // `show(...)` merely builds the command here. Whether it runs is left to `tellOnce`, which
    // gets the error to decide by.
    showFailedToSaveFormError: (error: unknown): void => tellOnce(error, show(errors.failedToSaveChanges)),
    showSuccessStartConference: show(notifications.conferenceStarted),
    showFailedToStartConference: show(errors.failedToStartMeeting),
    showSuccessStopConference: show(notifications.conferenceStopped),
    showFailedToStopConference: show(errors.failedToStopConference),
    showSuccessDeleteConference: show(notifications.conferenceDeleted),
    showFailedToDeleteConference: show(errors.failedToDeleteConference),
    showSuccessStopAndDeleteConference: show(notifications.conferenceStoppedAndDeleted),
    showFailedToStopAndDeleteConference: show(errors.failedToStopAndDeleteConference),
    showFailedToLoadData: show(errors.failedToLoadData),
  };
}
