/*
 * Holds the static table of what the palette can offer: texts as message descriptors, an icon, and
 * for plain page commands the route with its parents. Nothing is checked or translated here;
 * buildCommandList walks the entries in order, tests the routes and formats the texts. Entries
 * without a route, such as chat or full-tour, depend on a case for their id in resolveCommandRun.
 * The device pages are generated from the settings menu's items and merged into the table by id.
 */
import {
  commandSearchMessagesDescriptors as words,
  type MessageDescriptor,
  messagesDescriptors as texts,
} from '@pelora/translations';

import { routes } from '../navigation';
import { createDeviceSettingsMenuItems } from '../settings';

/**
 * An entry needs a route or a case for its id in resolveCommandRun. With neither it still
 * type-checks, but it resolves to undefined and is not listed.
 */
type CatalogEntry = {
  /**
   * A descriptor and not a string, because this table is built once at load while the text has to
   * follow the language in use when the list is built.
   */
  label: MessageDescriptor;
  /**
   * Not a search word: ranking looks at the label, the aliases and the setting labels, and uses
   * the group just for the sections.
   */
  group: MessageDescriptor;
  icon: string;
  /** Its text is a list of search words, with "|" between them. */
  aliases?: MessageDescriptor;
  /**
   * A second name for the command. It joins the aliases as one whole term and is not split at "|",
   * so a query equal to it ranks above commands that merely contain the words.
   */
  navigationLabel?: MessageDescriptor;
  /**
   * Read just for ids without a case of their own in resolveCommandRun. The command is listed
   * while this route and the parents are accessible.
   */
  route?: { id: string };
  /** They must all be accessible. */
  parents?: { id: string }[];
  /**
   * Filtered by isSettingAvailable before they are formatted, so a setting that the device or the
   * shell lacks does not lead to the page. The page's own command stays listed.
   */
  settingLabels?: MessageDescriptor[];
};

/**
 * Sections are gathered by the formatted text of the group, so entries with the same descriptor
 * meet under one heading even when they stand apart in the table.
 */
const connect = words.commandSearchConnectGroup;
const call = words.commandSearchCallGroup;
/**
 * The last entry, full-tour, belongs here too. With an empty query all commands share one rank, so
 * it is shown in the same section as home and dialpad, ahead of the settings.
 */
const navigation = words.commandSearchNavigationGroup;
/**
 * Serves both as the heading of the settings pages and as the label of the entry that opens the
 * settings themselves.
 */
const { settings } = texts;

/**
 * Chains of parents from the outermost page inwards. Just the routes named in a chain are checked,
 * not the parents of those routes, so a chain has to name each level.
 */
const inSettings = [routes.SETTINGS_ROUTE];
const inDevices = [...inSettings, routes.SETTINGS_DEVICES_ROUTE];
/**
 * For call-settings this means three checks: SETTINGS_ROUTE, SETTINGS_ADDITIONAL_ROUTE and the
 * page's own route.
 */
const inAdditional = [...inSettings, routes.SETTINGS_ADDITIONAL_ROUTE];

/**
 * Keyed by the ids of the generated menu items. An item whose id has no key here spreads
 * undefined, which adds nothing, so its page is found by its label alone. A key that matches no
 * item has no effect, so a renamed id silently loses its search words.
 */
const deviceSearchWords: Record<string, Pick<CatalogEntry, 'aliases' | 'settingLabels'>> = {
  'camera-settings': {
    aliases: words.commandSearchCameraAliases,
    settingLabels: [texts.resolution, texts.mirrorView, texts.blurBackground],
  },
  'audio-settings': {
    aliases: words.commandSearchAudioAliases,
    settingLabels: [texts.settingsMicrophone, texts.settingsSound, texts.echoCancellation, texts.noiseSuppression],
  },
  'remote-control': {
    aliases: words.commandSearchPermissionsAliases,
    settingLabels: [texts.allowModeratorToggleCamera, texts.allowModeratorToggleMic],
  },
};

/**
 * Runs once, when the module loads. The pairs are spread into the catalog right after devices,
 * which fixes their place in the list. The tuple type matters: without it the pairs would be
 * inferred as plain arrays, Object.fromEntries would return any, and the generated entries would
 * no longer be checked against CatalogEntry.
 */
const deviceEntries = createDeviceSettingsMenuItems(routes).map(
  ({ id, label, icon, route }): [string, CatalogEntry] => [
    id,
    { label, icon, route, group: settings, parents: inDevices, ...deviceSearchWords[id] },
  ],
);

