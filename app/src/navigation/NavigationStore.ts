import { destroy, type Instance, isRoot, types } from 'mobx-state-tree';

import { MemoryHistory } from './MemoryHistory';
import { fillRouteUrl, pathnameToRouteUrl, type RouteParams } from './paths';
import { type Route, type RouteDescription, RouteModel } from './RouteModel';
import { bindHistoryToRouter, RouterModel } from './RouterModel';
import * as routes from './routes';

const leadsTo = (path: string, { url, isUseParams }: Route) =>
  isUseParams ? path.startsWith(url.slice(0, url.indexOf(':'))) : path === url;

const NavigationModel = types
  .model('NavigationStore', { router: RouterModel, routes: types.map(RouteModel) })
  .views((self) => ({
    getRouteById: (id: string): Route | undefined => self.routes.get(id),
    get activeRoute(): Route | undefined {
      return [...self.routes.values()].find(({ active }) => active);
    },
    get isNotExistPrevious() {
      return self.router.isNotExistPrevious;
    },
    get isNotExistForward() {
      return self.router.isNotExistForward;
    },
  }))
  .actions((self) => {
    const activateAlone = (route: Route) => {
      if (route.active) return;
      for (const other of self.routes.values()) other.deactivate();
      route.activate();
    };
    const followLocation = () => {
      const path = pathnameToRouteUrl(self.router.location?.pathname ?? '/');
      const route = [...self.routes.values()].find((candidate) => leadsTo(path, candidate));
      if (!route) throw new Error(`Can't find and set route with url: ${path}`);
      activateAlone(route);
    };
    return {
      afterCreate: followLocation,
      /** Opens a route even when it is disabled or not available. One with parameters always needs `params`. */
      activateRoute(id: string, params?: RouteParams) {
        const route = self.getRouteById(id);
        if (!route) return;
        activateAlone(route);
        self.router.push(params ? fillRouteUrl({ params, url: route.url }) : route.url);
      },
      goBack() {
        self.router.goBack();
        followLocation();
      },
      goForward() {
        self.router.goForward();
        followLocation();
      },
      goHome() {
        self.router.goHome();
        followLocation();
      },
    };
  });

/** Keeps exactly one of its routes active, and the history of them. */
export interface NavigationStore extends Instance<typeof NavigationModel> {}

/**
 * A store with a history of its own, at the route of "/". By default its routes are those of the side column. Destroying
 * it ends its router too.
 */
export function createNavigationStore(
  descriptions: readonly RouteDescription[] = Object.values(routes),
): NavigationStore {
  const router = RouterModel.create();
  try {
    bindHistoryToRouter(new MemoryHistory(), router);
    return NavigationModel.create({
      router,
      routes: Object.fromEntries(descriptions.map((route) => [route.id, route])),
    });
  } catch (error) {
    if (isRoot(router)) destroy(router);
    throw error;
  }
}
