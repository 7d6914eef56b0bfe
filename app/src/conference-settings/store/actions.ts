/*
 * Carries out what the dialog asks of the server: generating a PIN, saving, starting and stopping.
 * Each action calls the server port and moves the model into its loading state where the form has
 * to wait; saving also moves it back and tells the user the outcome. Saving sends only the
 * changes, with special care for the stop time. It remembers what it sent, because the error
 * handler needs that afterwards.
 */
import type { AbortableRequest } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import { isServerTrouble } from '@pelora/fetch-json';
import { AsyncExecutableAction } from '@pelora/framework';
import { hasActionCanceledError } from '@pelora/notifications';
import { noop } from '@pelora/utils';

import type { ConferenceSettingsInstance } from './ConferenceSettingsModel';
import type { ConferenceSettingsModalCoreApi, ConferenceSettingsModalServerApi } from './ports';

export type Dependencies = { serverApi: ConferenceSettingsModalServerApi; coreApi: ConferenceSettingsModalCoreApi };
export type Context = { instance: ConferenceSettingsInstance; dependencies: Dependencies };

const debugSave = createDebugLogger('ConferenceSettingsModal: SaveConferenceSettings');
const debugStop = createDebugLogger('ConferenceSettingsModal: StopConference');

/** What the user has asked of the server goes through, and is reported, even when the dialog has gone. */
abstract class UnabortedAction<Parameters = void> extends AsyncExecutableAction<Context, Parameters> {
  protected run(parameters: Parameters): AbortableRequest<void> {
    // The work starts at once, within the call that executes the action, and aborting does
    // nothing.
    return { promise: this.perform(parameters), abort: noop };
  }

  protected abstract perform(parameters: Parameters): Promise<void>;
}

export class GenerateConferencePin extends UnabortedAction {
  protected async perform(): Promise<void> {
    const pin = await this.dependencies.serverApi.generatePin();
    // Only fills the field: the new PIN reaches the conference when the form is saved.
    this.instance.setPin(pin);
  }
}

export class SaveConferenceSettings extends UnabortedAction {
  /**
   * Both are kept from perform for the error handler, as the form may hold other values by then.
   */
  private sentPin = '';
  private sent: ConferenceSettingsInstance['changes'] = {};

  protected override beforeRun(): void {
    this.dependencies.coreApi.hideFailedToEditMeetingError();
    this.dependencies.coreApi.hideSettingsSavedNotification();
    this.instance.setRequestLoading();
  }

  protected perform(): Promise<void> {
    // Takes the stop time out of the changes, so that it is sent only if the conditions below
    // hold. Switching shutdown on for a conference that is not running sends { shutdown: true }
    // alone.
    const { stopTime: changedStopTime, ...changes } = this.instance.changes;
    const isEndChanged = changedStopTime !== undefined || changes.shutdown === true;
    const hasStopTime = this.instance.isAvailableStopTime && isEndChanged;
    // The dialog may have stood open for longer than the conference was to last.
    if (hasStopTime) this.instance.renewPassedStopTime();
    // Read after the renewal, or a time that has passed would be sent.
    const { pin, stopTime } = this.instance.values;
    this.sentPin = pin;
    // The server takes the time only together with the switch.
    this.sent = hasStopTime ? { ...changes, shutdown: true, stopTime } : changes;
    return this.dependencies.serverApi.saveConferenceSettings(this.sent);
  }

  protected override handleSuccessAction(): void {
    this.dependencies.coreApi.offerRequestChangeConferenceSettings();
    this.dependencies.coreApi.showSettingsSavedNotification();
    debugSave('onSaveConferenceSettings');
  }

  protected override handleErrorAction(error: unknown): void {
    const { serverApi, coreApi } = this.dependencies;
    if (serverApi.hasInvalidPinError({ error, pin: this.sentPin })) this.instance.setServerErrorPin('pinIsNotCorrect');
    // After a lost answer the changes may have been stored, so the loaded values are no longer a
    // base for comparison. After a plain refusal the snapshot stays as it is.
    if (isServerTrouble(error)) this.instance.forgetLoadedValues(this.sent);
    coreApi.showFailedToEditMeetingError();
  }

  protected override handleFinallyAction(): void {
    // Returns to the form after either outcome, so that a failed save can be tried again.
    this.instance.setSuccess();
  }
}

export class StartConference extends UnabortedAction {
  protected perform(): Promise<void> {
    // Nothing here leads back to the form, as the presenter closes the dialog once the request
    // settles.
    this.instance.setRequestLoading();
    return this.dependencies.serverApi.startConference();
  }
}

type StopParameters = { onFinallyStopConference: () => void };

/** Also removes a scheduled conference that hasn't begun: only the question differs. */
export class StopConference extends UnabortedAction<StopParameters> {
  protected async perform({ onFinallyStopConference }: StopParameters): Promise<void> {
    const { coreApi, serverApi } = this.dependencies;
    const { isTemporary, isNotStartedScheduleConference } = this.instance;
    // A decline rejects here, before the loading state is set and before anything is sent, so the
    // form stays usable.
    await coreApi.showStopConferenceConfirmation({ isTemporary, isNotStartedScheduleConference });
    this.instance.setRequestLoading();
    // Attached to the request alone: it closes after a failed stop too, but not after a decline.
    await serverApi.stopConference().finally(onFinallyStopConference);
  }

  protected override handleErrorAction(error: unknown): void {
    // Declining the question is an ordinary outcome and is not logged.
    if (!hasActionCanceledError(error)) debugStop('StopConference error', error);
  }
}
