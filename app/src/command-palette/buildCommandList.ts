/*
 * Turns the catalog into the commands that can run at this moment. One resolver answers two
 * questions for an id: whether its command is listed and what it does. A returned function means
 * yes to the first, and undefined drops the entry. The list is built from a single context, but
 * each run asks for a new context and resolves again, so a list that has grown old still acts on
 * the state at the time of the press.
 */
import type { FormatMessage } from '@pelora/translations';

import { routes } from '../navigation';
import { commandCatalog } from './commandCatalog';
import type { Command } from './contracts';
import type { CommandSearchContext } from './getCommandSearchContext';

export type CommandActions = {
  activateRoute(id: string): void;
  openJoinConference(): void;
  startFullTour(): void;
};

/**
 * The order within a list is the order of preference, as the first accessible route is the one
 * opened. The empty dtmf list makes the lookup end in undefined, so a stream offers no such
 * command.
 */
const callRoutesByKind = {
  user: {
    participants: [
      routes.PARTICIPANTS_PEER_TO_PEER_ROUTE,
      routes.PARTICIPANTS_ROUTE,
      routes.CONFERENCE_PARTICIPANTS_ROUTE,
    ],
    chat: [routes.USER_CHAT_ROUTE],
    dtmf: [routes.USER_DTMF_DIALPAD_ROUTE],
  },
  session: {
    participants: [routes.SESSION_CONFERENCE_PARTICIPANTS_ROUTE],
    chat: [routes.SESSION_CHAT_ROUTE],
    dtmf: [routes.SESSION_DTMF_DIALPAD_ROUTE],
  },
  stream: { participants: [routes.STREAM_PARTICIPANTS_ROUTE], chat: [routes.STREAM_CHAT_ROUTE], dtmf: [] },
};

/** What runs the command now, or nothing when it can't run. */
function resolveCommandRun(id: string, context: CommandSearchContext, actions: CommandActions) {
  const { call, isRouteAccessible } = context;
  // Passes a missing route on as undefined, so a search without a hit already means "can't run".
  const open = (route?: { id: string }) => route && (() => actions.activateRoute(route.id));
  const isAccessible = (route: { id: string }) => isRouteAccessible(route.id);
  const openFirst = (candidates: { id: string }[]) => open(candidates.find(isAccessible));

  if (!context.isSearchAvailable) return undefined;
  switch (id) {
    case 'full-tour':
      return actions.startFullTour;
    case 'join-conference':
      return context.isBeforeCall ? actions.openJoinConference : undefined;
    case 'contacts':
      return openFirst([routes.ADDRESS_BOOK_ROUTE, routes.CONTACTS_ROUTE]);
    case 'participants':
    case 'chat':
    case 'dtmf':
      // Without a call this is undefined. In a user call where only the last two participants
      // routes are accessible, PARTICIPANTS_ROUTE opens.
      return call && openFirst(callRoutesByKind[call][id]);
    case 'pin-code':
      return openFirst([routes.USER_PURGATORY_ROUTE, routes.SESSION_PURGATORY_ROUTE]);
    case 'call-statistics':
      if (context.isInterpreterCall || !call || call === 'stream') return undefined;
      // These routes are never available, since the bar has no item for them.
      return open(call === 'session' ? routes.SESSION_STATISTICS_ROUTE : routes.USER_STATISTICS_ROUTE);
    default: {
      const { route, parents = [] } = commandCatalog[id] ?? {};
      // An accessible page under an inaccessible parent is left out. With no parents the check
      // holds for the empty list.
      return route && parents.every(isAccessible) ? openFirst([route]) : undefined;
    }
  }
}

/** The commands that can run now. One that no longer can by the time it is run does nothing. */
export function buildCommandList(
  formatMessage: FormatMessage,
  getContext: () => CommandSearchContext,
  actions: CommandActions,
): Command[] {
  const context = getContext();
  return Object.entries(commandCatalog)
    .filter(([id]) => resolveCommandRun(id, context, actions))
    .map(([id, { label, group, icon, aliases, navigationLabel, settingLabels = [] }]) => ({
      id,
      icon,
      available: true,
      label: formatMessage(label),
      group: formatMessage(group),
      aliases: [
        ...(aliases ? formatMessage(aliases).split('|') : []),
        ...(navigationLabel ? [formatMessage(navigationLabel)] : []),
      ],
      settingLabels: settingLabels.filter(context.isSettingAvailable).map((setting) => formatMessage(setting)),
      // A chat command listed in a user call opens the session's chat if a session has replaced
      // that call by then.
      run: () => resolveCommandRun(id, getContext(), actions)?.(),
    }));
}
