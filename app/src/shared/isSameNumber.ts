/** Numbers of rooms and people may hold letters, which lose their case on the way. Some servers write digits as a number. */
export const isSameNumber = (first: string | number | undefined, second: string | number | undefined): boolean =>
  first !== undefined && second !== undefined && String(first).toLowerCase() === String(second).toLowerCase();
