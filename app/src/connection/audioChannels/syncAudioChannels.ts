import { when } from 'mobx';

import { isCancelError, type AbortableRequest } from '@pelora/async';
import { OperationRelevance, ReactionDisposers, watchReaction } from '@pelora/framework';
import { TimeoutRequester } from '@pelora/timeout-requester';
import { deferred, noop } from '@pelora/utils';

import type { SelectedChannels } from '../contracts';
import type { ConnectionStateInstance } from '../model/ConnectionStateModel';
import { watchWhile } from '../model/subscribers';
import type { SipConnectionService } from '../services/SipConnectionService';
import type { AudioChannelsPort, ChannelRecord, ChannelSelection } from './audioChannelsPort';
import {
  formatChannels,
  isValidPair,
  parseChannels,
  toCanonical,
  toChannelRecords,
  toProfileChannels,
  toServerChannels,
  withoutReservedOutput,
} from './channelLists';

/** An interpreter's channels may follow in a notice of their own. */
const INTERPRETER_NOTICE_WAIT_MS = 5000;

type Inputs = {
  port: AudioChannelsPort;
  model: Pick<ConnectionStateInstance, 'isCallInProgress' | 'isPeerToPeerCall' | 'room' | 'user' | 'statusesRoot'>;
  connection: Pick<
    SipConnectionService,
    'waitForSelectedChannels' | 'sendSelectedChannels' | 'subscribeSelectedChannelsChanged'
  >;
};

type RoomChannels = { channels: ChannelRecord[]; privateChannels: ChannelRecord[]; privateChannel: string | undefined };

/** For the time of a conference call, keeps the room's channels, the server's choice and the user's in agreement. */
export function syncAudioChannels(inputs: Inputs): { destroy: () => void } {
  const { model } = inputs;
  const synchroniser = new AudioChannelsSynchroniser(inputs);
  const watchRooms = () => {
    synchroniser.reset();
    synchroniser.startWaiting();
    return watchReaction(
      () => model.room,
      (room) => synchroniser.enterRoom(room),
      { fireImmediately: true },
    );
  };
  const stop = watchWhile(() => model.isCallInProgress && !model.isPeerToPeerCall, watchRooms, {
    onLeave: () => synchroniser.reset(),
  });
  return {
    destroy() {
      stop();
      synchroniser.reset();
    },
  };
}

class AudioChannelsSynchroniser {
  private readonly relevance = new OperationRelevance();
  /** All that runs for the present room. */
  private readonly running = new ReactionDisposers();
  private wait: AbortableRequest<SelectedChannels> | undefined;
  private room: string | undefined;
  /** The pair last sent or received, so that the server's own choice isn't sent back to it. */
  private lastPair: SelectedChannels | undefined;

  constructor(private readonly inputs: Inputs) {}

  reset(): void {
    const { profile } = this.inputs.port;
    this.relevance.cancelOperations();
    this.running.unsubscribe();
    this.wait = undefined;
    this.room = undefined;
    profile.setNotAvailable();
    profile.setIsUsingPrivateChannel(false);
    profile.setPrivateAudioChannel(undefined);
  }

  /** The server names the channels right after the room, in the same message: the wait must stand by then. */
  startWaiting(): AbortableRequest<SelectedChannels> {
    this.wait ??= this.own(this.waitForSelection());
    return this.wait;
  }

  enterRoom(room: string | undefined): void {
    if (this.room !== undefined) this.reset();
    const wait = this.startWaiting();
    if (!room) return;
    this.room = room;
    // A waiting room has no channels, and the server refuses every question about it.
    if (this.inputs.model.statusesRoot.call.isPurgatory()) return;
    this.inputs.port.profile.setRequested();
    void this.synchronise(room, wait.promise);
  }

  private async synchronise(room: string, selection: Promise<SelectedChannels>): Promise<void> {
    const { profile, effects } = this.inputs.port;
    const operationId = this.relevance.getCurrentOperationId();
    const check = () => this.relevance.checkCancellation(operationId);
    try {
      // A guest asks with the token that came with the room, and that is being stored in this very moment.
      await Promise.resolve();
      check();
      const [channels, selected] = await Promise.all([this.loadChannels(room, check), selection]);
      check();
      this.takeOver(channels, selected);
    } catch (error) {
      if (!this.relevance.hasCurrent(operationId) || isCancelError(error)) return;
      this.running.unsubscribe();
      profile.setNotAvailable();
      effects.onError(error);
    }
  }

  /** Some servers send the token after the room, and refuse a guest until then. */
  private async loadChannels(room: string, check: () => void): Promise<RoomChannels> {
    const { call } = this.inputs.model.statusesRoot;
    const isTokenPending = call.isRoomPendingAuth();
    try {
      return await this.requestChannels(room);
    } catch (error) {
      check();
      if (!isTokenPending) throw error;
      const token = when(() => !call.isRoomPendingAuth());
      await this.own({ promise: token, abort: () => token.cancel() }).promise;
      check();
      return this.requestChannels(room);
    }
  }

