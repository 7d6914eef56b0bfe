import { mapCommands, type Notificator, type NotificatorPath } from './catalogue/commands';
import { createNotificationsStore } from './store/createNotificationsStore';

type Answers = Partial<Record<NotificatorPath, (...parameters: unknown[]) => unknown>>;

/**
 * For tests of whatever shows messages. `calls` holds the path and the parameters of each command. Every switch is on and every
 * question is agreed to at once, unless `answers` has a function for that path.
 */
export function createFakeNotificator(answers: Answers = {}) {
  const calls: [path: NotificatorPath, ...parameters: unknown[]][] = [];
  const notificator = mapCommands(createNotificationsStore().notificator, (_command, anyPath) => {
    const path = anyPath as NotificatorPath;
    if (path.endsWith('hasActive')) return () => answers[path]?.() ?? true;
    return async (...parameters) => {
      calls.push([path, ...parameters]);
      return answers[path]?.(...parameters);
    };
  }) as Notificator;
  return { notificator, calls };
}
