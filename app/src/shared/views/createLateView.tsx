import { createDebugLogger } from '@pelora/features';
import { observable, runInAction, when } from 'mobx';
import { observer } from 'mobx-react-lite';
import { type ComponentType, useEffect } from 'react';

export type LateViewOptions = {
  /** "first-use" is for what is large and seldom needed. */
  fetch?: 'idle' | 'first-use';
  /** Observable, for a view that stands in the page all the time and is empty at first: nothing waits for it then. */
  isNeeded?: () => boolean;
};

/** A page that is never idle, in a call say, gets its views all the same. */
const IDLE_TIMEOUT = 1000;

const logFailure = createDebugLogger('createLateView').resolveDebugByMessage('failed to load');

const waiting = new Set<() => Promise<void>>();
const loading = new Set<Promise<unknown>>();
let onWaiting: (() => void) | undefined;

/**
 * A view whose code isn't part of the start. Once its file is there it is drawn in the same frame as its parent; until
 * then nothing is. `load` is called once, and again at the next use only when it has failed.
 *
 *     createLateView(async () => (await import('../../chat/late')).createChatPanel(dependencies))
 */
export function createLateView<Props extends object = object>(
  load: () => Promise<ComponentType<Props>>,
  { fetch = 'idle', isNeeded = () => true }: LateViewOptions = {},
): ComponentType<Props> {
  const loaded = observable.box<ComponentType<Props> | undefined>(undefined, { deep: false });
  let isRequested = false;

  const request = async () => {
    waiting.delete(request);
    if (isRequested) return;
    isRequested = true;
    const view = (async () => load())();
    if (fetch === 'idle') loading.add(view);
    try {
      const View = await view;
      runInAction(() => loaded.set(View));
    } catch (error) {
      isRequested = false;
      logFailure(error);
    } finally {
      loading.delete(view);
    }
  };
  if (fetch === 'idle') {
    waiting.add(request);
    onWaiting?.();
  }

  return observer(function LateView(props: Props) {
    useEffect(() => when(isNeeded, () => void request()), []);
    const View = loaded.get();
    return View ? <View {...props} /> : null;
  });
}

/** Fetches at once all views that wait for their turn, for somebody who can't wait for them later. */
export async function loadLateViews(): Promise<void> {
  while (waiting.size + loading.size > 0)
    await Promise.allSettled([...loading, ...[...waiting].map((fetch) => fetch())]);
}

/**
 * Fetches the late views one after the other whenever the page is idle, those that are made later too. For the root, once
 * the first screen is there. Returns the end of it, which also forgets the views that haven't had their turn.
 */
export function prefetchLateViews(): () => void {
  let isBusy = false;
  let idleCallback = 0;

  const fetchNext = async () => {
    const [request] = waiting;
    await request?.();
    isBusy = false;
    if (onWaiting === schedule) schedule();
  };
  const schedule = () => {
    if (isBusy || waiting.size === 0) return;
    isBusy = true;
    idleCallback = requestIdleCallback(() => void fetchNext(), { timeout: IDLE_TIMEOUT });
  };

  onWaiting = schedule;
  schedule();
  return () => {
    cancelIdleCallback(idleCallback);
    if (onWaiting !== schedule) return;
    onWaiting = undefined;
    waiting.clear();
  };
}
