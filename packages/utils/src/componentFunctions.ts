export function noop(): void {}

export const passiveEventOptions = Object.freeze({ passive: true });

/** Keeps the event from the browser and from the elements around, and hands it on. */
export function preventDefault<E extends { preventDefault(): void; stopPropagation(): void }>(event: E): E {
  event.preventDefault();
  event.stopPropagation();
  return event;
}

/** Takes the focus from the element whose listener is running, and hands the event on. */
export function blurCurrentTarget<E extends { currentTarget: unknown }>(event: E): E {
  (event.currentTarget as { blur?(): void } | null)?.blur?.();
  return event;
}

/**
 * Builds listeners that pass their callback only what `select` takes from the event. Where it takes nothing, the
 * callback isn't called.
 */
export function resolveEventHandler<E, Value>(select: (event: E) => Value) {
  return (callback: (value: NonNullable<Value>) => void = noop) =>
    (event: E): void => {
      const value = select(event);
      if (value != null) callback(value);
    };
}

/** Modifiers of a BEM class: `true` adds the bare name, any other truthy value the name and the value. */
export type BemModifiers = Record<string, unknown>;

/** "isActive" gives "is-active", "sizeXL" gives "size-xl". */
function toKebabCase(name: string): string {
  return name.replaceAll(/\.?([A-Z]+)/g, (_match, capitals: string) => `-${capitals.toLowerCase()}`);
}

/**
 * Says which properties of a component show in its class name: `settings` as switches, `values` with their value.
 * Build it once a component, not at each render.
 */
export function resolveGetBemMods<Props extends object>({
  settings = [],
  values = [],
}: {
  settings?: readonly (keyof Props & string)[];
  values?: readonly (keyof Props & string)[];
} = {}) {
  const switches = settings.map((name) => [toKebabCase(name), name] as const);
  const valued = values.map((name) => [toKebabCase(name), name] as const);

  return (data: Partial<Props>): BemModifiers => {
    const modifiers: BemModifiers = {};
    for (const [key, name] of switches) modifiers[key] = Boolean(data[name]);
    for (const [key, name] of valued) modifiers[key] = data[name];
    return modifiers;
  };
}

export const resolveGetBemModsWithType = resolveGetBemMods;
