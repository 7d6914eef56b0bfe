/*
 * Plain data that lays out the client's panels as a tree, linked only through the id strings in
 * `parent` and `children`. Nothing is computed and no constant refers to another, so the order of
 * declaration is free; the panel for editing the display name, for one, stands before its parent.
 * An id that changes has to be changed by hand in the lists and parents that repeat it.
 * `available` is only ever written as false and `disabled` only as true, and they are two separate
 * flags.
 */
import type { RouteDescription } from './RouteModel';

/** No side panel: the home screen, or the call. */
export const HOME_ROUTE: RouteDescription = { id: '', children: [] };

// Calling
export const DIALPAD_ROUTE: RouteDescription = { id: 'dialpad', children: ['group-call'] };
/**
 * The question mark is part of the string `numbers?`, as in the other names written like this,
 * while `uuid` further down has none. Code that looks up a parameter by name has to allow for the
 * mark. The tie to the dialpad is stated twice, here as `parent` and there in `children`, and the
 * two must agree.
 */
export const GROUP_CALL_ROUTE: RouteDescription = { id: 'group-call', parent: 'dialpad', params: ['numbers?'] };
export const STREAMS_ROUTE: RouteDescription = { id: 'streams', available: false };
export const CALL_HISTORY_ROUTE: RouteDescription = { id: 'call-history' };

// Contacts
export const CONTACTS_ROUTE: RouteDescription = {
  id: 'contacts',
  children: ['add-contact', 'edit-contact', 'groups', 'address-book', 'contact-info', 'address-book-contact-info'],
  disabled: true,
};
/**
 * A second level below contacts: this id stands in the children of `contacts`, but add-group,
 * edit-group and detail-group stand only here. The way up from detail-group therefore takes two
 * steps, first to groups and then to contacts. `disabled` is written out on both levels, while the
 * panels for adding and editing carry no such flag of their own.
 */
export const GROUPS_ROUTE: RouteDescription = {
  id: 'groups',
  parent: 'contacts',
  children: ['add-group', 'edit-group', 'detail-group'],
  disabled: true,
};
export const ADDRESS_BOOK_ROUTE: RouteDescription = { id: 'address-book', parent: 'contacts', available: false };
export const EDIT_GROUP_ROUTE: RouteDescription = { id: 'edit-group', parent: 'groups', params: ['uuid'] };
export const DETAIL_GROUP_ROUTE: RouteDescription = { id: 'detail-group', parent: 'groups', params: ['uuid'] };
export const ADD_CONTACT_ROUTE: RouteDescription = {
  id: 'add-contact',
  parent: 'contacts',
  params: ['number?', 'name?', 'email?'],
};
export const ADD_GROUP_ROUTE: RouteDescription = { id: 'add-group', parent: 'groups' };
export const EDIT_CONTACT_ROUTE: RouteDescription = { id: 'edit-contact', parent: 'contacts', params: ['uuid'] };
export const CONTACT_INFO_ROUTE: RouteDescription = { id: 'contact-info', parent: 'contacts', params: ['uuid'] };
/**
 * The parent is address-book, yet it is the list of `contacts` that names this panel. So
 * `children` may hold panels from deeper levels, and neither field can be worked out from the
 * other. The way up is address-book-contact-info, address-book, contacts.
 */
export const ADDRESS_BOOK_CONTACT_INFO_ROUTE: RouteDescription = {
  id: 'address-book-contact-info',
  parent: 'address-book',
  params: ['uuid'],
};

// Messages
export const NOTIFICATIONS_ROUTE: RouteDescription = { id: 'notifications' };
export const QUILLO_ROUTE: RouteDescription = { id: 'quillo', available: false };

// Settings
export const SETTINGS_ROUTE: RouteDescription = {
  id: 'settings',
  children: [
    'settings-user',
    'settings-connection-profiles',
    'settings-devices',
    'settings-additional',
    'settings-additional-additional-settings',
    'settings-additional-interface-settings',
    'settings-additional-launch-and-update',
    'settings-additional-notification',
    'settings-additional-auto-open-windows',
    'settings-devices-video',
    'settings-devices-audio',
    'remote-control',
    'hotkeys',
  ],
};
/**
 * These three ids also stand in the list of `settings`, one level higher, although their `parent`
 * is settings-devices. Another device panel made in the same manner has to be entered in both
 * lists.
 */
export const SETTINGS_DEVICES_ROUTE: RouteDescription = {
  id: 'settings-devices',
  parent: 'settings',
  children: ['settings-devices-video', 'settings-devices-audio', 'remote-control'],
};
/**
 * Unlike the children of settings-devices and settings-additional, these two are not repeated in
 * the list of `settings`. Their ids also lack the settings prefix that their constants have, so
 * search for the id string when tracing a link.
 */
