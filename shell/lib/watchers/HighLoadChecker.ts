/*
 * Measures processor load as the share of time not spent idle between two looks, and tells a
 * subscriber whether it exceeds the threshold. The interval requester drives the looks, and each
 * one leaves its reading behind for the next to compare with.
 */
import { cpus } from 'node:os';

import { createIntervalRequester } from '@pelora/timeout-requester';

const HIGHLOAD_THRESHOLD = 80;
const HIGHLOAD_INTERVAL = 3000;
const PERCENT_MULTIPLIER = 100;

/** Milliseconds since the computer's start. */
export interface CpuTimes {
  user: number;
  nice: number;
  sys: number;
  idle: number;
  irq: number;
}

function sumCpuTimes(processors: { times: CpuTimes }[]): CpuTimes {
  const sum = { user: 0, nice: 0, sys: 0, idle: 0, irq: 0 };
  for (const { times } of processors) {
    sum.user += times.user;
    sum.nice += times.nice;
    sum.sys += times.sys;
    sum.idle += times.idle;
    sum.irq += times.irq;
  }
  return sum;
}

const addUp = ({ user, nice, sys, idle, irq }: CpuTimes) => user + nice + sys + idle + irq;

function calculateLoadPercent(previous: CpuTimes, current: CpuTimes): number {
  const total = addUp(current) - addUp(previous);
  // Equal readings would divide by zero, and counters that ran backwards would give a senseless
  // share; both count as no load.
  if (total <= 0) return 0;
  // With 1000 ms passed and 200 of them idle, this gives (1 - 0.2) * 100 = 80, which is not yet
  // above the default threshold.
  return (1 - (current.idle - previous.idle) / total) * PERCENT_MULTIPLIER;
}

interface Options {
  getCpuTimes?: () => CpuTimes;
  highLoadThreshold?: number;
  requestInterval?: number;
}

interface Subscriber {
  /** Told at every look, also when nothing changed. */
  onSuccess: (isHighLoad: boolean) => void;
  onFail: (error: unknown) => void;
}

/** Tells again and again whether the processors are busy. */
export class HighLoadChecker {
  #previous: CpuTimes | undefined;
  readonly #requester;

  constructor({
    getCpuTimes = () => sumCpuTimes(cpus()),
    highLoadThreshold = HIGHLOAD_THRESHOLD,
    requestInterval = HIGHLOAD_INTERVAL,
  }: Options = {}) {
    this.#requester = createIntervalRequester({
      request: async () => {
        const current = getCpuTimes();
        // The first look has nothing to compare with, so it reports no high load.
        const load = this.#previous ? calculateLoadPercent(this.#previous, current) : 0;
        this.#previous = current;
        return load > highLoadThreshold;
      },
      requestInterval,
      isDontStopOnFail: true,
    });
  }

  subscribe({ onSuccess, onFail }: Subscriber): void {
    // There is one subscriber at a time; a new one replaces the last.
    this.unsubscribe();
    this.#requester.start(undefined, { onSuccessRequest: onSuccess, onFailRequest: onFail });
  }

  unsubscribe(): void {
    this.#requester.stop();
    // Otherwise the first look of a later subscription would average over the whole pause.
    this.#previous = undefined;
  }
}
