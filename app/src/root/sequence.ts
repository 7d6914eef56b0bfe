/** Runs each step at once, on all that the steps before it made. One that needs more fails the type check. */
export function startWith<Made extends object>(parts: Made) {
  return {
    parts,
    step<Added extends object | void>(run: (parts: Made) => Added) {
      return startWith({ ...parts, ...run(parts) } as Added extends object ? Made & Added : Made);
    },
  };
}

type NeedsOfAll<Steps extends unknown[]> = Steps[number] extends (parts: infer Needed) => void ? Needed : never;

/** One step out of several that add nothing. It needs all that they need. */
export function inOrder<Steps extends ((parts: never) => void)[]>(...steps: Steps) {
  return (parts: NeedsOfAll<Steps>): void => {
    for (const step of steps) step(parts as never);
  };
}
