/**
 * Does to `present` what was added and removed between `before` and `after`. Whatever others have added or removed
 * meanwhile stays so. Nothing stands in the result twice.
 */
export function applyListChange<Entry>(
  present: readonly Entry[],
  before: readonly Entry[],
  after: readonly Entry[],
): Entry[] {
  const known = new Set(before);
  const wanted = new Set(after);
  const kept = present.filter((entry) => wanted.has(entry) || !known.has(entry));
  return [...new Set([...kept, ...after.filter((entry) => !known.has(entry))])];
}
