export * from './addressBookGroups';
export * from './createNavigationHelpers';
export * from './NavigationStore';
export { fillRouteUrl, matchPath, type RouteParams } from './paths';
export type { Route, RouteDescription } from './RouteModel';
export * from './routeRules';
export * from './routes';
export * as routes from './routes';
export * from './RouteSwitch';
