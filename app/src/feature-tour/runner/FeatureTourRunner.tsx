/*
 * Shows the current step of a tour and turns keys and buttons into tour events. The runner follows
 * the step's target: with one it mounts the overlay and tooltip, without one it holds back Enter,
 * and during a pause it renders nothing. Events from a running step go through one guard,
 * `report`, before they reach the tour.
 */
import { useKeyboardActions } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';
import { useEffect, useEffectEvent } from 'react';

import { useMessages } from '../../shared';
import type { TourEvent } from '../engine/FeatureTourNavigateAction';
import type { TourKeys } from '../FeatureTour';
import type { StepEntry, TourView } from '../FeatureTourPresenter';
import { TourOverlay } from './TourOverlay';
import { TourTooltip } from './TourTooltip';
import { useStepTarget } from './useStepTarget';
import { WithheldEnter } from './WithheldEnter';

type StepProps = TourKeys & { tour: TourView; entry: StepEntry };

/** An open menu keeps Escape from the orchestrator. So look, once the key has been handled, whether it is still needed. */
function useEscapePastMenus(onEscape: () => void) {
  // Gives the listener, which is added only once, the callback of the latest render.
  const escape = useEffectEvent(onEscape);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const handleKey = ({ key, isComposing }: KeyboardEvent) => {
      // The capture phase on `window` comes before handlers further down, which could stop the
      // event. An Escape that ends a text composition is left out.
      if (key === 'Escape' && !isComposing) timer = setTimeout(() => escape());
    };
    window.addEventListener('keydown', handleKey, true);
    return () => {
      window.removeEventListener('keydown', handleKey, true);
      clearTimeout(timer);
    };
  }, []);
}

const RunningStep = observer(function RunningStep({
  tour,
  entry,
  target,
  actionsOrchestrator,
  actionsPriority,
}: StepProps & { target: HTMLElement }) {
  const formatMessage = useMessages();
  const { step } = entry;
  const title = formatMessage(step.title);
  const content = formatMessage(step.content);
  const report = (event: TourEvent) => () => {
    // One Escape can arrive twice, from the orchestrator and from the timer. Once the first has
    // changed the entry, the second no longer matches and does nothing, and neither does a late
    // click.
    if (tour.getStepEntry() === entry) tour.applyTourEvent(event);
  };
  useKeyboardActions({
    actionsOrchestrator,
    options: { priority: actionsPriority },
    onPressEnterButton: report('next'),
    onPressEscapeButton: report('skip'),
  });
  useEscapePastMenus(report('skip'));

  return (
    <TourOverlay
      target={target}
      label={title}
      description={content}
      placement={step.placement}
      blockTargetInteraction={step.blockTargetInteraction}
      onShown={report('shown')}
    >
      <TourTooltip
        title={title}
        content={content}
        index={tour.getCurrentIndex()}
        size={tour.getQueuedSteps().length}
        onBack={report('previous')}
        onNext={report('next')}
        onSkip={report('skip')}
      />
    </TourOverlay>
  );
});

/** Mounted for as long as a tour is on. */
export const FeatureTourRunner = observer(function FeatureTourRunner({
  targetWaitTimeout,
  ...props
}: StepProps & { targetWaitTimeout: number }) {
  // Called before the check for a pause, because hooks must run in the same order in every render.
  const target = useStepTarget(props.tour, props.entry, targetWaitTimeout);
  useEffect(() => {
    const before = document.activeElement;
    return () => {
      // The focus is on `body` when the focused element was removed with the tour. If it is
      // elsewhere, it has moved on and is left there.
      if (before instanceof HTMLElement && document.activeElement === document.body) before.focus();
    };
  }, []);
  if (props.tour.hasPaused()) return null;
  return target ? <RunningStep {...props} target={target} /> : <WithheldEnter {...props} />;
});
