/*
 * Stands between the store and the sources that the dialog was given. One class turns the store's
 * calls into server requests for the current conference and converts the PIN; the other shows
 * notices, asks for confirmation, signals the running call and closes the dialog. The actions and
 * the loading use both, so they need not know how the sources are shaped.
 */
import type { AbortableRequest } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import { noop, randomDigits } from '@pelora/utils';
import { type ConferenceChanges, type ConferenceRecord, hasInvalidPinError } from '@pelora/vcs-api';

import { CONFERENCE_PIN_LENGTH } from '../../conference-form';
import { isAccessDeniedError } from '../../live-conference';
import type { ConferenceSettingsSources } from '../contracts';

/**
 * Here the PIN is the field's text; it becomes a number or null only when it is sent.
 */
type SavedValues = Omit<ConferenceChanges, 'pin'> & { pin?: string };
type StoppedConference = { isTemporary: boolean; isNotStartedScheduleConference: boolean };

const debug = createDebugLogger('ConferenceSettingsModal: ServerApi');

export class ConferenceSettingsModalServerApi {
  readonly hasErrorAccessDenied = isAccessDeniedError;
  readonly hasInvalidPinError = hasInvalidPinError;

  constructor(private readonly sources: Pick<ConferenceSettingsSources, 'getConference' | 'serverApi'>) {}

  getConferenceSettings(): AbortableRequest<ConferenceRecord> {
    try {
      return this.sources.serverApi.requestConference(this.getTarget());
    } catch (error) {
      // A missing conference throws at once, outside any promise. Turned into a rejection, it
      // reaches the same handler as a failed request.
      return { promise: Promise.reject(error), abort: noop };
    }
  }

  async saveConferenceSettings({ pin, ...values }: SavedValues): Promise<void> {
    // An undefined PIN was not changed and is left out, an empty one is sent as null to clear it,
    // and 555 goes as a number. The longest PIN that the form accepts, 15 digits, still fits a
    // number exactly.
    const data = pin === undefined ? values : { ...values, pin: pin === '' ? null : Number(pin) };
    await this.sources.serverApi.requestEditConference({ ...this.getTarget(), data }).promise;
  }

  /** Makes one up when the server gives none. */
  async generatePin(): Promise<string> {
    try {
      // The await is needed: without it a rejection would pass by the catch and no PIN would be
      // made up.
      return await this.sources.serverApi.requestConferencePin({}).promise;
    } catch (error) {
      debug('failed to request conference pin from server - error:', error);
      return randomDigits(CONFERENCE_PIN_LENGTH);
    }
  }

  async startConference(): Promise<void> {
    await this.sources.serverApi.requestStartConference(this.getTarget()).promise;
  }

  async stopConference(): Promise<void> {
    await this.sources.serverApi.requestStopConference(this.getTarget()).promise;
  }

  private getTarget(): { conference: string } {
    // Asked anew for each request. An empty id is refused like a missing one, before anything is
    // sent.
    const conference = this.sources.getConference();
    if (!conference) throw new Error('Conference is not defined');
    return { conference };
  }
}

export class ConferenceSettingsModalCoreApi {
  constructor(private readonly sources: Omit<ConferenceSettingsSources, 'getConference' | 'serverApi'>) {}

  closeOnAccessDenied(): void {
    this.sources.onClose();
  }

  offerRequestChangeConferenceSettings(): void {
    // Without a signal in the sources nothing happens.
    this.sources.signalizatorChangeConferenceSettings?.offerRequest();
  }

  hasScheduled(): boolean {
    // The in-call dialog's props leave this source out, and then the conference counts as not
    // scheduled.
    return this.sources.hasScheduled?.() ?? false;
  }

  showFailedToEditMeetingError(): void {
    // Not awaited, so the save does not wait for the notice to go.
    void this.notices.errors.failedToEditMeeting.show();
  }

  hideFailedToEditMeetingError(): void {
    void this.notices.errors.failedToEditMeeting.hide();
  }

  showSettingsSavedNotification(): void {
    void this.notices.notifications.settingsSaved.show();
  }

  hideSettingsSavedNotification(): void {
    void this.notices.notifications.settingsSaved.hide();
  }

  /** Rejects unless the answer is yes. */
  async showStopConferenceConfirmation(conference: StoppedConference): Promise<void> {
    await this.getStopConferenceConfirmation(conference).show();
  }

  private getStopConferenceConfirmation({ isTemporary, isNotStartedScheduleConference }: StoppedConference) {
    const { confirms } = this.sources.notificator;
    // Must be checked first: such a conference is temporary as well, and the next line would ask
    // about stopping one that has not begun.
    if (isNotStartedScheduleConference) return confirms.confirmRemoveConference;
    return isTemporary ? confirms.confirmStopAndRemoveConference : confirms.confirmStopConference;
  }

  private get notices() {
    return this.sources.notificator.conferences;
  }
}
