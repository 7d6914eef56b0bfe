import { assign, createActor, setup, waitFor, type SnapshotFrom } from 'xstate';

type StateEvent = { type: 'EVENT_START' | 'EVENT_START_FINISHED' | 'EVENT_STOP' | 'EVENT_STOP_FINISHED' };

/** Counts those who want the video. Between the first and the last of them it is started; both ways take their time. */
const machine = setup({
  types: { context: {} as { countListeners: number }, events: {} as StateEvent },
  guards: { hasNoListeners: ({ context }) => context.countListeners === 0 },
  actions: {
    addListener: assign({ countListeners: ({ context }) => context.countListeners + 1 }),
    removeListener: assign({ countListeners: ({ context }) => Math.max(0, context.countListeners - 1) }),
  },
}).createMachine({
  id: 'requestVideoTrack',
  context: { countListeners: 0 },
  initial: 'STOPPED',
  states: {
    STOPPED: {
      on: { EVENT_START: { guard: 'hasNoListeners', target: 'START_IN_PROGRESS', actions: 'addListener' } },
    },
    START_IN_PROGRESS: { on: { EVENT_START_FINISHED: 'STARTED' } },
    STARTED: {
      always: { guard: 'hasNoListeners', target: 'STOP_IN_PROGRESS' },
      on: { EVENT_START: { actions: 'addListener' }, EVENT_STOP: { actions: 'removeListener' } },
    },
    STOP_IN_PROGRESS: { on: { EVENT_STOP_FINISHED: 'STOPPED' } },
  },
});

export type StateAnswer = {
  /** This call is the one that has to start or stop the video. */
  isSuccess: boolean;
  countListeners: number;
};

export class RequestVideoTrackState {
  private readonly actor = createActor(machine).start();

  toStart(): Promise<StateAnswer> {
    return this.sendWhenSettled('EVENT_START', 'START_IN_PROGRESS');
  }

  toStop(): Promise<StateAnswer> {
    return this.sendWhenSettled('EVENT_STOP', 'STOP_IN_PROGRESS');
  }

  finishStart(): void {
    this.actor.send({ type: 'EVENT_START_FINISHED' });
  }

  finishStop(): void {
    this.actor.send({ type: 'EVENT_STOP_FINISHED' });
  }

  /** Several may wait for one change, and the first to go on may begin the next: so each looks again before it sends. */
  private async sendWhenSettled(
    type: 'EVENT_START' | 'EVENT_STOP',
    wanted: 'START_IN_PROGRESS' | 'STOP_IN_PROGRESS',
  ): Promise<StateAnswer> {
    while (!isSettled(this.actor.getSnapshot())) await waitFor(this.actor, isSettled);
    this.actor.send({ type });
    const snapshot = this.actor.getSnapshot();
    return { isSuccess: snapshot.matches(wanted), countListeners: snapshot.context.countListeners };
  }
}

function isSettled(snapshot: SnapshotFrom<typeof machine>): boolean {
  return snapshot.matches('STOPPED') || snapshot.matches('STARTED');
}
