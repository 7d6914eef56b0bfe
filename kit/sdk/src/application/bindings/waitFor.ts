import { CANCEL_ERROR_ID, type AbortableRequest } from '@pelora/async';
import { createDeferred } from '@pelora/framework';
import { when } from 'mobx';

import type { BindingsOwner } from './BindingsOwner';

export type WaitOptions = {
  /** By default whoever waits goes on only after everything that follows the change has run. */
  nextTick?: boolean;
};

/** Waits until `predicate` holds. The end and each pause of the application cancel the wait. */
export function waitFor(
  owner: BindingsOwner,
  predicate: () => boolean,
  { nextTick = true }: WaitOptions = {},
): AbortableRequest<void> {
  const { promise, resolve, reject } = createDeferred();
  const ends: (() => void)[] = [];
  let isSettled = false;

  /** Keeps the end of a subscription, or runs it when the wait is over already. */
  const until = (end: () => void) => {
    if (isSettled) end();
    else ends.push(end);
  };
  const settle = (outcome: () => void) => {
    if (isSettled) return;
    isSettled = true;
    outcome();
    for (const end of ends.splice(0)) end();
  };
  const fail = (error: unknown) => settle(() => reject(error));
  const abort = () =>
    fail(Object.assign(new Error('Application SDK condition wait canceled'), { id: CANCEL_ERROR_ID }));
  const finish = () => (owner.isActive() ? settle(resolve) : abort());

  const watch = () => {
    if (isSettled || !owner.isActive()) return;
    const handleTrue = () => {
      if (!nextTick) {
        finish();
        return;
      }
      const timer = setTimeout(finish, 0);
      until(() => clearTimeout(timer));
    };
    until(when(predicate, handleTrue, { onError: fail }));
  };

  try {
    until(owner.addDisposer(abort));
    until(owner.onSuspend({ suspend: abort, resume: () => {} }));
    until(owner.onStart(watch));
  } catch (error) {
    fail(error);
  }
  return { promise, abort };
}
