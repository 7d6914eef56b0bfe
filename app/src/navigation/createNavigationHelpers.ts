/*
 * Turns route descriptions into named functions that open a route, toggle it or ask for one of its
 * flags. Opening goes through activateRoute of the given store, while a question looks the route
 * up by id and reads the flag at the time of the call. The helpers keep no state of their own, so
 * they can be made before the flags are settled and handed to the route rules as inputs.
 */
import type { NavigationStore } from './NavigationStore';
import type { RouteParams } from './paths';
import type { RouteDescription } from './RouteModel';
import * as routes from './routes';

export type NavigationHelpers = ReturnType<typeof createNavigationHelpers>;

type ProfileKind = { isRegisteredUser?: boolean };

/**
 * fillRouteUrl treats empty text as no value, so anything but true leaves the parameter without
 * one. The text "false" would end up in the url.
 */
const flagOf = ({ isRegisteredUser }: ProfileKind) => (isRegisteredUser === true ? 'true' : '');

/** The ways through the side column, by name. None asks whether its route is accessible: that is the caller's to do. */
export function createNavigationHelpers(
  navigationStore: NavigationStore,
  getCurrentConnectionProfile: () => { uuid: string } | undefined,
) {
  const open = ({ id }: RouteDescription, params?: RouteParams) => navigationStore.activateRoute(id, params);
  // The returned function takes no arguments, so whatever a caller hands it, such as an event,
  // never becomes a parameter.
  const to = (route: RouteDescription) => () => open(route);
  // Takes any object with a uuid, a whole contact for example, and passes on the uuid alone.
  const toEntity =
    (route: RouteDescription) =>
    ({ uuid }: { uuid: string }) =>
      open(route, { uuid });
  // The flag is read anew at each call, so an observer or reaction that calls the result follows
  // its changes. An unknown route answers false.
  const has =
    (flag: 'isAccessible' | 'available' | 'activeOrActiveChildren', { id }: RouteDescription) =>
    () =>
      navigationStore.getRouteById(id)?.[flag] ?? false;

  /** Opens a route, or closes the side column when the tested route or one inside it is open. */
  const activateRouteOrHomeById = (id: string, testedId = '') => {
    // Empty text means that the route to be opened is itself the tested one, so the home route,
    // whose id is empty too, can't be named as testedId. An unknown route counts as closed, and id
    // is opened.
    const isOpen = navigationStore.getRouteById(testedId === '' ? id : testedId)?.activeOrActiveChildren;
    navigationStore.activateRoute(isOpen ? routes.HOME_ROUTE.id : id);
  };
  const toAddSettingsConnectionProfile = (profile: ProfileKind = {}) =>
    open(routes.ADD_SETTINGS_CONNECTION_PROFILE_ROUTE, { isRegisteredUser: flagOf(profile) });
  const toEditSettingsConnectionProfile = (profile: ProfileKind & { uuid: string }) =>
    open(routes.EDIT_SETTINGS_CONNECTION_PROFILE_ROUTE, { uuid: profile.uuid, isRegisteredUser: flagOf(profile) });
  const hasAvailableSettingsRoute = has('isAccessible', routes.SETTINGS_ROUTE);
  const hasAccessibleProfiles = has('isAccessible', routes.SETTINGS_CONNECTION_PROFILES_ROUTE);

  return {
    activateRouteOrHomeById,
    toHome: to(routes.HOME_ROUTE),
    toDialpad: to(routes.DIALPAD_ROUTE),
    // ["101", "102"] becomes the single value "101,102". Without numbers the value is empty text,
    // which counts as none.
    toGroupCall: (numbers: readonly string[] = []) => open(routes.GROUP_CALL_ROUTE, { numbers: numbers.join(',') }),
    toNotificationsRoute: to(routes.NOTIFICATIONS_ROUTE),

    toContacts: to(routes.CONTACTS_ROUTE),
    toAddContact: (contact: { number?: string; name?: string; email?: string } = {}) =>
      open(routes.ADD_CONTACT_ROUTE, contact),
    toContactInfo: toEntity(routes.CONTACT_INFO_ROUTE),
    toEditContact: toEntity(routes.EDIT_CONTACT_ROUTE),
    toGroups: to(routes.GROUPS_ROUTE),
    toAddGroup: to(routes.ADD_GROUP_ROUTE),
    toEditGroup: toEntity(routes.EDIT_GROUP_ROUTE),
    toDetailGroup: toEntity(routes.DETAIL_GROUP_ROUTE),
    toAddressBook: to(routes.ADDRESS_BOOK_ROUTE),
    toAddressBookContactInfo: toEntity(routes.ADDRESS_BOOK_CONTACT_INFO_ROUTE),

    toParticipants: to(routes.PARTICIPANTS_ROUTE),
    toAddParticipants: to(routes.ADD_PARTICIPANTS_ROUTE),
    toParticipantsPeerToPeer: to(routes.PARTICIPANTS_PEER_TO_PEER_ROUTE),
    toAddParticipantsPeerToPeer: to(routes.ADD_PARTICIPANTS_PEER_TO_PEER_ROUTE),
    toParticipantsStream: to(routes.STREAM_PARTICIPANTS_ROUTE),
    toAddParticipantsStream: to(routes.ADD_STREAM_PARTICIPANTS_ROUTE),
    toUserChat: to(routes.USER_CHAT_ROUTE),
    toSessionChat: to(routes.SESSION_CHAT_ROUTE),
    toStreamChat: to(routes.STREAM_CHAT_ROUTE),
    toQuillo: to(routes.QUILLO_ROUTE),
    /** A second call closes the panel. */
    toInterpreter: () => activateRouteOrHomeById(routes.INTERPRETER_ROUTE.id),

    toSettings: to(routes.SETTINGS_ROUTE),
    toSettingsUser: to(routes.SETTINGS_USER_ROUTE),
    toEditDisplayNameUserSettings: to(routes.EDIT_DISPLAY_NAME_USER_SETTINGS_ROUTE),
    toSettingsConnectionProfiles: to(routes.SETTINGS_CONNECTION_PROFILES_ROUTE),
    toAddSettingsConnectionProfile,
    toEditSettingsConnectionProfile,
    // The profile is asked for at each call, so the choice follows the current one. Only its uuid
    // is passed on, which leaves the isRegisteredUser parameter empty.
    activateEditOrAddCurrentConnectionProfileRoute: () => {
      const profile = getCurrentConnectionProfile();
      if (profile) toEditSettingsConnectionProfile({ uuid: profile.uuid });
      else toAddSettingsConnectionProfile();
    },
    toSettingsDevices: to(routes.SETTINGS_DEVICES_ROUTE),
    toSettingsVideoAside: to(routes.SETTINGS_DEVICES_VIDEO_ROUTE),
    toSettingsAudioAside: to(routes.SETTINGS_DEVICES_AUDIO_ROUTE),
    toAdditionalSettings: to(routes.SETTINGS_ADDITIONAL_ROUTE),
    toAdditionalInterfaceSettings: to(routes.SETTINGS_ADDITIONAL_INTERFACE_SETTINGS_ROUTE),
    toSettingsAdditionalLaunchAndUpdate: to(routes.SETTINGS_ADDITIONAL_LAUNCH_AND_UPDATE_ROUTE),
    toSettingsAdditionalNotification: to(routes.SETTINGS_ADDITIONAL_NOTIFICATION),
    toSettingsAdditionalAutoOpenWindows: to(routes.SETTINGS_ADDITIONAL_AUTO_OPEN_WINDOWS_ROUTE),
    toSettingsAdditionalCallSettings: to(routes.SETTINGS_ADDITIONAL_CALL_SETTINGS_ROUTE),

    hasAvailableSettingsRoute,
    // isAccessible covers a route's own flags and not its parent's. An outgoing call disables the
    // settings but not the profiles route inside them, so both have to be asked.
    hasAvailableConnectionProfilesRoute: () => hasAvailableSettingsRoute() && hasAccessibleProfiles(),
    hasAvailableNotificationsRoute: has('isAccessible', routes.NOTIFICATIONS_ROUTE),
    hasAvailableInterpreterRoute: has('isAccessible', routes.INTERPRETER_ROUTE),
    hasAvailableQuilloRoute: has('available', routes.QUILLO_ROUTE),
    hasActiveSettingsDevices: has('activeOrActiveChildren', routes.SETTINGS_DEVICES_ROUTE),
    hasActiveQuilloRoute: has('activeOrActiveChildren', routes.QUILLO_ROUTE),
    hasActiveUserChatRoute: has('activeOrActiveChildren', routes.USER_CHAT_ROUTE),
    hasActiveSessionChatRoute: has('activeOrActiveChildren', routes.SESSION_CHAT_ROUTE),
    hasActiveStreamChatRoute: has('activeOrActiveChildren', routes.STREAM_CHAT_ROUTE),
  };
}
