const PREFIXES = ['', 'k', 'M', 'G'];

/** 1536 gives "1.5k". `precision` is the most digits after the point. */
export function formatSize(count: number, precision: number): string {
  const power = Math.max(
    0,
    PREFIXES.findLastIndex((_, index) => count >= 1000 ** index),
  );
  return `${Number((count / 1000 ** power).toFixed(precision))}${PREFIXES[power]}`;
}
