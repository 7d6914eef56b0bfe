import { observable, runInAction, when } from 'mobx';

import type { AbortableRequest } from '@pelora/async';
import {
  createWhenWithTimeout,
  OperationRelevance,
  ReactionDisposers,
  reactOnTrue,
  watchReaction,
} from '@pelora/framework';
import { computeBackoff, TimeoutRequester } from '@pelora/timeout-requester';
import { msPerMinute, msPerSecond, noop } from '@pelora/utils';

import type { SelectedChannels } from '../contracts';
import type { ConnectionStateInstance } from '../model/ConnectionStateModel';
import { watchWhile } from '../model/subscribers';
import type { SipConnectionService } from '../services/SipConnectionService';
import type { AudioChannelsPort, ChannelRecord } from './audioChannelsPort';
import {
  isSamePair,
  isValidPair,
  parseChannels,
  toChannelRecords,
  toProfileChannels,
  toServerChannels,
  withoutReservedOutput,
} from './channelLists';

/** An interpreter's channels may follow in a notice of their own. */
const INTERPRETER_NOTICE_WAIT_MS = 5 * msPerSecond;
const RETRY = { baseBackoffMs: 2 * msPerSecond, maxBackoffMs: msPerMinute, backoffFactor: 2, jitter: 'equal' } as const;
const MOST_PRIVATE_CHANNEL_REQUESTS = 10;

type Inputs = {
  port: AudioChannelsPort;
  model: Pick<
    ConnectionStateInstance,
    'isCallInProgress' | 'isCallOngoing' | 'isPeerToPeerCall' | 'room' | 'user' | 'statusesRoot'
  >;
  connection: Pick<SipConnectionService, 'sendSelectedChannels' | 'subscribeSelectedChannelsChanged' | 'subscribe'>;
};

type RoomChannels = { channels: ChannelRecord[]; privateChannels: ChannelRecord[] };

/** What a call knows of its room, also after a break. */
type RoomRecord = RoomChannels & {
  room: string;
  /** The interpreter's own. */
  privateChannel: string | undefined;
  /** As the profile has it, in the server's words. */
  pair: SelectedChannels;
  /** The server's choice, or the user's, which the server may not have taken yet. */
  state: 'served' | 'sent' | 'taken';
};

/** For the time of a conference call, keeps the room's channels, the server's choice and the user's in agreement. */
export function syncAudioChannels(inputs: Inputs): { destroy: () => void } {
  const { model } = inputs;
  const synchroniser = new AudioChannelsSynchroniser(inputs);
  const watchRooms = () => {
    // The server names the channels right after the room, in the same message.
    const stopListening = synchroniser.listen();
    const stopWatching = watchReaction(
      () => model.room,
      (room, previous) => {
        if (previous !== undefined) synchroniser.forgetHeard();
        synchroniser.enterRoom(room);
      },
      { fireImmediately: true },
    );
    return () => {
      stopWatching();
      stopListening();
    };
  };
  const stops = [
    watchWhile(() => model.isCallInProgress && !model.isPeerToPeerCall, watchRooms, {
      onLeave: () => synchroniser.reset(),
    }),
    reactOnTrue(
      () => !model.isCallOngoing,
      () => synchroniser.forgetRoom(),
    ),
  ];
  return {
    destroy() {
      for (const stop of stops) stop();
      synchroniser.forgetRoom();
      synchroniser.reset();
    },
  };
}

class AudioChannelsSynchroniser {
  private readonly relevance = new OperationRelevance();
  /** All that runs for the present room. */
  private readonly running = new ReactionDisposers();
  /** The server's choice on entering the room, and the newest since. */
  private readonly heard = observable<{ welcome?: SelectedChannels; notice?: SelectedChannels }>(
    {},
    {},
    { deep: false },
  );
  private record: RoomRecord | undefined;
  /** The user's choice is under way. What the server says before it has answered, `notice`, is older than that choice. */
  private message: { notice?: SelectedChannels } | undefined;

  constructor(private readonly inputs: Inputs) {}

  listen(): () => void {
    const { connection } = this.inputs;
    this.forgetHeard();
    const stops = [
      connection.subscribe('api:channels:all', (pair) => runInAction(() => (this.heard.welcome = pair))),
      connection.subscribeSelectedChannelsChanged((pair) => runInAction(() => (this.heard.notice = pair))),
    ];
    return () => stops.forEach((stop) => stop());
  }

  forgetHeard(): void {
    runInAction(() => Object.assign(this.heard, { welcome: undefined, notice: undefined }));
  }

  forgetRoom(): void {
    this.record = undefined;
  }

