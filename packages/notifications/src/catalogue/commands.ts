import type { StoreNotificator } from './notificator';

type Commands<Tree> = {
  readonly [Name in keyof Tree]: Tree[Name] extends (...parameters: infer Parameters) => infer Result
    ? Name extends 'hasActive'
      ? Tree[Name]
      : (...parameters: Parameters) => Promise<Awaited<Result>>
    : Tree[Name] extends object
      ? Commands<Tree[Name]>
      : Tree[Name];
};

/**
 * The catalogue as the whole page uses it: `hasActive` answers at once, and every other function is a command of the
 * application that ends later.
 */
export type Notificator = Commands<StoreNotificator>;

type PathOf<Tree> = {
  [Name in keyof Tree & string]: Tree[Name] extends (...parameters: never[]) => unknown
    ? Name
    : Tree[Name] extends readonly unknown[]
      ? never
      : Tree[Name] extends object
        ? `${Name}.${PathOf<Tree[Name]>}`
        : never;
}[keyof Tree & string];

/** Such as "call.errors.noAnswer.show". */
export type NotificatorPath = PathOf<Notificator>;

export type Command = (...parameters: unknown[]) => unknown;

/**
 * A frozen copy of a catalogue with other functions in place of its own. The path of each tells which it is: those that end
 * with "hasActive" have to answer at once.
 */
export function mapCommands(tree: unknown, replace: (command: Command, path: string) => Command, path = ''): unknown {
  if (typeof tree === 'function') return replace(tree as Command, path);
  if (Array.isArray(tree)) {
    return Object.freeze(tree.map((item: unknown, index) => mapCommands(item, replace, `${path}.${index}`)));
  }
  if (typeof tree !== 'object' || tree === null) return tree;
  const entries = Object.entries(tree).map(([name, value]) => [
    name,
    mapCommands(value, replace, path ? `${path}.${name}` : name),
  ]);
  return Object.freeze(Object.fromEntries(entries));
}
