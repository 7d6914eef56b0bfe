/*
 * Builds a shell for tests from the inert one. Functions are wrapped on the way in: operations
 * note their parameters in `calls` before they run, and event members put listeners into
 * `listeners`. `sent` and `logText` read the first, `raise` goes through the second.
 */
import { inertShellApi, type PageLogLine, type ShellApi } from '@pelora/shell-bridge';

type AnyFunction = (...parameters: never[]) => unknown;
/**
 * Maps members that are not functions to `never`, which drops them from the union; `-?` keeps
 * `undefined` out of it.
 */
type Operation = { [Name in keyof ShellApi]-?: ShellApi[Name] extends AnyFunction ? Name : never }[keyof ShellApi];
type EventName = Extract<Operation, `on${string}`>;

export const TEST_VERSION = '4.33.1';

export interface TestShell {
  /** What the page takes for the bridge. */
  api: ShellApi;
  /** The parameters of each call of that operation so far. */
  sent<Name extends Operation>(name: Name): Parameters<ShellApi[Name]>[];
  /** Tells everybody who has subscribed. */
  raise<Name extends EventName>(name: Name, ...values: Parameters<Parameters<ShellApi[Name]>[0]>): void;
  /** What would stand in the log file. */
  logText(): string;
}

/** A shell that does nothing but remember what it was told, unless `overrides` say otherwise. */
export function createTestShell(overrides: Partial<ShellApi> = {}): TestShell {
  const calls: { name: string; parameters: unknown[] }[] = [];
  const listeners = new Set<{ name: string; listener: (...values: unknown[]) => void }>();
  const subscribeTo = (name: string) => (listener: (...values: unknown[]) => void) => {
    // A new object for each subscription, so a listener added twice is told twice and removing one
    // leaves the other.
    const entry = { name, listener };
    listeners.add(entry);
    return () => void listeners.delete(entry);
  };
  const record =
    (name: string, operation: (...parameters: unknown[]) => unknown) =>
    (...parameters: unknown[]) => {
      calls.push({ name, parameters });
      return operation(...parameters);
    };

  const base = {
    ...inertShellApi,
    isMocked: undefined,
    isWindows: false,
    passwordStoreKey: '0123456789abcdef'.repeat(4),
    getAppVersion: () => TEST_VERSION,
    ...overrides,
  };
  const members = Object.entries(base).map(([name, member]: [string, unknown]) => {
    if (typeof member !== 'function') return [name, member];
    // An event that `overrides` supplies is recorded like an operation, so `raise` does not reach
    // its listeners.
    const isEvent = name.startsWith('on') && !(name in overrides);
    return [name, isEvent ? subscribeTo(name) : record(name, member as () => unknown)];
  });
  const sent = (name: string) => calls.filter((call) => call.name === name).map(({ parameters }) => parameters);

  return {
    api: Object.fromEntries(members) as ShellApi,
    sent: sent as TestShell['sent'],
    raise: (name, ...values) => {
      // Goes through a copy, so listeners that subscribe or unsubscribe meanwhile do not alter
      // this round.
      for (const entry of [...listeners].filter((entry) => entry.name === name)) entry.listener(...values);
    },
    logText: () =>
      (sent('sendLogToFile') as [PageLogLine][]).map(([line]) => `${line.moduleName} ${line.appData}`).join('\n'),
  };
}
