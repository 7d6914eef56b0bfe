/*
 * Connects the form to the conference server, with one port for a new conference and one for an
 * existing one on a common base class, and an adapter that gives the store the shape it expects.
 * Loaded records pass through the mappers into flat values, which the adapter splits into state
 * and dependent data. Saving an existing conference first works out what the user changed, then
 * reads the present server state, applies the changes to it and sends the result. For that the
 * edit port remembers the schedule it loaded, so a load has to come before a save.
 */
import type { AbortableRequest } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import { isAbortedOrCanceled, isServerTrouble } from '@pelora/fetch-json';
import { type PageRequest, pickChanges } from '@pelora/framework';
import type { ServerApiBinding } from '@pelora/sdk';
import { applyListChange, noop, randomDigits } from '@pelora/utils';
import {
  type ConferenceChanges,
  type ConferenceData,
  type ConferenceSettings,
  mapRequest,
  PipelineBuilder,
  type ServerApi,
} from '@pelora/vcs-api';

import type { MemberPageRequest } from '../contracts';
import type {
  ConferenceFormDependentData,
  ConferenceFormFields,
  ConferenceFormState,
  LoadedValues,
} from '../fields/ConferenceFormFields';
import { CONFERENCE_PIN_LENGTH } from '../limits';
import { answerNobody, type StatusSource, StatusSynchronizationAdapter } from '../members/ports';
import { keepOthersChanges } from '../schedule/keepOthersChanges';
import { toServerConferenceSchedule } from '../schedule/serverSchedule';
import {
  fromConferenceCreateInfo,
  fromServerConference,
  toConferenceFormParticipant,
  toConferenceRequest,
  toCreateConferenceRequest,
} from './records';

export type ServerSources = { serverApi: ServerApiBinding<ServerApi>; statusSynchronization: StatusSource };

type LoadedForm = LoadedValues & ConferenceFormDependentData;
export type SavedForm = ConferenceFormState & {
  /** Its schedule as the user has left it, wherever the passing time has moved the dates since. */
  chosenSchedule: ConferenceFormState['schedule'];
  /** As it was loaded or last saved. */
  before: Partial<ConferenceFormState>;
} & Pick<ConferenceFormFields, 'unanswered' | 'noteUnanswered'>;

const logPinFailure = createDebugLogger('ConferenceFormModal: ServerApi').resolveDebugByMessage(
  'failed to request conference pin from server - error:',
);

export abstract class ConferenceFormServerApi extends StatusSynchronizationAdapter {
  protected readonly serverApi: ServerSources['serverApi'];
  readonly hasAbortedError = isAbortedOrCanceled;

  constructor({ serverApi, statusSynchronization }: ServerSources) {
    super(statusSynchronization);
    this.serverApi = serverApi;
  }

  abstract getData(): AbortableRequest<LoadedForm>;
  /** Gives the conference's number. */
  abstract setData(values: SavedForm): AbortableRequest<string>;
  /** Everybody, the conference's moderators first. */
  abstract getSortedModeratorCandidates(page: PageRequest): MemberPageRequest;

  /** What isn't on the server yet needs no deleting. */
  deleteConference(): AbortableRequest<unknown> {
    return { promise: Promise.resolve(), abort: noop };
  }

  /** Never fails. */
  generatePin(): AbortableRequest<string> {
    const { promise, abort } = this.serverApi.requestConferencePin({});
    // Runs for any rejection, including one that follows an abort, and puts random digits in place
    // of the server's PIN.
    const makeUpPin = (error: unknown) => {
      logPinFailure(error);
      return randomDigits(CONFERENCE_PIN_LENGTH);
    };
    return { promise: promise.catch(makeUpPin), abort };
  }

  getModeratorCandidates(page: PageRequest): MemberPageRequest {
    return this.getAvailableConnections(page);
  }

  /**
   * getModeratorCandidates leaves conference undefined; EditConferenceServerApi passes its own
   * number to get that conference's moderators first. The page's other properties go through
   * unchanged.
   */
  protected getAvailableConnections({ offset, limit, search }: PageRequest, conference?: string): MemberPageRequest {
    return mapRequest(
      this.serverApi.requestAvailableConnections({ offset, limit, search, conferenceModerators: conference }),
      (page) => ({ ...page, data: page.data.map(({ number, description }) => ({ number, name: description })) }),
    );
  }

  protected getCreateInfo() {
    return mapRequest(this.serverApi.requestConferenceCreateInfo({}), fromConferenceCreateInfo);
  }
}

