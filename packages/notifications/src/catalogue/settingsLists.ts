import { CATALOGUE } from './catalogue';

/** Switches as the store has them, or as a screen has them: there a toggle is a command that ends later. */
type SwitchesPort<Toggled> = {
  settings: { hasActiveGroup(groupId: string): boolean };
  hasActiveGroups(groupIds: readonly string[]): boolean;
  toggleGroup(groupId: string): Toggled;
  toggleGroups(groupIds: readonly string[]): Toggled;
};

const ERROR_ITEMS = [
  'devices',
  'participants',
  'groupCall',
  'call',
  'chat',
  'pollings',
  'connection',
  'contacts',
  'screenShare',
  'player',
  'wordRequest',
  'whiteBoard',
  'micIsMutedPresentation',
  'others',
  'extensionOfTheConference',
  'recvQuality',
  'conferences',
] as const;

const NOTIFICATION_ITEMS = [
  'devices',
  'participants',
  'groupCall',
  'chat',
  'connection',
  'wordRequest',
  'background',
  'micIsMuted',
  'others',
  'stateOfDevicesOnTheServer',
  'displayWordRequestAlert',
  'extensionOfTheConference',
  'conferences',
] as const;

function createList<Name extends string, Item extends string, Toggled>(
  port: SwitchesPort<Toggled>,
  name: Name,
  groups: readonly { name: Item; groupId: string }[],
) {
  const groupIds = groups.map(({ groupId }) => groupId);
  return {
    name,
    items: groups.map((item) => ({
      name: item.name,
      hasActive: () => port.settings.hasActiveGroup(item.groupId),
      toggle: () => port.toggleGroup(item.groupId),
    })),
    hasActive: () => port.hasActiveGroups(groupIds),
    /** Turns each group over by itself: what was on goes off, and the other way round. */
    toggle: () => port.toggleGroups(groupIds),
  };
}

/** The two lists of the notification settings, in the order of the screen. */
export const createNotificationSettingsLists = <Toggled>(port: SwitchesPort<Toggled>) => ({
  notifications: createList(
    port,
    'notifications',
    NOTIFICATION_ITEMS.map((name) => ({ name, groupId: CATALOGUE[name].notifications.groupId })),
  ),
  errors: createList(
    port,
    'errors',
    ERROR_ITEMS.map((name) => ({ name, groupId: CATALOGUE[name].errors.groupId })),
  ),
});

export type NotificationSettingsLists = ReturnType<typeof createNotificationSettingsLists<void>>;
