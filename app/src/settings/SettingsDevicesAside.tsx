/*
 * Turns the menu items of the device settings into rows that activate their routes.
 */
import { type NavigationStore, routes } from '../navigation';
import { createDeviceSettingsMenuItems } from './deviceSettingsMenuItems';
import { SettingsLinks } from './SettingsLinks';

export function SettingsDevicesAside({ navigationStore }: { navigationStore: NavigationStore }) {
  const links = createDeviceSettingsMenuItems(routes).map(({ route, ...item }) => ({
    ...item,
    // `route` is taken out of the item and replaced by a click handler, as `SettingsLinks` works
    // with callbacks.
    onClick: () => navigationStore.activateRoute(route.id),
  }));
  return <SettingsLinks links={links} />;
}
