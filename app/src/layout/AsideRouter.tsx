import { type ComponentType, useMemo, useRef } from 'react';

import { HOME_ROUTE, type NavigationStore, type RoutedProps, type RouteEntry, RouteSwitch } from '../navigation';
import { ASIDE_ROUTES, type AsidePanels } from './asidePanels';
import { useColumnFocus } from './useColumnFocus';

const PANEL_NAMES = Object.keys(ASIDE_ROUTES) as (keyof AsidePanels)[];

/** The side column's content: the panel of the current location. */
export function AsideRouter({ navigationStore, panels }: { navigationStore: NavigationStore; panels: AsidePanels }) {
  const columnRef = useRef<HTMLDivElement>(null);
  useColumnFocus(columnRef, () => navigationStore.activeRoute?.id === HOME_ROUTE.id);
  const entries = useMemo(
    () => PANEL_NAMES.map((name): RouteEntry => [ASIDE_ROUTES[name], panels[name] as ComponentType<RoutedProps>]),
    [panels],
  );
  return (
    <div ref={columnRef} style={{ display: 'contents' }}>
      <RouteSwitch navigationStore={navigationStore} entries={entries} />
    </div>
  );
}
