/*
 * Keeps a local copy of one conference's participants and reports it through events. The schedule
 * runs `#poll`, and `#receive` compares the answer with the maps and tells what is new. Commands
 * go through `#command`, which sends the request, changes the same maps once the server has
 * accepted, and tells at once. The state object doubles as a token: whatever was begun under a
 * state that has since been replaced is dropped. A count of accepted commands keeps an older poll
 * from overwriting their result.
 */
import { hasNotSupportedError, isAbortedOrCanceled } from '@pelora/fetch-json';
import type { ServerApiBinding } from '@pelora/sdk';
import { createIntervalRequester, type IntervalRequester } from '@pelora/timeout-requester';
import { noop } from '@pelora/utils';
import type { ParticipantRecord, ParticipantsPage, PurgatoryParticipant, ServerApi } from '@pelora/vcs-api';

import type { ParticipantsSnapshot } from '../contracts';
import { hasParticipantsListChanged, hasPurgatoryListChanged } from './listChanges';

export type ParticipantsServerApi = Pick<ServerApiBinding<ServerApi>, 'participantsAPI' | 'requestConference'>;
/**
 * A limit that is absent or not above zero asks for the list without a limit.
 */
export type PollingTarget = { conference: string; isModerator: boolean; limit?: number };
export type WorkerEvents = {
  triggerConnected: () => void;
  triggerReceiveParticipants: (snapshot: ParticipantsSnapshot) => void;
  triggerError: (error: unknown) => void;
};

/** What is known of one conference, from a start to the next close. */
type ParticipantsWorkerState = PollingTarget & {
  participantsMap: Map<string, ParticipantRecord>;
  purgatoryParticipantsMap: Map<string, PurgatoryParticipant>;
  /**
   * Goes back to 'DISCONNECTED' with each restart, so that the next answer triggers the connected
   * event again.
   */
  readyState: 'DISCONNECTED' | 'CONNECTED';
  totalOnline?: number;
  maxParticipants?: number;
};
/**
 * Changes the given state in place. It runs only after the server's acceptance and gets the
 * server's answer as its second argument.
 */
type LocalUpdate<Result> = (state: ParticipantsWorkerState, result: Result) => void;

const notEnoughData = () => new Error('Not enough data');
/**
 * The map keeps the order of the entries, which is the order told to listeners. If a number comes
 * twice, the later entry wins.
 */
const byNumber = <Entry extends { number: string }>(entries: readonly Entry[]) =>
  new Map(entries.map((entry) => [entry.number, entry]));

/**
 * Puts a changed copy in place of each record, because snapshots already handed out still hold the
 * old one. Numbers not in the map are passed over, so a command never adds anybody, and a replaced
 * record keeps its place in the order.
 */
const change =
  (numbers: readonly string[], changes: Partial<ParticipantRecord>) =>
  ({ participantsMap }: ParticipantsWorkerState) => {
    for (const number of numbers) {
      const record = participantsMap.get(number);
      if (record) participantsMap.set(number, { ...record, ...changes });
    }
  };
/**
 * Goes by the numbers in the server's answer, not by those asked for. If a and b were sent and
 * only a comes back, b's hand stays up.
 */
const lowerHands: LocalUpdate<string[]> = (state, numbers) => change(numbers, { isRequestedWord: false })(state);
const leavePurgatory = (number: string) => (state: ParticipantsWorkerState) =>
  void state.purgatoryParticipantsMap.delete(number);

/**
 * Polls the participants of one conference, and tells of them when they changed. What the server has accepted of a
 * moderator's commands is told at once, without waiting for the next poll.
 */
export class ParticipantsWorker {
  readonly #serverApi: ParticipantsServerApi;
  readonly #events: WorkerEvents;
  readonly #schedule: IntervalRequester<ParticipantsWorkerState, ParticipantsPage>;
  /**
   * Undefined while nothing is polled. Each start makes a new object, even for the same
   * conference, and comparisons by identity rely on that.
   */
  #state: ParticipantsWorkerState | undefined;
  /**
   * Ends the request of the latest poll. Each request puts its own function here.
   */
  #abortPoll: () => void = noop;
  /**
   * The end of the queue of rights commands. Failures are caught before a promise is stored here,
   * so it never rejects and a refused change doesn't block the next.
   */
  #lastRightsCommand: Promise<unknown> = Promise.resolve();
  /**
   * Never reset; only a difference between two readings means anything.
   */
  #acceptedCommands = 0;

