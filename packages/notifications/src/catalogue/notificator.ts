/*
 * Turns the static catalogue into the object that callers use, by binding each row and each
 * group's operations to one port. A top-level definition is either a group, resolved directly, or
 * a branch of groups, which also gets operations over several groups at once. The types mirror
 * this walk, so names and group ids stay literal.
 */
import { CATALOGUE } from './catalogue';
import { isGroup, type Group } from './groups';
import type { CatalogueContext } from './port';
import { createNotificationSettingsLists, type NotificationSettingsLists } from './settingsLists';

type Groups = Readonly<Record<string, Group>>;

type ResolvedGroup<Definition extends Group> = { groupId: Definition['groupId'] } & {
  [Name in keyof Definition['rows']]: ReturnType<Definition['rows'][Name]['resolve']>;
} & ReturnType<Definition['createOperations']>;

type ResolvedBranch<Definition extends Groups> = {
  [Name in keyof Definition]: ResolvedGroup<Definition[Name]>;
} & ReturnType<Definition[keyof Definition]['createOperations']>;

type Table = typeof CATALOGUE;
/**
 * A branch yields the union of its groups' ids.
 */
type GroupIdOf<Definition> = Definition extends Group
  ? Definition['groupId']
  : { [Name in keyof Definition]: GroupIdOf<Definition[Name]> }[keyof Definition];
export type NotificationGroupId = GroupIdOf<Table>;

type Branches = {
  [Name in keyof Table]: Table[Name] extends Group
    ? ResolvedGroup<Table[Name]>
    : Table[Name] extends Groups
      ? ResolvedBranch<Table[Name]>
      : never;
};

/** The catalogue as the store has it: everything is done when a function returns, but for the questions. */
export type StoreNotificator = Branches & {
  settings: NotificationSettingsLists;
  /** Switches off all that has a switch in the settings. */
  deactivateAll(): void;
};

function resolveGroup({ groupId, rows, createOperations }: Group, context: CatalogueContext) {
  const entries = Object.entries(rows).map(([name, row]) => [name, row.resolve({ ...context, groupId })] as const);
  // The operations are spread last, so a row named like one of them, such as `hasActive`, would be
  // overwritten.
  return { groupId, ...Object.fromEntries(entries), ...createOperations(context.port, [groupId]) };
}

function resolveBranch(groups: Groups, context: CatalogueContext) {
  const resolved = Object.entries(groups).map(([name, group]) => [name, resolveGroup(group, context)] as const);
  // Good news has no switch: only its own group reaches it.
  const switched = Object.entries(groups).filter(([name]) => name !== 'success');
  const groupIds = switched.map(([, { groupId }]) => groupId);
  // The first switched group supplies the operations for the whole branch, so its groups should be
  // of one kind. With `errors`, `notifications` and `success`, the branch's `deactivate` covers
  // the ids of the first two.
  return { ...Object.fromEntries(resolved), ...switched[0]?.[1].createOperations(context.port, groupIds) };
}

export function resolveNotificator(context: CatalogueContext): StoreNotificator {
  const branches = Object.fromEntries(
    Object.entries<Group | Groups>(CATALOGUE).map(([name, definition]): [string, unknown] => [
      name,
      isGroup(definition) ? resolveGroup(definition, context) : resolveBranch(definition, context),
    ]),
  ) as Branches;
  return {
    ...branches,
    settings: createNotificationSettingsLists(context.port),
    deactivateAll() {
      // Uncontrolled groups have no `deactivate`, so their branch is passed over and their
      // questions stay askable.
      for (const branch of Object.values(branches)) if ('deactivate' in branch) branch.deactivate();
    },
  };
}
