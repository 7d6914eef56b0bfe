import { observer } from 'mobx-react-lite';
import { type ComponentType, createContext, useContext, useMemo } from 'react';

import type { NavigationStore } from './NavigationStore';
import { matchPath, type RouteParams } from './paths';
import type { RouteDescription } from './RouteModel';

export type RoutedProps = { params: RouteParams };
export type RouteEntry = readonly [route: RouteDescription, View: ComponentType<RoutedProps>];

const ParamsContext = createContext<RouteParams>({});

/** The parameters of the route that the view stands in. They are decoded already: never decode them again. */
export function useDecodedRouteParams(): RouteParams {
  return useContext(ParamsContext);
}

function findEntry(navigationStore: NavigationStore, entries: readonly RouteEntry[], path: string) {
  for (const [{ id }, View] of entries) {
    const route = navigationStore.getRouteById(id);
    const params = route && matchPath(route.url, path);
    // Other parameters mean another contact, say: a form must not keep what was typed for the one before.
    if (params) return { View, params, key: JSON.stringify([id, params]) };
  }
  return undefined;
}

/** Draws the first entry at or below whose url the location lies. So a route has to stand before its parent. */
export const RouteSwitch = observer(function RouteSwitch({
  navigationStore,
  entries,
}: {
  navigationStore: NavigationStore;
  entries: readonly RouteEntry[];
}) {
  const path = navigationStore.router.location?.pathname ?? '/';
  const found = useMemo(() => findEntry(navigationStore, entries, path), [navigationStore, entries, path]);
  if (!found) return null;
  const { View, params, key } = found;
  return (
    <ParamsContext key={key} value={params}>
      <View params={params} />
    </ParamsContext>
  );
});