  reset(): void {
    const { profile } = this.inputs.port;
    this.relevance.cancelOperations();
    this.running.unsubscribe();
    this.message = undefined;
    profile.setNotAvailable();
    profile.setIsUsingPrivateChannel(false);
    profile.setPrivateAudioChannel(undefined);
  }

  enterRoom(room: string | undefined): void {
    this.reset();
    // A waiting room has no channels, and the server refuses every question about it.
    if (!room || this.inputs.model.statusesRoot.call.isPurgatory()) return;
    if (this.record?.room !== room) this.record = undefined;
    // Until this arrives, an interpreter who rests speaks to the floor.
    if (this.record && this.record.state !== 'served') this.send(this.record);
    this.followConnection();
    this.inputs.port.profile.setRequested();
    void this.synchronise(room);
  }

  private async synchronise(room: string): Promise<void> {
    const { profile, effects } = this.inputs.port;
    const operationId = this.relevance.getCurrentOperationId();
    try {
      // A guest asks with the token that came with the room, and that is being stored in this very moment.
      await this.waitFor({ promise: Promise.resolve(), abort: noop });
      const lists = this.record ?? (await this.loadLists(room));
      const { isInterpreter } = profile.getSelection();
      const privateChannel =
        this.record?.privateChannel ?? (isInterpreter ? await this.loadPrivateChannel(room) : undefined);
      const welcome = when(() => this.heard.welcome !== undefined);
      await this.waitFor({ promise: welcome, abort: () => welcome.cancel() });
      if (isInterpreter) await this.waitUntil(() => this.heard.notice !== undefined, INTERPRETER_NOTICE_WAIT_MS);
      this.takeOver(room, lists, privateChannel, isInterpreter);
    } catch (error) {
      if (!this.relevance.hasCurrent(operationId)) return;
      this.running.unsubscribe();
      profile.setNotAvailable();
      effects.onError(error);
    }
  }

  private loadLists(conference: string): Promise<RoomChannels> {
    return this.ask(() => {
      const { promise, abort } = this.inputs.port.serverApi.requestAudioChannels({ conference });
      const lists = promise.then((answer) => ({
        channels: toChannelRecords(answer.public),
        privateChannels: toChannelRecords(answer.private),
      }));
      return { promise: lists, abort };
    });
  }

  private async loadPrivateChannel(conference: string): Promise<string | undefined> {
    const { serverApi } = this.inputs.port;
    const { user: participant } = this.inputs.model;
    if (!participant) return undefined;
    const request = () => serverApi.requestPrivateChannel({ conference, participant });
    return (await this.ask(request, MOST_PRIVATE_CHANNEL_REQUESTS))?.toString();
  }

  /** Asks again after each failure. */
  private async ask<Answer>(request: () => AbortableRequest<Answer>, limit: number): Promise<Answer | undefined>;
  private async ask<Answer>(request: () => AbortableRequest<Answer>): Promise<Answer>;
  private async ask<Answer>(request: () => AbortableRequest<Answer>, limit = Infinity): Promise<Answer | undefined> {
    const { call } = this.inputs.model.statusesRoot;
    const operationId = this.relevance.getCurrentOperationId();
    for (let attempt = 1; attempt <= limit; attempt += 1) {
      const isTokenPending = call.isRoomPendingAuth();
      try {
        return await this.waitFor(request());
      } catch (error) {
        if (!this.relevance.hasCurrent(operationId)) throw error;
        this.inputs.port.effects.onError(error);
      }
      // Some servers send the token after the room, and refuse a guest until then.
      await this.waitUntil(() => isTokenPending && !call.isRoomPendingAuth(), computeBackoff(attempt, RETRY));
    }
    return undefined;
  }

  private takeOver(
    room: string,
    { channels, privateChannels }: RoomChannels,
    privateChannel: string | undefined,
    isInterpreter: boolean,
  ): void {
    const { profile, effects } = this.inputs.port;
    const chosen = this.record?.state === 'served' ? undefined : this.record;
    const heard = [this.heard.notice, this.heard.welcome];
    const served = heard.find((pair) => pair && isValidPair(pair, channels, privateChannel));
    const pair = chosen?.pair ?? served ?? firstOf(channels);
    const record: RoomRecord = { room, channels, privateChannels, privateChannel, pair, state: 'served' };

    profile.updateChannels(channels);
    profile.updatePrivateChannels(privateChannels);
    profile.setPrivateAudioChannel(privateChannel);
    this.record = record;
    this.apply(record, pair);
    // With the choice that she has made before a break, she also keeps the directions that she has set.
    if (isInterpreter && !chosen?.privateChannel) this.setTranslationDirection(record);
    profile.setAvailable();
    // Again, since what the server has said meanwhile may have undone it.
    if (chosen) this.send(record);
    this.followUser();
    this.followServer();
    // Her profile may come later than the room.
    if (!isInterpreter)
      this.running.addDisposer(
        when(
          () => profile.getSelection().isInterpreter,
          () => this.enterRoom(room),
        ),
      );
    effects.onSyncedChannels();
  }

