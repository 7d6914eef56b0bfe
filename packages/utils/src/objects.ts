/** Compares two objects by one property. Two that are both missing are equal. */
export const resolveEqualsByProperty =
  <Key extends string>(key: Key) =>
  <Item extends { [key in Key]?: unknown }>(a?: Item | null) =>
  (b?: Item | null): boolean => {
    if (a == null || b == null) return a == null && b == null;
    return a[key] === b[key];
  };

export const resolveFindById =
  <Item extends { id: unknown }>(list: readonly Item[]) =>
  (id: Item['id']): Item | undefined =>
    list.find((item) => item.id === id);

export const clampResolve =
  (min: number, max: number) =>
  (value: number): number =>
    Math.min(Math.max(value, min), max);
