/** Follows the median of a series without keeping it: each sample moves the estimate towards itself, by ever less. */
class RunningMedianEstimator {
  #estimate = 0;
  #sum = 0;
  #count = 0;

  get median(): number {
    return this.#estimate;
  }

  update(value: number): void {
    this.#sum += value;
    this.#count += 1;
    const step = this.#sum / this.#count / this.#count;
    this.#estimate += this.#estimate <= value ? step : -step;
  }

  reset(): void {
    this.#estimate = 0;
    this.#sum = 0;
    this.#count = 0;
  }
}

/** Tells the background noise of a conference by its quietest open microphone. Whoever is louder speaks. */
export function whiteNoiseEstimator() {
  const estimator = new RunningMedianEstimator();
  return {
    get whiteNoiseLevel(): number {
      return Math.round(estimator.median);
    },
    addVolumes(volumes: readonly number[]): void {
      const quietest = volumes.reduce((least, volume) => (volume > 0 ? Math.min(least, volume) : least), Infinity);
      if (quietest !== Infinity) estimator.update(quietest);
    },
    resetVolumes: (): void => estimator.reset(),
  };
}