/** By id, in the order in which the palette lists them. */
export const commandCatalog: Record<string, CatalogEntry> = {
  'join-conference': {
    label: texts.joinConference,
    group: connect,
    icon: 'link',
    aliases: words.commandSearchJoinAliases,
  },
  participants: {
    label: texts.participants,
    group: call,
    icon: 'group',
    aliases: words.commandSearchParticipantsAliases,
    navigationLabel: texts.navigationParticipants,
  },
  chat: { label: texts.navigationChat, group: call, icon: 'chat', aliases: words.commandSearchChatAliases },
  dtmf: { label: texts.navigationDtmf, group: call, icon: 'dialpad', aliases: words.commandSearchDtmfAliases },
  'pin-code': { label: texts.navigationPinCode, group: call, icon: 'pin' },
  interpreter: {
    label: texts.interpreterSettings,
    group: call,
    icon: 'translate',
    navigationLabel: texts.navigationSettings,
    route: routes.INTERPRETER_ROUTE,
  },
  'audio-channels': {
    label: texts.audioChannelsSettings,
    group: call,
    icon: 'graphic_eq',
    navigationLabel: texts.navigationAudioChannels,
    route: routes.CHANNEL_SETTINGS_ROUTE,
  },
  'call-statistics': {
    label: texts.statistics,
    group: call,
    icon: 'insights',
    aliases: words.commandSearchStatisticsAliases,
  },
  home: { label: texts.navigationHome, group: navigation, icon: 'home', route: routes.HOME_ROUTE },
  dialpad: {
    label: texts.navigationDialpad,
    group: navigation,
    icon: 'dialpad',
    aliases: words.commandSearchDialpadAliases,
    route: routes.DIALPAD_ROUTE,
  },
  contacts: {
    label: texts.contacts,
    group: navigation,
    icon: 'contacts',
    aliases: words.commandSearchContactsAliases,
    navigationLabel: texts.navigationContacts,
  },
  groups: {
    label: texts.groups,
    group: navigation,
    icon: 'groups',
    route: routes.GROUPS_ROUTE,
    parents: [routes.CONTACTS_ROUTE],
  },
  'call-history': {
    label: texts.navigationCallHistory,
    group: navigation,
    icon: 'history',
    aliases: words.commandSearchCallHistoryAliases,
    navigationLabel: texts.navigationCallHistory,
    route: routes.CALL_HISTORY_ROUTE,
  },
  notifications: {
    label: texts.notifications,
    group: navigation,
    icon: 'notifications',
    route: routes.NOTIFICATIONS_ROUTE,
  },
  quillo: { label: texts.navigationQuillo, group: navigation, icon: 'forum', route: routes.QUILLO_ROUTE },
  streams: {
    label: texts.navigationStreams,
    group: navigation,
    icon: 'live_tv',
    aliases: words.commandSearchStreamsAliases,
    route: routes.STREAMS_ROUTE,
  },
  settings: { label: texts.settings, group: settings, icon: 'settings', route: routes.SETTINGS_ROUTE },
  'user-settings': {
    label: texts.userSettings,
    group: settings,
    icon: 'manage_accounts',
    aliases: words.commandSearchUserAliases,
    route: routes.SETTINGS_USER_ROUTE,
    parents: inSettings,
  },
  'display-name': {
    label: texts.displayName,
    group: settings,
    icon: 'badge',
    route: routes.EDIT_DISPLAY_NAME_USER_SETTINGS_ROUTE,
    parents: [...inSettings, routes.SETTINGS_USER_ROUTE],
  },
  'connection-profiles': {
    label: texts.configuringConnection,
    group: settings,
    icon: 'lan',
    aliases: words.commandSearchConnectionAliases,
    route: routes.SETTINGS_CONNECTION_PROFILES_ROUTE,
    parents: inSettings,
  },
  devices: {
    label: texts.configuringDevices,
    group: settings,
    icon: 'devices',
    navigationLabel: texts.settingsDevices,
    route: routes.SETTINGS_DEVICES_ROUTE,
    parents: inSettings,
  },
  ...Object.fromEntries(deviceEntries),
  'additional-settings': {
    label: texts.additionalConfigurations,
    group: settings,
    icon: 'tune',
    route: routes.SETTINGS_ADDITIONAL_ROUTE,
    parents: inSettings,
  },
  'interface-settings': {
    label: texts.interfaceSettings,
    group: settings,
    icon: 'palette',
    aliases: words.commandSearchInterfaceAliases,
    route: routes.SETTINGS_ADDITIONAL_INTERFACE_SETTINGS_ROUTE,
    parents: inAdditional,
    settingLabels: [words.commandSearchTheme, texts.language],
  },
  'call-settings': {
    label: texts.settingsCalls,
    group: settings,
    icon: 'call',
    aliases: words.commandSearchCallSettingsAliases,
    route: routes.SETTINGS_ADDITIONAL_CALL_SETTINGS_ROUTE,
    parents: inAdditional,
    settingLabels: [
      texts.settingsAutoAnswer,
      texts.moveContentVideoToFullPosition,
      texts.automaticallyOpenChat,
      texts.automaticallyOpenParticipants,
      texts.alwaysOnTopInCall,
      texts.autoPictureInPicture,
    ],
  },
  'notification-settings': {
    label: texts.notificationSettings,
    group: settings,
    icon: 'notifications_active',
    route: routes.SETTINGS_ADDITIONAL_NOTIFICATION,
    parents: inAdditional,
  },
  'auto-open-windows': {
    label: texts.actionsSettings,
    group: settings,
    icon: 'bolt',
    aliases: words.commandSearchWindowActionsAliases,
    route: routes.SETTINGS_ADDITIONAL_AUTO_OPEN_WINDOWS_ROUTE,
    parents: inAdditional,
    settingLabels: [texts.autoRun, texts.minimizeOnClose, texts.settingsAutomaticDisplay, texts.settingsConfirmations],
  },
  'launch-and-update': {
    label: texts.launchAndUpdate,
    group: settings,
    icon: 'rocket_launch',
    route: routes.SETTINGS_ADDITIONAL_LAUNCH_AND_UPDATE_ROUTE,
    parents: inAdditional,
  },
  hotkeys: {
    label: texts.hotkeys,
    group: settings,
    icon: 'keyboard',
    aliases: words.commandSearchHotkeyAliases,
    route: routes.HOT_KEYS_ROUTE,
    parents: inSettings,
  },
  'full-tour': {
    label: words.commandSearchHelp,
    group: navigation,
    icon: 'help',
    navigationLabel: texts.featureTourHelp,
  },
};
