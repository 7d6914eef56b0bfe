import { useEffect, useMemo, useRef } from 'react';

import type { FeatureComposition } from './FeatureComposition';
import type { PropsViewBuilder } from './PropsViewBuilder';
import type { OwnedStore } from './storeOwners';

/** The next presenter begins before the last one ends, so that a store which both were given lives on. */
function useLifeOf(presenter: { init(): () => void }): void {
  const end = useRef<() => void>(undefined);
  useEffect(() => {
    const endLast = end.current;
    end.current = presenter.init();
    endLast?.();
  }, [presenter]);
  useEffect(() => () => end.current?.(), []);
}

/**
 * Makes a presenter for the view's life and gives its view properties. It is made again when one of `props` changes. The
 * store, unless it is among the changes, stays.
 */
export function usePropsView<Presenter extends PropsViewBuilder, Props extends object>(
  PresenterClass: new (props: Props) => Presenter,
  props: Props,
): ReturnType<Presenter['createPropsView']> {
  // oxlint-disable-next-line react/use-memo, react-hooks/exhaustive-deps -- each value of the record counts, not the record
  const presenter = useMemo(() => new PresenterClass(props), [PresenterClass, ...Object.values(props)]);
  useLifeOf(presenter);
  return presenter.getPropsView();
}

/** Makes a feature composition for the view's life and gives its components and view properties. */
export function useStoreComposition<
  Composition extends FeatureComposition,
  StoreApi extends OwnedStore,
  ScreenFeatures,
  Dependencies = undefined,
>(
  factory: (parts: { store: StoreApi; features: ScreenFeatures }, dependencies: Dependencies) => Composition,
  { store, features, dependencies }: { store: StoreApi; features: ScreenFeatures; dependencies?: Dependencies },
): {
  composition: ReturnType<Composition['createComposition']>;
  propsView: ReturnType<Composition['createPropsView']>;
} {
  const composition = useMemo(
    () => factory({ store, features }, dependencies as Dependencies),
    // oxlint-disable-next-line react/memo-dependencies, react-hooks/exhaustive-deps -- a factory may be written in place
    [store, features, dependencies],
  );
  useLifeOf(composition);
  return useMemo(
    () => ({
      composition: composition.getComposition(),
      propsView: composition.getPropsView(),
    }),
    [composition],
  );
}