export class CreateConferenceServerApi extends ConferenceFormServerApi {
  getData(): AbortableRequest<LoadedForm> {
    // Both flags are known without asking: whoever fills in a new conference is its creator, and
    // it can't be running yet.
    return mapRequest(this.getCreateInfo(), (info) => ({ ...info, isCreator: true, isActive: false }));
  }

  setData(values: SavedForm) {
    const request = this.serverApi.requestAddConference({ data: toCreateConferenceRequest(values) });
    return mapRequest(request, ({ number }) => number);
  }

  getSortedModeratorCandidates() {
    return answerNobody();
  }
}

export type EditSources = ServerSources & {
  getConferenceNumber: () => string;
  getUserNumber: () => string | undefined;
};

export class EditConferenceServerApi extends ConferenceFormServerApi {
  /** Its start has the offset of whoever planned the conference. */
  #loadedSchedule: ConferenceSettings['schedule'];

  constructor(private readonly sources: EditSources) {
    super(sources);
  }

  getData(): AbortableRequest<LoadedForm> {
    // The three requests start at once and are merged left to right, so the conference's own PIN,
    // moderators and settings win over the defaults for a new one. The defaults remain for what
    // the conference record lacks, such as isEnableEmailService. The creator they bring is cleared
    // at the end.
    const requests = [this.getCreateInfo(), this.getConferenceInfo(), this.getParticipants()] as const;
    const [createInfo, conferenceInfo, participants] = requests;
    return {
      promise: Promise.all([createInfo.promise, conferenceInfo.promise, participants.promise]).then(
        ([defaults, conference, listed]) => ({ ...defaults, ...conference, ...listed, creator: undefined }),
      ),
      abort() {
        // Promise.all cancels nothing by itself, so each request is aborted here.
        for (const request of requests) request.abort();
      },
    };
  }

