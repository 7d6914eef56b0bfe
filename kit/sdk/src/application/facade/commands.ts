import type { ExecutableAction } from '@pelora/framework';
import { mapCommands, type NotificationsStore, type Notificator } from '@pelora/notifications';

import type { ApplicationSdk } from '../createApplicationSdk';
import { NOTIFICATIONS_COMMAND_NAMES } from './commandNames';
import type { IntlModule } from './kernelModules';

/** The actions as functions of one parameter, each with a promise of its result. */
export type CommandsOf<Actions, Name extends keyof Actions> = {
  readonly [Key in Name]: Actions[Key] extends ExecutableAction<infer Parameters, infer Result>
    ? (parameters: Parameters) => Promise<Result>
    : never;
};

/** `getActions` fails where the store can't be used at the moment. It is asked at each call. */
export function bindCommands<Actions extends object, Name extends keyof Actions>(
  names: readonly Name[],
  { commands }: ApplicationSdk,
  getActions: () => Actions,
): CommandsOf<Actions, Name> {
  const bound = names.map((name) => [
    name,
    async (parameters: unknown) =>
      commands.run(getActions()[name] as unknown as ExecutableAction<unknown, unknown>, parameters),
  ]);
  return Object.freeze(Object.fromEntries(bound)) as CommandsOf<Actions, Name>;
}

/** The whole page shows its messages through these: `hasActive` answers at once, everything else is a command. */
export function createNotificationsCommands(
  sdk: ApplicationSdk,
  getStore: () => NotificationsStore,
  getIntl: () => IntlModule['state'],
) {
  const commands = bindCommands(NOTIFICATIONS_COMMAND_NAMES, sdk, () => getStore().executableActions);
  let notificator: Notificator | undefined;
  return Object.freeze({
    ...commands,
    export: async () => {
      const { export: exportAction } = getStore().executableActions;
      const { formatMessage, locale } = getIntl();
      return sdk.commands.run(exportAction, { formatMessage, locale });
    },
    get notificator(): Notificator {
      notificator ??= mapCommands(getStore().notificator, (command, path) =>
        path.endsWith('hasActive')
          ? (...parameters) => {
              getStore();
              return command(...parameters);
            }
          : async (...parameters) => sdk.commands.run(getStore().actionFor(command), parameters),
      ) as Notificator;
      return notificator;
    },
  });
}
