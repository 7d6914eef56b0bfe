/*
 * Ties a tour step to one run of an effect: the entry is prepared if it needs to be, then a
 * `TargetBinding` is started for it, and the binding's target is what the hook returns. One
 * `AbortController` for each run ends both when the entry changes or the component unmounts.
 */
import { noop } from '@pelora/utils';
import { when } from 'mobx';
import { useEffect, useState } from 'react';

import type { StepEntry, TourView } from '../FeatureTourPresenter';
import { prepareStep } from './prepareStep';
import { TargetBinding } from './TargetBinding';

/** Prepares the page for the entry's step and gives its target while that is there. A step without one is passed over. */
export function useStepTarget(tour: TourView, entry: StepEntry, targetWaitTimeout: number): HTMLElement | undefined {
  const [bound, setBound] = useState<{ entry: StepEntry; binding: TargetBinding }>();

  useEffect(() => {
    const { hasPaused, openTarget } = tour;
    const { prepare, targetIds } = entry.step;
    const controller = new AbortController();
    const { signal } = controller;
    // The engine may have moved on before React has.
    const whileCurrent = (act: () => void) => () => {
      if (!signal.aborted && tour.getStepEntry() === entry) act();
    };
    const onRecoveryExpired = whileCurrent(tour.onRecoveryExpired);
    const onMissingTarget = whileCurrent(() => tour.applyTourEvent('missingTarget'));
    const bind = whileCurrent(() => {
      const binding = new TargetBinding({
        targetIds,
        targetWaitTimeout,
        hasPaused,
        onMissingTarget,
        onRecoveryExpired,
      });
      // What `start` returns becomes the abort listener, so it runs when the effect is cleaned up.
      signal.addEventListener('abort', binding.start());
      setBound({ entry, binding });
    });

    async function enter() {
      const isPrepared =
        entry.origin === 'click' ||
        !prepare ||
        (await prepareStep(prepare, { targetWaitTimeout, hasPaused, openTarget, signal }));
      // A `false` here means that the time ran out. That is reported only after a pause has ended,
      // and not at all if the tour has moved on meanwhile.
      if (isPrepared) bind();
      else await when(() => !hasPaused(), { signal }).then(onRecoveryExpired);
    }
    enter().catch(noop); // it was aborted
    return () => controller.abort();
  }, [tour, entry, targetWaitTimeout]);

  // The state still holds the former entry's binding in the first render with a new one, and its
  // target must not be given out for the new step.
  return bound?.entry === entry ? bound.binding.target : undefined;
}
