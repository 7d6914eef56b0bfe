import type { KeyboardActionsOptions } from '@pelora/clients-ui';
import { usePropsView } from '@pelora/framework';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';

import { createLateView, loadLateViews, TIME_TO_NOTICE } from '../shared';
import type { TourCoreApi, TourServerApi } from './contracts';
import { createFeatureTourEngine, type FeatureTourEngine } from './engine/FeatureTourEngine';
import { FeatureTourCoreApi, type TourHost } from './FeatureTourCoreApi';
import { FeatureTourPresenter } from './FeatureTourPresenter';
import { FeatureTourServerApi, type TourSources } from './FeatureTourServerApi';
import { domLayoutObserver } from './page/DomLayoutObserver';
import { WithheldEnter } from './runner/WithheldEnter';
import { buildFeatureTourCatalog, type StepConditions } from './steps/buildFeatureTourCatalog';

export type TourKeys = { actionsOrchestrator: KeyboardActionsOptions['actionsOrchestrator']; actionsPriority: number };

export type FeatureTourProps = TourKeys &
  TourSources &
  TourHost &
  StepConditions & { blockingContentTestIds: readonly string[] };

type ViewProps = TourKeys & { targetWaitTimeout: number };

const TARGET_WAIT_TIMEOUT = 150;

// A step has no time to fetch the panel that it opens, so the tour begins only once all of them are there.
const Runner = createLateView(
  async () => (await Promise.all([import('./late'), loadLateViews()]))[0].FeatureTourRunner,
  { fetch: 'first-use' },
);

const ActiveTour = observer(function ActiveTour({ store, ...props }: ViewProps & { store: FeatureTourEngine }) {
  const tour = usePropsView(FeatureTourPresenter, { store });
  const entry = tour.getStepEntry();
  const isOver = entry === undefined;
  const isRunning = !isOver && !tour.hasPaused();
  // For a moment after the end, too, unless a dialog has ended the tour, which needs its keys.
  const [isEnterWithheld, setIsEnterWithheld] = useState(false);
  if (!isOver && isEnterWithheld !== isRunning) setIsEnterWithheld(isRunning);
  useEffect(() => {
    if (!isOver || !isEnterWithheld) return undefined;
    const timer = setTimeout(() => setIsEnterWithheld(false), TIME_TO_NOTICE);
    return () => clearTimeout(timer);
  }, [isOver, isEnterWithheld]);

  if (entry) return <Runner {...props} tour={tour} entry={entry} />;
  return isEnterWithheld && <WithheldEnter {...props} />;
});

function FeatureTourView({
  coreApi,
  serverApi,
  ...props
}: ViewProps & { coreApi: TourCoreApi; serverApi: TourServerApi }) {
  const [store, setStore] = useState<FeatureTourEngine>();
  useEffect(() => {
    const engine = createFeatureTourEngine({ coreApi, serverApi, domLayoutObserver });
    // oxlint-disable-next-line react/set-state-in-effect -- the engine acts as soon as it is made, so not while drawing
    setStore(engine);
    return () => engine.destroy();
  }, [coreApi, serverApi]);
  return store && <ActiveTour {...props} store={store} />;
}

/** The guided tour. It reads its properties once. */
export function FeatureTour(props: FeatureTourProps) {
  const [apis] = useState(() => ({
    coreApi: new FeatureTourCoreApi(props),
    serverApi: new FeatureTourServerApi({
      ...props,
      catalog: buildFeatureTourCatalog(props),
      pauseTourTestIds: props.blockingContentTestIds,
    }),
  }));
  return (
    <FeatureTourView
      {...apis}
      actionsOrchestrator={props.actionsOrchestrator}
      actionsPriority={props.actionsPriority}
      targetWaitTimeout={TARGET_WAIT_TIMEOUT}
    />
  );
}
