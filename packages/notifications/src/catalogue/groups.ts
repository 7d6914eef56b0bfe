import type { Row } from './entries';
import type { NotificationsPort } from './port';

/** What a group can do with all its entries, and a branch with all its groups. */
type CreateOperations<Operations> = (port: NotificationsPort, groupIds: readonly string[]) => Operations;

export type Group<Id = string, Rows = Readonly<Record<string, Row>>, Operations = object> = {
  groupId: Id;
  rows: Rows;
  createOperations: CreateOperations<Operations>;
};

export const isGroup = (definition: Group | Readonly<Record<string, Group>>): definition is Group =>
  typeof definition.groupId === 'string';

const groupsWith =
  <Operations>(createOperations: CreateOperations<Operations>) =>
  <const Id extends string, Rows extends Record<string, Row>>(
    groupId: Id,
    rows: Rows,
  ): Group<Id, Rows, Operations> => ({ groupId, rows, createOperations });

const createSwitches = ({ settings, hasActiveGroups }: NotificationsPort, groupIds: readonly string[]) => ({
  hasActive: () => hasActiveGroups(groupIds),
  activate: () => groupIds.forEach((groupId) => settings.activateGroup(groupId)),
  deactivate: () => groupIds.forEach((groupId) => settings.deactivateGroup(groupId)),
});

export const group = groupsWith((port, groupIds) => ({
  ...createSwitches(port, groupIds),
  hideAll: () => groupIds.forEach((groupId) => port.hideNotificationsByGroup(groupId)),
}));

const createRemoval = (port: NotificationsPort, groupIds: readonly string[]) => ({
  hideAll: () => groupIds.forEach((groupId) => port.removeNotificationsByGroup(groupId)),
});

/** Questions don't stay in the list: hiding them removes them. */
export const confirmationsGroup = groupsWith((port, groupIds) => ({
  ...createSwitches(port, groupIds),
  ...createRemoval(port, groupIds),
}));

/** Questions that nobody can switch off. */
export const uncontrolledGroup = groupsWith((port, groupIds) => ({
  hasActive: () => port.hasActiveGroups(groupIds),
  ...createRemoval(port, groupIds),
}));

/** Switches of windows that open by themselves: there is nothing to hide. */
export const windowsGroup = groupsWith(createSwitches);
