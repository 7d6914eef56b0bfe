const FULL_PERCENT_IN_TENTHS = 1000;

/** Vote counts whose options are rounded up, with the sums that rank this choice among others. */
type Rounding = { counts: number[]; remainders: number; votes: number };

const isBetter = (one: Rounding, other: Rounding | undefined) =>
  !other || one.remainders > other.remainders || (one.remainders === other.remainders && one.votes > other.votes);

export const PollPercentageCalculator = {
  /**
   * Each option's share in tenths of a percent; none without votes. Equal counts always get equal shares, so the sum
   * stays below the whole where that can't be had otherwise.
   */
  calculate(votes: readonly number[]): number[] {
    const total = votes.reduce((sum, count) => sum + count, 0);
    if (total === 0) return [];
    const roundDown = (count: number) => Math.floor((count * FULL_PERCENT_IN_TENTHS) / total);
    const missing = votes.reduce((rest, count) => rest - roundDown(count), FULL_PERCENT_IN_TENTHS);

    const bestByTenths = new Map<number, Rounding>([[0, { counts: [], remainders: 0, votes: 0 }]]);
    for (const count of new Set(votes)) {
      const size = votes.filter((other) => other === count).length;
      const remainder = (count * FULL_PERCENT_IN_TENTHS) % total;
      if (remainder === 0) continue;
      // Over a copy: a group is taken once.
      for (const [tenths, rounding] of new Map(bestByTenths)) {
        const candidate = {
          counts: [...rounding.counts, count],
          remainders: rounding.remainders + remainder * size,
          votes: rounding.votes + count * size,
        };
        if (isBetter(candidate, bestByTenths.get(tenths + size))) bestByTenths.set(tenths + size, candidate);
      }
    }
    const roundedUp = bestByTenths.get(missing)?.counts ?? [];
    return votes.map((count) => roundDown(count) + (roundedUp.includes(count) ? 1 : 0));
  },
};

export const PollPercentageFormatter = {
  /** "37.5%", "25%". */
  format: (tenths: number): string => `${tenths / 10}%`,
};
