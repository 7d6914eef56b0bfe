/*
 * Connects the form store to the server API and to notifications. Loading turns the media
 * dictionaries into string options for the selects; saving turns the chosen strings back into
 * numbers and sends them to the current conference. The core adapter closes the dialog and shows
 * or hides the notice of a failed save.
 */
import type { AbortableRequest } from '@pelora/async';
import { isAbortedOrCanceled } from '@pelora/fetch-json';
import { mapRequest, type MediaDictionaries, type SurfoParticipant } from '@pelora/vcs-api';

import { fireNotificationCommand } from '../../shared';
import type { RemoteBrowserSources } from '../contracts';
import { failedRequest } from '../requests';

export type SurfoOption = { value: string; label: string };
export type SurfoFormOptions = Record<'speedList' | 'sizeList' | 'fpsList', SurfoOption[]>;
/** What is left out, the server chooses. */
export type SurfoFormValues = { uri: string; title: string; bandwidth?: string; resolution?: string; fps?: string };

const toOption = (number: number): SurfoOption => ({ value: String(number), label: String(number) });
/**
 * Missing or blank text gives undefined, where Number('') would give 0. Text that is not a number
 * would give NaN, so this relies on values made by toOption, such as '1024'.
 */
const toNumber = (text: string | undefined) => (text?.trim() ? Number(text) : undefined);

/**
 * Sizes come as an object: the key is the value to send and the entry is the label. Object.entries
 * puts integer-like keys first, in ascending order.
 */
const toSurfoFormOptions = ({ bandwidthList, sizeList, fpsList }: MediaDictionaries): SurfoFormOptions => ({
  speedList: bandwidthList.map(toOption),
  sizeList: Object.entries(sizeList).map(([value, label]) => ({ value, label })),
  fpsList: fpsList.map(toOption),
});

/**
 * The state is empty because the form starts from its own initial values; just the option lists
 * come from the server.
 */
const surfoParticipantFormData = (dictionaries: MediaDictionaries) => ({
  state: {},
  dependentData: toSurfoFormOptions(dictionaries),
});

/**
 * Resolution stays a string and is copied along with the link and title. Fields left undefined
 * vanish in JSON, so a form with just a speed sends no fps.
 */
const surfoParticipantRequest = ({ bandwidth, fps, ...copied }: SurfoFormValues): SurfoParticipant => ({
  ...copied,
  bandwidth: toNumber(bandwidth),
  fps: toNumber(fps),
  call: true,
  autoCallOnAnyConnect: false,
});

export class AddSurfoParticipantServerApi {
  readonly hasAbortedError = isAbortedOrCanceled;

  constructor(private readonly sources: Pick<RemoteBrowserSources, 'serverApi' | 'getConference'>) {}

  getData() {
    return mapRequest(this.sources.serverApi.mediaAPI.requestSystemDictionaries({}), surfoParticipantFormData);
  }

  setData(values: SurfoFormValues): AbortableRequest<unknown> {
    const { serverApi, getConference } = this.sources;
    // The conference is read at the moment of saving. Without one, the caller gets a failed
    // request and nothing is sent.
    const conference = getConference();
    if (!conference) return failedRequest('Missing conference');
    return serverApi.surfoAPI.requestCreateSurfoParticipant({ conference, data: surfoParticipantRequest(values) });
  }
}

export class AddSurfoParticipantCoreApi {
  readonly onClose: () => void;
  readonly #notice;

  constructor({ notificator, onClose }: Pick<RemoteBrowserSources, 'notificator'> & { onClose: () => void }) {
    this.onClose = onClose;
    this.#notice = notificator.participants.errors.failedToAddSurfoParticipant;
  }

  hideAllNotifications(): void {
    void fireNotificationCommand(this.#notice.hide());
  }

  showFailedToSaveFormError(): void {
    void fireNotificationCommand(this.#notice.show());
  }

  /** The form says so itself. */
  showFailedToLoadData(): void {}

  /** The new participant in the list is all that tells of it. */
  showSuccessSavingForm(): void {}
}
