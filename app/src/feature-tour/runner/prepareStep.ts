/*
 * Gets a step's content onto the page in two phases, each with its own allowance of
 * `targetWaitTimeout`. First `waitUntil` is polled frame by frame, and then either the step's own
 * `run` or its openings are raced against a countdown. Running out of time gives `false`, while an
 * abort by the caller rejects.
 */
import { when } from 'mobx';

import type { StepOpening, StepPreparation } from '../contracts';
import { findVisibleElementByTestIds } from '../page/lookups';
import { nextFrame, startCountdown } from './frames';

type Surroundings = {
  targetWaitTimeout: number;
  hasPaused: () => boolean;
  openTarget: (testIds: readonly string[]) => Promise<boolean>;
  signal: AbortSignal;
};

/** Makes the page show a step's target. Resolves with whether that was done in time, and rejects when it is aborted. */
export async function prepareStep(prepare: StepPreparation, surroundings: Surroundings): Promise<boolean> {
  const { openings = [], waitUntil = () => true, run } = prepare;
  const { targetWaitTimeout, hasPaused, openTarget } = surroundings;

  // The time of a pause doesn't count.
  for (let left = targetWaitTimeout; ; left -= await nextFrame(surroundings.signal)) {
    await when(() => !hasPaused(), { signal: surroundings.signal });
    if (waitUntil()) break;
    // Asked after `waitUntil`, so a condition that comes true just as the time runs out still
    // counts. A frame takes off 1000 / 60 ms at most: 500 ms last about 30 frames or more.
    if (left <= 0) return false;
  }

  const expiry = new AbortController();
  const signal = AbortSignal.any([surroundings.signal, expiry.signal]);
  const stopCountdown = startCountdown(targetWaitTimeout, () => expiry.abort());
  const aborted = new Promise((resolve) => signal.addEventListener('abort', resolve));
  const work = nextFrame(signal).then(() => (run ? run(signal) : runOpenings(openings, openTarget, signal)));
  // After a failure the target may be there all the same.
  await Promise.race([Promise.allSettled([work]), aborted]);
  stopCountdown();
  // The joined signal aborts for the caller as well as for the countdown, so the race alone
  // doesn't tell which it was.
  surroundings.signal.throwIfAborted();
  return !expiry.signal.aborted;
}

async function runOpenings(
  openings: readonly StepOpening[],
  openTarget: Surroundings['openTarget'],
  signal: AbortSignal,
) {
  const waitFor = async (isThere: () => unknown) => {
    while (!isThere()) await nextFrame(signal);
  };
  for (const { anchorId, contentId, contentContainerId, waitForElements = true } of openings) {
    const anchors = [anchorId].flat();
    const findContent = () => findVisibleElementByTestIds([contentId].flat(), contentContainerId);
    if (waitForElements) await waitFor(() => findContent() ?? findVisibleElementByTestIds(anchors));
    signal.throwIfAborted();
    if (!findContent() && (await openTarget(anchors)) && waitForElements) {
      await nextFrame(signal);
      await waitFor(findContent);
    }
    // The openings that follow are not tried without this content. The promise still resolves, so
    // `prepareStep` gives `true` and the step goes on to look for its target.
    if (!findContent()) return;
  }
}
