/** One figure of a measurement. */
export interface Result {
  label: string;
  value: number;
  /** "x" for a ratio, "ms", "%", … */
  unit: string;
  /** The most that `value` may be. Without it the figure only explains another. */
  target?: number;
}

export function median(values: number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  const middle = (sorted.length - 1) / 2;
  return ((sorted[Math.floor(middle)] ?? NaN) + (sorted[Math.ceil(middle)] ?? NaN)) / 2;
}

/** How much `y` grows with each `x`: the middle one of the slopes between any two points, so that a single jump counts little. */
export function measureSlope(points: [x: number, y: number][]): number {
  return median(points.flatMap(([x, y], at) => points.slice(at + 1).map((later) => (later[1] - y) / (later[0] - x))));
}