  private followUser(): void {
    const { profile, options } = this.inputs.port;
    const quiet = new TimeoutRequester();
    this.running.addDisposer(
      watchReaction(
        () => profile.getSelection(),
        () => quiet.request(() => this.sendNewChoice(), options.waitDebounceSyncChannels ?? 0),
        { compare: 'structural' },
      ),
    );
    this.running.addDisposer(() => {
      quiet.cancelRequest();
      // The call may break in the moment after the choice.
      this.noteChoice();
    });
  }

  private followServer(): void {
    this.running.addDisposer(this.inputs.connection.subscribeSelectedChannelsChanged((pair) => this.hear(pair)));
  }

  /** A message that was on its way when the connection broke is lost, and fails only half a minute later. */
  private followConnection(): void {
    for (const event of ['connection:connected', 'auto-connect:signaling-restored'] as const) {
      const sendAgain = () => {
        if (this.record?.state === 'sent') this.send(this.record);
      };
      this.running.addDisposer(this.inputs.connection.subscribe(event, sendAgain));
    }
  }

  private hear(pair: SelectedChannels): void {
    const { record } = this;
    if (!record || !isValidPair(pair, record.channels, record.privateChannel)) return;
    this.sendNewChoice();
    if (this.message) this.message.notice = pair;
    else if (!isSamePair(pair, record.pair)) {
      record.state = 'served';
      this.apply(record, pair);
    } else if (record.state === 'sent') record.state = 'taken';
  }

  private sendNewChoice(): void {
    if (this.record && this.noteChoice()) this.send(this.record);
  }

  /** True if the user has changed anything since the last look. */
  private noteChoice(): boolean {
    const { record } = this;
    if (!record) return false;
    const pair = this.readProfile(record);
    if (isSamePair(pair, record.pair)) return false;
    Object.assign(record, { pair, state: 'sent' });
    return true;
  }

  private send(record: RoomRecord): void {
    const { effects } = this.inputs.port;
    const message: typeof this.message = {};
    const isNewest = () => this.message === message;
    this.message = message;
    record.state = 'sent';
    this.inputs.connection.sendSelectedChannels(record.pair).then(
      () => {
        if (!isNewest()) return;
        this.message = undefined;
        record.state = 'taken';
      },
      (error: unknown) => {
        if (!isNewest()) return;
        this.message = undefined;
        effects.onError(error);
        if (message.notice) this.hear(message.notice);
      },
    );
    effects.onSendingChannels(record.pair);
  }

  private readProfile({ privateChannel }: RoomRecord): SelectedChannels {
    return toServerChannels(this.inputs.port.profile.getSelection(), privateChannel);
  }

  private apply(record: RoomRecord, pair: SelectedChannels): void {
    const { profile, effects } = this.inputs.port;
    const endHiding = effects.temporaryHideChannelSettings();
    try {
      profile.setAudioChannels(toProfileChannels(withoutReservedOutput(pair), record.privateChannel));
    } finally {
      endHiding();
    }
    // So that the server's own choice isn't taken for the user's.
    record.pair = this.readProfile(record);
  }

  private setTranslationDirection({ pair, privateChannel }: RoomRecord): void {
    const { profile, effects } = this.inputs.port;
    const outputs = parseChannels(withoutReservedOutput(pair).outputChannels)
      .map(({ id }) => id)
      .filter((id) => id !== privateChannel);
    if (outputs.length > 1) {
      effects.onIncorrectConfiguration();
      return;
    }
    const [primary = profile.getFloorChannelId()] = outputs;
    if (primary === undefined) return;
    profile.setPrimaryTranslationDirection(primary);
    profile.setSecondaryTranslationDirection(undefined);
  }

  private async waitUntil(predicate: () => boolean, limit: number): Promise<void> {
    const wait = createWhenWithTimeout(predicate, limit);
    await this.waitFor({ promise: wait.when().catch(noop), abort: wait.dispose });
  }

  /** What is waited for ends with the room, and so does whoever waits. */
  private async waitFor<Result>({ promise, abort }: AbortableRequest<Result>): Promise<Result> {
    const operationId = this.relevance.getCurrentOperationId();
    const release = this.running.addDisposer(abort);
    try {
      return await promise;
    } finally {
      release();
      this.relevance.checkCancellation(operationId);
    }
  }
}

function firstOf([channel]: readonly ChannelRecord[]): SelectedChannels {
  if (!channel) throw new Error('No enabled public audio channels');
  return { inputChannels: channel.id, outputChannels: channel.id };
}
