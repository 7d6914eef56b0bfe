import { runCleanups, type AbortableRequest } from '@pelora/async';
import { StoreService } from '@pelora/framework';
import { deferred } from '@pelora/utils';
import { computed, observable, runInAction } from 'mobx';

import { createActionCanceledError } from '../actionCanceledError';
import { mapCommands, type Command } from '../catalogue/commands';
import { resolveNotificator, type StoreNotificator } from '../catalogue/notificator';
import type { SendSystemNotify, ShowParameters } from '../catalogue/port';
import { toMessageValues } from '../messageValues';
import type { NotificationsModel } from '../model/NotificationsModel';
import { createSnapshot, type NotificationRecord, type NotificationsSnapshot } from '../snapshot';
import { createPort } from './createPort';
import { createRow, type NotificationRow } from './rows';

export type NotificationsPhase = 'running' | 'paused' | 'suspended' | 'destroyed';

export type NotificationsContext = {
  instance: NotificationsModel;
  dependencies: { coreApi: { sendSystemNotify?: SendSystemNotify } };
};

/** A command of the catalogue that has not ended yet. */
type CommandRequest = { abort(): void };

/** A notification whose caller may still hear of it. */
type TrackedShow = { isAwaited: boolean; owner: CommandRequest | undefined; cancel(): void };

export type PauseHandle = {
  /** Counts once. The store runs again when all pauses have ended. */
  resume(): void;
  /** What failed when the store stopped. */
  errors: readonly unknown[];
};

/**
 * Keeps callers and the stack apart in time. Callers wait for answers as long as a question stands there, and screens hold
 * its buttons. Each pause and the end of the store begin a new generation: questions of the older one are withdrawn, and
 * what it left behind has no effect any more.
 */
export class NotificationsLifecycle extends StoreService<NotificationsContext> {
  private readonly life = observable<{ phase: NotificationsPhase; generation: number }>({
    phase: 'running',
    generation: 0,
  });
  private readonly pauses = new Set<symbol>();
  private pauseErrors: readonly unknown[] = [];

  private readonly commands = new WeakSet<Command>();
  private readonly requests = new Set<CommandRequest>();
  private readonly shows = new Set<TrackedShow>();
  /** The command that is being started: it owns what it shows. */
  private invoking?: CommandRequest;

  private lastSnapshot?: NotificationsSnapshot<NotificationRecord>;
  private readonly snapshot = computed(() => createSnapshot(this.instance));
  private readonly currentRows = computed(() => this.createRows());

  readonly notificator = this.bindCatalog(
    resolveNotificator({
      port: createPort(this.instance, (parameters) => this.show(parameters)),
      sendSystemNotify: this.dependencies.coreApi.sendSystemNotify && this.sendSystemNotify.bind(this),
    }),
  );

  getPhase(): NotificationsPhase {
    return this.life.phase;
  }

  isActive(): boolean {
    return this.life.phase === 'running';
  }

  assertActive(): void {
    if (!this.isActive()) throw createInactiveError();
  }

  assertOwnCommand(command: Command): void {
    if (!this.commands.has(command)) throw new TypeError('Catalog command belongs to another Notifications Store');
  }

  /** After the end of the store, what it held then. */
  getSnapshot(): NotificationsSnapshot<NotificationRecord> {
    return this.life.phase === 'destroyed' && this.lastSnapshot ? this.lastSnapshot : this.snapshot.get();
  }

  /** Oldest first. */
  rows(): readonly NotificationRow[] {
    return this.life.phase === 'destroyed' ? [] : this.currentRows.get();
  }

  /** Runs a function of the bound catalogue. Aborting it withdraws the notifications that it has shown. */
  runCatalog(command: Command, parameters: readonly unknown[]): AbortableRequest<unknown> {
    this.assertActive();
    const { promise, resolve, reject } = deferred<unknown>();
    const request: CommandRequest = {
      abort: () => {
        if (!this.requests.delete(request)) return;
        reject(createActionCanceledError());
        this.cancelShows([...this.shows].filter(({ owner }) => owner === request));
      },
    };
    this.requests.add(request);
    new Promise((start) => start(this.invoke(request, () => command(...parameters)))).then(
      (result) => {
        if (this.requests.delete(request)) resolve(result);
      },
      (error: unknown) => {
        if (this.requests.delete(request)) reject(toCommandError(error));
      },
    );
    return { promise, abort: request.abort };
  }