  private async requestChannels(conference: string): Promise<RoomChannels> {
    const { serverApi } = this.inputs.port;
    const { user: participant } = this.inputs.model;
    const [lists, number] = await Promise.all([
      this.own(serverApi.requestAudioChannels({ conference })).promise,
      participant ? this.own(serverApi.requestPrivateChannel({ conference, participant })).promise : undefined,
    ]);
    return {
      channels: toChannelRecords(lists.public),
      privateChannels: toChannelRecords(lists.private),
      privateChannel: number?.toString(),
    };
  }

  private takeOver({ channels, privateChannels, privateChannel }: RoomChannels, selected: SelectedChannels): void {
    const { profile, effects, options } = this.inputs.port;
    const served = isValidPair(selected, channels, privateChannel)
      ? withoutReservedOutput(selected)
      : firstOf(channels);
    this.lastPair = toCanonical(served);
    const initial = { inputChannels: options.initialInputChannels, outputChannels: options.initialOutputChannels };
    const pair = isValidPair(initial, channels, privateChannel) ? initial : served;

    profile.updateChannels(channels);
    profile.updatePrivateChannels(privateChannels);
    profile.setPrivateAudioChannel(privateChannel);
    this.apply(pair, privateChannel);
    if (profile.getSelection().isInterpreter) this.setTranslationDirection(pair, privateChannel);
    profile.setAvailable();
    this.followUser();
    this.followServer();
    effects.onSyncedChannels();
  }

  private followUser(): void {
    const { profile, options } = this.inputs.port;
    const quiet = new TimeoutRequester();
    this.running.addDisposer(() => quiet.cancelRequest());
    this.running.addDisposer(
      watchReaction(
        () => profile.getSelection(),
        (selection) => quiet.request(() => this.send(selection), options.waitDebounceSyncChannels ?? 0),
        { compare: 'structural', fireImmediately: options.isSendAudioChannelsImmediately },
      ),
    );
  }

  private followServer(): void {
    const { profile } = this.inputs.port;
    this.running.addDisposer(
      this.inputs.connection.subscribeSelectedChannelsChanged((pair) => {
        const { privateAudioChannel } = profile.getSelection();
        if (!isValidPair(pair, profile.getChannels(), privateAudioChannel)) return;
        this.lastPair = toCanonical(pair);
        this.apply(pair, privateAudioChannel);
      }),
    );
  }

  private send(selection: ChannelSelection): void {
    const { effects } = this.inputs.port;
    const { inputChannelsForServer, outputChannelsForServer } = toServerChannels(selection);
    const pair = toCanonical({
      inputChannels: formatChannels(inputChannelsForServer),
      outputChannels: formatChannels(outputChannelsForServer),
    });
    if (pair.inputChannels === this.lastPair?.inputChannels && pair.outputChannels === this.lastPair.outputChannels)
      return;
    this.lastPair = pair;
    const operationId = this.relevance.getCurrentOperationId();
    this.inputs.connection.sendSelectedChannels(pair).catch((error: unknown) => {
      if (this.relevance.hasCurrent(operationId)) effects.onError(error);
    });
    effects.onSendingChannels(pair);
  }

  private apply(pair: SelectedChannels, privateChannel: string | undefined): void {
    const { profile, effects } = this.inputs.port;
    const endHiding = effects.temporaryHideChannelSettings();
    try {
      profile.setAudioChannels(toProfileChannels(pair, privateChannel));
    } finally {
      endHiding();
    }
  }

  private setTranslationDirection({ outputChannels }: SelectedChannels, privateChannel: string | undefined): void {
    const { profile, effects } = this.inputs.port;
    const outputs = parseChannels(outputChannels).map(({ id }) => id);
    if (outputs.length > (privateChannel && outputs.includes(privateChannel) ? 2 : 1)) {
      effects.onIncorrectConfiguration();
      return;
    }
    const floor = profile.getFloorChannelId();
    if (outputs.length === 0 && floor === undefined) return;
    profile.setPrimaryTranslationDirection(outputs.length === 0 ? floor : outputs.find((id) => id !== privateChannel));
    profile.setSecondaryTranslationDirection(undefined);
  }

  private waitForSelection(): AbortableRequest<SelectedChannels> {
    const { connection, port } = this.inputs;
    const selected = connection.waitForSelectedChannels();
    if (!port.profile.getSelection().isInterpreter) return selected;
    const notice = deferred<SelectedChannels | undefined>();
    const unsubscribe = connection.subscribeSelectedChannelsChanged((pair) => endNoticeWait(pair));
    const timer = setTimeout(() => endNoticeWait(), INTERPRETER_NOTICE_WAIT_MS);
    function endNoticeWait(pair?: SelectedChannels) {
      unsubscribe();
      clearTimeout(timer);
      notice.resolve(pair);
    }
    return {
      promise: Promise.all([notice.promise, selected.promise]).then(([noticed, pair]) => noticed ?? pair),
      abort() {
        endNoticeWait();
        selected.abort();
      },
    };
  }

  /** Aborted with the room, whether or not anybody waits for it by then. */
  private own<Result>(request: AbortableRequest<Result>): AbortableRequest<Result> {
    request.promise.catch(noop);
    this.running.addDisposer(() => request.abort());
    return request;
  }
}

function firstOf([channel]: readonly ChannelRecord[]): SelectedChannels {
  if (!channel) throw new Error('No enabled public audio channels');
  return { inputChannels: channel.id, outputChannels: channel.id };
}
