import {
  ADD_CONTACT_ROUTE,
  ADD_GROUP_ROUTE,
  EDIT_CONTACT_ROUTE,
  EDIT_GROUP_ROUTE,
  type NavigationStore,
  type RouteDescription,
} from '../../navigation';

const FORMS = [ADD_CONTACT_ROUTE, EDIT_CONTACT_ROUTE, ADD_GROUP_ROUTE, EDIT_GROUP_ROUTE];

/** For what a call opens by itself. A contact or a group that is being typed would be lost with its form, so that stays. */
export function openUnasked({ activeRoute, activateRoute }: NavigationStore, { id }: RouteDescription): void {
  if (!FORMS.some((form) => form.id === activeRoute?.id)) activateRoute(id);
}