export const SETTINGS_CONNECTION_PROFILES_ROUTE: RouteDescription = {
  id: 'settings-connection-profiles',
  parent: 'settings',
  children: ['add-connection-profile', 'edit-connection-profile'],
};
export const ADD_SETTINGS_CONNECTION_PROFILE_ROUTE: RouteDescription = {
  id: 'add-connection-profile',
  parent: 'settings-connection-profiles',
  params: ['isRegisteredUser?'],
};
export const EDIT_SETTINGS_CONNECTION_PROFILE_ROUTE: RouteDescription = {
  id: 'edit-connection-profile',
  parent: 'settings-connection-profiles',
  params: ['uuid', 'isRegisteredUser?'],
};
export const SETTINGS_DEVICES_VIDEO_ROUTE: RouteDescription = {
  id: 'settings-devices-video',
  parent: 'settings-devices',
};
export const SETTINGS_DEVICES_AUDIO_ROUTE: RouteDescription = {
  id: 'settings-devices-audio',
  parent: 'settings-devices',
};
export const REMOTE_CONTROL_ROUTE: RouteDescription = { id: 'remote-control', parent: 'settings-devices' };
export const EDIT_DISPLAY_NAME_USER_SETTINGS_ROUTE: RouteDescription = {
  id: 'settings-user-edit-display-name',
  parent: 'settings-user',
};
export const SETTINGS_USER_ROUTE: RouteDescription = {
  id: 'settings-user',
  parent: 'settings',
  children: ['settings-user-edit-display-name'],
};
/**
 * The same five ids stand in `settings`, but in another order: the interface settings come last
 * here and second among the five there. Neither list is derived from the other.
 */
export const SETTINGS_ADDITIONAL_ROUTE: RouteDescription = {
  id: 'settings-additional',
  parent: 'settings',
  children: [
    'settings-additional-additional-settings',
    'settings-additional-launch-and-update',
    'settings-additional-notification',
    'settings-additional-auto-open-windows',
    'settings-additional-interface-settings',
  ],
};
export const SETTINGS_ADDITIONAL_INTERFACE_SETTINGS_ROUTE: RouteDescription = {
  id: 'settings-additional-interface-settings',
  parent: 'settings-additional',
};
export const SETTINGS_ADDITIONAL_LAUNCH_AND_UPDATE_ROUTE: RouteDescription = {
  id: 'settings-additional-launch-and-update',
  parent: 'settings-additional',
};
export const SETTINGS_ADDITIONAL_NOTIFICATION: RouteDescription = {
  id: 'settings-additional-notification',
  parent: 'settings-additional',
};
export const SETTINGS_ADDITIONAL_AUTO_OPEN_WINDOWS_ROUTE: RouteDescription = {
  id: 'settings-additional-auto-open-windows',
  parent: 'settings-additional',
};
/**
 * The constant speaks of call settings, the id of additional settings. The lists above match on
 * the id, so that string is what ties this entry to its parent.
 */
export const SETTINGS_ADDITIONAL_CALL_SETTINGS_ROUTE: RouteDescription = {
  id: 'settings-additional-additional-settings',
  parent: 'settings-additional',
};
export const HOT_KEYS_ROUTE: RouteDescription = { id: 'hotkeys', parent: 'settings' };

// During a call
export const SESSION_DTMF_DIALPAD_ROUTE: RouteDescription = { id: 'session-dtmf-dialpad', available: false };
/**
 * The panels of this section start with `available: false`, and of them only the two that add
 * participants name a parent.
 */
export const USER_DTMF_DIALPAD_ROUTE: RouteDescription = { id: 'user-dtmf-dialpad', available: false };
export const USER_CHAT_ROUTE: RouteDescription = { id: 'user-chat', available: false };
export const SESSION_CHAT_ROUTE: RouteDescription = { id: 'session-chat', available: false };
/**
 * The id turns the words round, purgatory-user, so it can't be guessed from the name of the
 * constant.
 */
export const USER_PURGATORY_ROUTE: RouteDescription = { id: 'purgatory-user', available: false };
export const SESSION_PURGATORY_ROUTE: RouteDescription = { id: 'purgatory-session', available: false };
export const USER_STATISTICS_ROUTE: RouteDescription = { id: 'user-statistics', available: false };
export const SESSION_STATISTICS_ROUTE: RouteDescription = { id: 'session-statistics', available: false };
export const CHANNEL_SETTINGS_ROUTE: RouteDescription = { id: 'channels-settings', available: false };
export const INTERPRETER_ROUTE: RouteDescription = { id: 'interpreter', available: false };
export const PARTICIPANTS_ROUTE: RouteDescription = {
  id: 'user-participants',
  children: ['add-user-participants'],
  available: false,
};
export const CONFERENCE_PARTICIPANTS_ROUTE: RouteDescription = { id: 'conference-participants', available: false };
export const SESSION_CONFERENCE_PARTICIPANTS_ROUTE: RouteDescription = {
  id: 'session-conference-participants',
  available: false,
};
export const PARTICIPANTS_PEER_TO_PEER_ROUTE: RouteDescription = {
  id: 'participants-peer-to-peer',
  children: ['add-participants-peer-to-peer'],
  available: false,
};
/**
 * The flag is written on the child as well as on participants-peer-to-peer. Changing it on one
 * entry leaves the other as it is.
 */
export const ADD_PARTICIPANTS_PEER_TO_PEER_ROUTE: RouteDescription = {
  id: 'add-participants-peer-to-peer',
  parent: 'participants-peer-to-peer',
  available: false,
};
export const ADD_PARTICIPANTS_ROUTE: RouteDescription = {
  id: 'add-user-participants',
  parent: 'user-participants',
  available: false,
};

// While a stream is watched
export const STREAM_PARTICIPANTS_ROUTE: RouteDescription = {
  id: 'stream-participants',
  children: ['add-stream-participants'],
  available: false,
};
export const STREAM_CHAT_ROUTE: RouteDescription = { id: 'stream-chat', available: false };
export const ADD_STREAM_PARTICIPANTS_ROUTE: RouteDescription = {
  id: 'add-stream-participants',
  parent: 'stream-participants',
  available: false,
};
