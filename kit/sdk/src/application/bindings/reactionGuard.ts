/*
 * Turns a changing condition into calls to `start` and `stop`. A guarded reaction reads the
 * switch, the predicate and the key, and hands its verdict to `decide`, which compares it with the
 * remembered state. The returned `start` and `stop` only turn the switch, so `start` can't
 * overrule a predicate that refuses.
 */
import { observable, runInAction } from 'mobx';

import type { BindingsOwner } from './BindingsOwner';
import { createGuardedReaction } from './GuardedReaction';

/** Something that the application starts and stops. */
export interface Controlled {
  start(): void;
  stop(): void;
  /** Without it, a restart is a stop and a start. */
  restart?(): void;
  dispose?(): void;
}

export interface ReactionGuard {
  start(): void;
  stop(): void;
  restart(): void;
  dispose(): void;
}

type Verdict = { isAllowed: boolean; key?: unknown };

/** Keeps `controlled` running exactly while `predicate` holds, and starts it anew when the key changes. */
export function createReactionGuard(
  owner: BindingsOwner,
  predicate: () => boolean,
  controlled: Controlled,
  getKey?: () => unknown,
): ReactionGuard {
  const isSwitchedOn = observable.box(true);
  let isStarted = false;
  let key: unknown;
  let lastDecision: 'none' | 'allowed' | 'refused' = 'none';
  let isDisposed = false;
  const ends: (() => void)[] = [];

  const isUsable = () => !isDisposed && owner.isActive();
  const restart = () => {
    if (controlled.restart) {
      controlled.restart();
      return;
    }
    controlled.stop();
    // `stop` is foreign code that may have disposed of the guard or paused the application.
    if (isUsable()) controlled.start();
  };
  const decide = ({ isAllowed, key: newKey }: Verdict) => {
    const isFirst = lastDecision === 'none';
    lastDecision = isAllowed ? 'allowed' : 'refused';
    if (!isAllowed) {
      const hasToStop = isStarted || isFirst;
      isStarted = false;
      key = undefined;
      if (hasToStop) controlled.stop();
    } else if (!isStarted) {
      isStarted = true;
      key = newKey;
      controlled.start();
    } else if (getKey && newKey !== key) {
      key = newKey;
      restart();
    }
  };
  const dispose = () => {
    if (isDisposed) return;
    // Set before the ends run, since the cleanup given to `onStart` calls this function too.
    isDisposed = true;
    for (const end of ends.splice(0)) end();
    if (controlled.dispose) controlled.dispose();
    else controlled.stop();
  };

  const removeDisposer = owner.addDisposer(dispose);
  ends.push(
    owner.onSuspend({
      suspend: () => {
        // Forgets everything, so the first verdict after the pause is treated as the very first:
        // allowed starts anew, refused calls `stop`.
        const wasStarted = isStarted;
        isStarted = false;
        key = undefined;
        lastDecision = 'none';
        if (wasStarted) controlled.stop();
      },
      // Nothing to do: the reaction creates itself again on resume and fires immediately.
      resume: () => {},
    }),
  );
  const cancelStart = owner.onStart(() => {
    const endReaction = createGuardedReaction<Verdict>(owner, {
      // Each reading is a new object and so never equals the last one. Repeated verdicts do reach
      // `decide`, which has to ignore them.
      read: () => ({ isAllowed: isSwitchedOn.get() && predicate(), key: getKey?.() }),
      effect: decide,
      fireImmediately: true,
      onFailure: dispose,
    });
    return () => {
      endReaction();
      dispose();
    };
  });
  ends.push(cancelStart, removeDisposer);

  const whileUsable = (run: () => void) => () => {
    if (!isUsable()) throw new Error('Application SDK reaction guard is not active');
    run();
  };
  return {
    start: whileUsable(() => runInAction(() => isSwitchedOn.set(true))),
    stop: whileUsable(() => runInAction(() => isSwitchedOn.set(false))),
    restart: whileUsable(() => {
      if (isStarted) restart();
    }),
    dispose,
  };
}
