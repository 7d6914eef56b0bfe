/*
 * Pairs each side-column route with the panel of the same name and lets `RouteSwitch` choose among
 * the pairs by the current location.
 */
import { type ComponentType, useMemo } from 'react';

import { type NavigationStore, type RoutedProps, type RouteEntry, RouteSwitch } from '../navigation';
import { ASIDE_ROUTES, type AsidePanels } from './asidePanels';

const PANEL_NAMES = Object.keys(ASIDE_ROUTES) as (keyof AsidePanels)[];

/** The side column's content: the panel of the current location. */
export function AsideRouter({ navigationStore, panels }: { navigationStore: NavigationStore; panels: AsidePanels }) {
  // Rebuilt only for a new `panels` object, so callers should keep passing the same one.
  const entries = useMemo(
    () => PANEL_NAMES.map((name): RouteEntry => [ASIDE_ROUTES[name], panels[name] as ComponentType<RoutedProps>]),
    [panels],
  );
  return <RouteSwitch navigationStore={navigationStore} entries={entries} />;
}