  constructor(requestInterval: number, serverApi: ParticipantsServerApi, events: WorkerEvents) {
    this.#serverApi = serverApi;
    this.#events = events;
    this.#schedule = createIntervalRequester({
      requestInterval,
      isDontStopOnFail: true,
      request: (state) => this.#poll(state),
    });
  }

  get #api() {
    return this.#serverApi.participantsAPI;
  }

  /**
   * A new array at each call, empty while nothing is polled, so a caller can't disturb the map
   * through it.
   */
  get participants(): ParticipantRecord[] {
    return [...(this.#state?.participantsMap.values() ?? [])];
  }

  get purgatoryParticipants(): PurgatoryParticipant[] {
    return [...(this.#state?.purgatoryParticipantsMap.values() ?? [])];
  }

  start(target: PollingTarget): void {
    // Drops the old state first, so that late answers about the previous conference find
    // themselves outdated. This happens even if the new target turns out to be unusable.
    this.close();
    if (!target.conference) {
      this.#events.triggerError(notEnoughData());
      return;
    }
    this.#state = {
      ...target,
      participantsMap: new Map(),
      purgatoryParticipantsMap: new Map(),
      readyState: 'DISCONNECTED',
    };
    this.restart();
  }

  /** Polls at once. */
  restart(): void {
    // State and maps survive a restart. Commands still on their way remain valid, and a first
    // answer equal to the known list brings the connected event without telling the list again.
    this.#stopPolling();
    const state = this.#state;
    if (!state) return;
    state.readyState = 'DISCONNECTED';
    // The answer is tied to the state it was asked for, which may no longer be the current one
    // when it arrives.
    this.#schedule.start(state, { onSuccessRequest: (page) => this.#receive(state, page) });
  }

  close(): void {
    this.#stopPolling();
    this.#state = undefined;
  }

  /**
   * The schedule holds this same state object, so the next request reads the new limit. One
   * already sent keeps the old.
   */
  setLimit({ limit }: Pick<PollingTarget, 'limit'>): void {
    if (this.#state) this.#state.limit = limit;
  }

  disableMics(numbers: string[]) {
    return this.#command(
      (conference) => this.#api.requestDisableMics({ conference, numbers }),
      change(numbers, { isMutedMicFromServer: true }),
    );
  }

  enableMics(numbers: string[]) {
    return this.#command(
      (conference) => this.#api.requestEnableMics({ conference, numbers }),
      change(numbers, { isMutedMicFromServer: false }),
    );
  }

  disableCamera(number: string) {
    return this.#command(
      (conference) => this.#api.requestDisableCamera({ conference, number }),
      change([number], { isMutedCameraFromServer: true }),
    );
  }

  enableCamera(number: string) {
    return this.#command(
      (conference) => this.#api.requestEnableCamera({ conference, number }),
      change([number], { isMutedCameraFromServer: false }),
    );
  }

  /**
   * The two flags change together: whoever is disconnected can be called again. `call` sets both
   * the other way round.
   */
  disconnect(number: string) {
    return this.#command(
      (conference) => this.#api.requestDisconnect({ conference, number }),
      change([number], { isOnline: false, isAllowCall: true }),
    );
  }

  /**
   * Those called count as online as soon as the command is accepted. A later list that says
   * otherwise replaces this.
   */
  call(participants: string[]) {
    return this.#command(
      (conference) => this.#api.requestCallToParticipants({ conference, participants }),
      change(participants, { isOnline: true, isAllowCall: false }),
    );
  }

  remove(participant: string) {
    return this.#command(
      (conference) => this.#api.requestRemoveParticipantFromConference({ conference, participant }),
      (state) => void state.participantsMap.delete(participant),
    );
  }

  enableModerationRights(number: string) {
    return this.#changeRights(number, true);
  }

  disableModerationRights(number: string) {
    return this.#changeRights(number, false);
  }

  moveToSpectators(numbers: string[]) {
    return this.#changeRole(numbers, true);
  }

  moveToParticipants(numbers: string[]) {
    return this.#changeRole(numbers, false);
  }

  /**
   * Only takes the person out of purgatory. The participant's record comes with a later poll, as
   * nothing here could fill it.
   */
  connectUserToConference(account: string) {
    return this.#command(
      (conference) => this.#api.requestConnectToConference({ conference, account }),
      leavePurgatory(account),
    );
  }

  disconnectUserFromPurgatory(account: string) {
    return this.#command(
      (conference) => this.#api.requestDisconnectFromPurgatory({ conference, account }),
      leavePurgatory(account),
    );
  }

  showOnMosaic(participants: string[]) {
    return this.#command(
      (conference) => this.#api.requestShowOnMosaic({ conference, participants }),
      change(participants, { showOnMosaicStatus: 'shown' }),
    );
  }

  hideOnMosaic(participants: string[]) {
    return this.#command(
      (conference) => this.#api.requestHideOnMosaic({ conference, participants }),
      change(participants, { showOnMosaicStatus: 'hidden' }),
    );
  }

  confirmRequestWord(numbers: string[]) {
    return this.#commandOrPoll(
      (conference) => this.#api.requestAcceptWordRequestMultiple({ conference, numbers }),
      lowerHands,
    );
  }

  rejectRequestWord(numbers: string[]) {
    return this.#commandOrPoll(
      (conference) => this.#api.requestRejectWordRequestMultiple({ conference, numbers }),
      lowerHands,
    );
  }

  /**
   * Whoever moves to the stream is marked offline in the conference and keeps the record.
   */
  moveToStream(account: string) {
    return this.#commandOrPoll(
      (conference) => this.#api.requestMoveToWebcast({ conference, account }),
      change([account], { isOnline: false }),
    );
  }

  /**
   * The list names those who are moved, in both directions: with `makeSpectators` false it holds
   * the ones who become participants.
   */
  #changeRole(spectatorsList: string[], makeSpectators: boolean) {
    return this.#command(
      (conference) => this.#api.requestUpdateSpectatorList({ conference, makeSpectators, spectatorsList }),
      change(spectatorsList, { isSpectator: makeSpectators }),
    );
  }

  /**
   * The server takes the moderators only as a whole. So each change waits for the one before and reads them afresh: an
   * older or a partial list would take the rights from whoever is missing in it.
   */
  #changeRights(participant: string, isModerator: boolean) {
    const send = async (conference: string) => {
      // Read when this command's turn comes, not when it was given, so it already includes what
      // the commands before it did.
      const { settings } = await this.#serverApi.requestConference({ conference }).promise;
      // Without a list nothing is sent, since the others' rights would be at stake. An empty list
      // is fine.
      if (!settings?.moderators) throw new Error('The moderators of the conference are unknown');
      // The entries are made text so that they compare with the number. The participant is taken
      // out in both directions and travels beside the list: with moderators 7 and 8 and
      // participant "8", the list sent is "7" alone.
      const moderators = settings.moderators.map(String).filter((number) => number !== participant);
      const call = { conference, participant, moderators };
      await (isModerator
        ? this.#api.requestEnableModerationRights(call)
        : this.#api.requestDisableModerationRights(call));
    };
    const enqueue = (conference: string) => {
      // The caller gets `sent` with its own failure, while the queue goes on with a copy that
      // swallows it.
      const sent = this.#lastRightsCommand.then(() => send(conference));
      this.#lastRightsCommand = sent.catch(noop);
      return sent;
    };
    return this.#command(enqueue, change([participant], { isModerator }));
  }

  /**
   * The common path of all commands. It resolves once the change has been told, or quietly if the
   * request was aborted or the state replaced; other failures reach the caller.
   */
  async #command<Result>(request: (conference: string) => Promise<Result>, update: LocalUpdate<Result>): Promise<void> {
    const state = this.#state;
    if (!state) throw notEnoughData();
    try {
      const result = await request(state.conference);
      // While the request ran, the worker may have been closed or started anew. The server has
      // done its part, but the result belongs to a list that is no longer kept.
      if (state !== this.#state) return;
      // Marks any poll still under way as outdated, so that its answer can't undo the change
      // below.
      this.#acceptedCommands += 1;
      update(state, result);
      this.#tell(state);
    } catch (error) {
      if (!isAbortedOrCanceled(error)) throw error;
    }
  }

  /** For commands whose refusal mostly means that our list is out of date. */
  async #commandOrPoll<Result>(request: (conference: string) => Promise<Result>, update: LocalUpdate<Result>) {
    try {
      // Only a "not supported" refusal leads to a new poll, and then the caller sees no failure.
      // Others are passed on, including the one for a worker without a state.
      await this.#command(request, update);
    } catch (error) {
      if (!hasNotSupportedError(error)) throw error;
      this.restart();
    }
  }

  async #poll(target: PollingTarget): Promise<ParticipantsPage> {
    const { conference, isModerator, limit = 0 } = target;
    // Read before the request goes out. If the count moves from 3 to 4 while the answer is on its
    // way, that answer is dropped and the list is asked for again.
    const acceptedBefore = this.#acceptedCommands;
    const { promise, abort } = this.#api.requestParticipants({
      conference,
      limit: limit > 0 ? String(limit) : undefined,
      filter: isModerator ? 'withAnonymousEnabled' : undefined,
      type: 'short',
    });
    // Stored before waiting, so that stopping can end this very request.
    this.#abortPoll = abort;
    const page = await promise;
    // It may tell how things were before the command, which would seem to come undone.
    return acceptedBefore === this.#acceptedCommands ? page : this.#poll(target);
  }

  #stopPolling(): void {
    // Both steps are needed: the schedule sends the requests, and the abort ends one that may
    // still be open.
    this.#schedule.stop();
    this.#abortPoll();
    this.#abortPoll = noop;
  }

  #receive(state: ParticipantsWorkerState, page: ParticipantsPage): void {
    // Told before the list, so listeners hear of the connection first.
    if (state.readyState === 'DISCONNECTED') {
      state.readyState = 'CONNECTED';
      this.#events.triggerConnected();
    }
    const { participants, purgatoryParticipants = [], total, totalOnline, maxParticipants } = page;
    // With a limit of 50 and a total of 200 the lengths differ, so such a partial list is taken as
    // new at each poll without comparing records.
    const hasNewList = participants.length !== total || hasParticipantsListChanged(state.participantsMap, participants);
    const hasNewPurgatory = hasPurgatoryListChanged(state.purgatoryParticipantsMap, purgatoryParticipants);
    const hasNewTotals = state.totalOnline !== totalOnline || state.maxParticipants !== maxParticipants;
    // An unchanged list keeps its old map, and with it the same record objects.
    if (hasNewList) state.participantsMap = byNumber(participants);
    if (hasNewPurgatory) state.purgatoryParticipantsMap = byNumber(purgatoryParticipants);
    // Written before telling, since `#tell` takes the totals from the state. A total missing in
    // the answer clears the old one.
    Object.assign(state, { totalOnline, maxParticipants });
    // A listener of the connected event may have closed or restarted the worker with another
    // target just now, so the state is compared once more.
    if (state === this.#state && (hasNewList || hasNewPurgatory || hasNewTotals)) this.#tell(state);
  }

  /**
   * The totals come from the argument but the lists from the current state, so callers must first
   * make sure that the two are the same.
   */
  #tell({ totalOnline, maxParticipants }: ParticipantsWorkerState): void {
    const { participants, purgatoryParticipants } = this;
    this.#events.triggerReceiveParticipants({ participants, purgatoryParticipants, totalOnline, maxParticipants });
  }
}