  /** Withdraws everything that somebody waits for. The other notifications are out of sight until the pause ends. */
  pause(): PauseHandle {
    if (this.hasEnded()) throw createInactiveError();
    const token = Symbol('pause');
    this.pauses.add(token);
    if (this.pauses.size === 1) {
      this.pauseErrors = [];
      try {
        this.startGeneration('paused');
      } catch (error) {
        this.pauseErrors = [error];
      }
    }
    return {
      resume: () => {
        if (this.pauses.delete(token) && this.pauses.size === 0) this.setPhase('running');
      },
      errors: this.pauseErrors,
    };
  }

  /** Ends the store's work for good. What it holds can still be read. */
  suspend(): void {
    if (this.hasEnded()) return;
    this.pauses.clear();
    this.startGeneration('suspended');
  }

  override dispose(): void {
    try {
      this.suspend();
    } finally {
      this.lastSnapshot = this.getSnapshot();
      this.shows.clear();
      this.setPhase('destroyed');
    }
  }

  private hasEnded(): boolean {
    return this.life.phase === 'suspended' || this.life.phase === 'destroyed';
  }

  private setPhase(phase: NotificationsPhase): void {
    runInAction(() => (this.life.phase = phase));
  }

  private startGeneration(phase: 'paused' | 'suspended'): void {
    runInAction(() => {
      this.life.generation += 1;
      this.life.phase = phase;
    });
    const aborts = [...this.requests].map(({ abort }) => abort);
    runCleanups([...aborts, () => this.cancelShows([...this.shows])], 'Notifications suspend failed');
  }

  /** Plain messages outlive a pause: nobody waits for them. */
  private cancelShows(shows: readonly TrackedShow[]): void {
    const unwanted = this.life.phase === 'paused' ? shows.filter(({ isAwaited }) => isAwaited) : shows;
    runCleanups(
      unwanted.map(({ cancel }) => cancel),
      'Notification cancellation failed',
    );
  }

  private invoke<Result>(request: CommandRequest, command: () => Result): Result {
    const outer = this.invoking;
    this.invoking = request;
    try {
      return runInAction(command);
    } finally {
      this.invoking = outer;
    }
  }

  /** The catalogue as callers get it: refused while the store doesn't run. */
  private bindCatalog(catalogue: StoreNotificator): StoreNotificator {
    return mapCommands(catalogue, (command) => {
      const bound: Command = (...parameters) => {
        this.assertActive();
        return command(...parameters);
      };
      this.commands.add(bound);
      return bound;
    }) as StoreNotificator;
  }

  private show({
    values: givenValues,
    onShown,
    onClose,
    actions,
    ...notification
  }: ShowParameters): string | undefined {
    const values = toMessageValues(givenValues);
    let id: string | undefined;
    const tracked: TrackedShow = {
      isAwaited: notification.type === 'confirmation' || notification.type === 'info-actions',
      owner: this.invoking,
      cancel: () => {
        if (!this.shows.delete(tracked)) return;
        onClose?.();
        if (!this.hasEnded()) this.instance.remove((item) => item.id === id);
      },
    };
    this.shows.add(tracked);
    id = this.instance.show(
      {
        ...notification,
        values,
        actions: actions?.map((action) => ({
          ...action,
          callback: () => {
            if (this.shows.has(tracked)) action.callback();
          },
        })),
        onClose: () => {
          if (this.shows.delete(tracked)) onClose?.();
        },
      },
      () => onShown?.(values),
    );
    // Nobody can answer a question that isn't shown, and its caller mustn't take that for a yes.
    if (id === undefined) tracked.cancel();
    return id;
  }

  private async sendSystemNotify(...parameters: Parameters<SendSystemNotify>): Promise<void> {
    this.assertActive();
    const { generation } = this.life;
    await this.dependencies.coreApi.sendSystemNotify?.(...parameters);
    this.assertActive();
    if (generation !== this.life.generation) throw createActionCanceledError();
  }

  private createRows(): readonly NotificationRow[] {
    const { generation } = this.life;
    const operate = (work: (model: NotificationsModel) => void) => {
      if (this.isActive() && generation === this.life.generation) runInAction(() => work(this.instance));
    };
    return Object.values(this.snapshot.get().notificationsStack._stack).map((record) =>
      createRow(record, this.instance.getNotification(record.id)?.handlers.actions ?? [], operate),
    );
  }
}

function createInactiveError(): Error {
  return new Error('Notifications Store is suspended or destroyed');
}

function toCommandError(error: unknown): Error {
  return error instanceof Error ? error : new Error('Notifications catalog command failed', { cause: error });
}