  /** Sends only what the user has changed: the rest may have been changed by others since it was loaded. */
  setData({ before, unanswered, noteUnanswered, chosenSchedule, ...values }: SavedForm) {
    const { target } = this;
    // The dates also move by themselves, and those that had passed were never shown.
    const chosen = toConferenceRequest({ ...values, schedule: chosenSchedule });
    // Fields missing from before are filled from the current values, so that a complete request is
    // compared. Unanswered requests count as further known states, because the server may or may
    // not have applied them.
    const known = [toConferenceRequest({ ...values, ...before }), ...unanswered];
    const changes: ConferenceChanges = pickChanges(chosen, ...known);
    // chosenSchedule decided whether there is a change, but what is sent is values.schedule, the
    // one prepared for saving.
    if (changes.schedule) changes.schedule = this.#keepOffset(toServerConferenceSchedule(values.schedule));
    const onFailure = (error: unknown) => {
      // Kept as a known state for the next save. Rethrowing leaves this save failed for the
      // caller.
      if (isServerTrouble(error)) noteUnanswered(chosen);
      throw error;
    };
    const saving = this.#mergeWithPresent(changes, chosen, known).pipe((merged) => {
      // merged comes last, so the lists and schedule adapted to the server's present state replace
      // the raw ones. onFailure hangs on the edit request alone: if one of the reads before it
      // fails, nothing has been sent and nothing is noted.
      const data = { ...changes, ...merged };
      const { promise, abort } = this.serverApi.requestEditConference({ ...target, data });
      return { promise: promise.then(() => target.conference, onFailure), abort };
    });
    return { promise: saving.run(), abort: () => saving.abort() };
  }

  override deleteConference() {
    return this.serverApi.requestRemoveConference(this.target);
  }

  stopAndDeleteConference() {
    return this.deleteConference();
  }

  startConference() {
    return this.serverApi.requestStartConference(this.target);
  }

  stopConference() {
    return this.serverApi.requestStopConference(this.target);
  }

  getSortedModeratorCandidates(page: PageRequest) {
    return this.getAvailableConnections(page, this.target.conference);
  }

  private get target() {
    return { conference: this.sources.getConferenceNumber() };
  }

  /** The server takes lists and the schedule only as a whole: those that were changed are read afresh, and changed likewise. */
  #mergeWithPresent(changes: ConferenceChanges, chosen: ConferenceData, known: ConferenceData[]) {
    const { schedule, sendEmailNotification } = changes;
    // Replays the user's step from each known state to the chosen one on the server's present
    // list. With known [A, B], chosen [A, C] and present [A, B, D], B goes, C comes and D, added
    // by someone else, stays. An unchanged list gives undefined; an emptied one is [], which is
    // truthy, so it is still merged.
    const merge = (name: 'participants' | 'moderators' | 'invitedEmails', present: string[]) =>
      changes[name] && known.reduce((list, state) => applyListChange(list, state[name], chosen[name]), present);
    let reading = new PipelineBuilder<ConferenceChanges | void>();
    // Participants need a request of their own, made only if they changed; otherwise merged is
    // undefined below and spreading it adds nothing.
    if (changes.participants)
      reading = reading.pipe(() =>
        mapRequest(this.getParticipants(), (present): ConferenceChanges | void => {
          const numbers = present.participants.map(({ number }) => number);
          return { participants: merge('participants', numbers) };
        }),
      );
    // The conference is read even if just the name changed, because the mail flag depends on it.
    // The user's explicit false survives the ??; without a change, true on the server is sent
    // again and false becomes undefined.
    return reading.pipe((merged) =>
      mapRequest(this.serverApi.requestConference(this.target), ({ settings }): ConferenceChanges => ({
        ...merged,
        moderators: merge('moderators', settings.moderators),
        invitedEmails: merge('invitedEmails', settings.invitedEmails),
        schedule:
          schedule &&
          keepOthersChanges(schedule, {
            chosen: chosen.schedule,
            known: known.map((state) => state.schedule),
            loaded: this.#loadedSchedule,
            present: settings.schedule,
          }),
        // While it is on, the server may send its mails by it, whatever has changed.
        sendEmailNotification: sendEmailNotification ?? (settings.sendEmailNotification || undefined),
      })),
    );
  }

  /** In another offset the same moment may lie on another day, and a series' weekdays would no longer fit it. */
  #keepOffset(schedule: ConferenceData['schedule']): ConferenceData['schedule'] {
    // Date.parse compares instants: 01:00+03:00 equals 22:00Z of the day before, and then the
    // loaded text with its +03:00 is sent. If either start is missing the two can't match, since
    // '' parses to NaN, and the schedule passes through as it is.
    const start = this.#loadedSchedule?.startDate;
    const isSame = start !== undefined && Date.parse(start) === Date.parse(schedule.startDate ?? '');
    return isSame ? { ...schedule, startDate: start } : schedule;
  }

  private getConferenceInfo() {
    return mapRequest(this.serverApi.requestConference(this.target), (conference) => {
      // A save reads the conference without this method, so the remembered schedule stays that of
      // the last load.
      this.#loadedSchedule = conference.settings.schedule;
      const user = this.sources.getUserNumber();
      // An unknown user number makes isCreator false, even if the record names no creator either.
      return { ...fromServerConference(conference), isCreator: !!user && user === conference.settings.creator };
    });
  }

  private getParticipants() {
    return mapRequest(
      this.serverApi.participantsAPI.requestParticipants({ ...this.target, filter: 'withAnonymousEnabled' }),
      ({ participants }) => ({ participants: participants.map(toConferenceFormParticipant) }),
    );
  }
}

/** A server port as the form's store needs it: what is loaded falls into values and the data beside them. */
export class ConferenceFormSyncAdapter {
  constructor(private readonly port: ConferenceFormServerApi) {}

  /**
   * Arrow properties keep their this when they are taken off the adapter and called alone.
   */
  readonly setData = (values: SavedForm) => this.port.setData(values);
  readonly generatePin = () => this.port.generatePin();
  readonly deleteConference = () => this.port.deleteConference();
  readonly hasAbortedError = (error: unknown) => this.port.hasAbortedError(error);
  readonly onChangeStatuses: ConferenceFormServerApi['onChangeStatuses'] = (numbers, callback) =>
    this.port.onChangeStatuses(numbers, callback);

  readonly getData = (): AbortableRequest<{ state: LoadedValues; dependentData: ConferenceFormDependentData }> =>
    mapRequest(this.port.getData(), (loaded) => {
      // The names listed here and in the next line go to dependentData, and whatever else is
      // loaded becomes state. A new loaded field therefore counts as form state unless it is named
      // here.
      const { conferenceNumber, isCreator, creator, isActive, ...rest } = loaded;
      const { isEnableEmailService, isNotExistPermanentConference, ...state } = rest;
      const ofServer = { isEnableEmailService, isNotExistPermanentConference };
      return { state, dependentData: { ...ofServer, conferenceNumber, isCreator, creator, isActive } };
    });
}
