import type { BarePage } from './browser';

/** What a page holds, after a collection. The heap is in KB. */
export type Holdings = Record<(typeof KINDS)[number], number>;

export const KINDS = ['heap', 'nodes', 'listeners', 'timers', 'tracks', 'streams', 'connections'] as const;

/** Lets the engine keep to one form of its code, or the heap tells more of the compiler than of the page. */
export const STEADY_ENGINE = '--js-flags=--no-opt --no-maglev --no-sparkplug --no-flush-bytecode';

declare const pendingTimers: { read(): number };

/** Counts the page's timers from now on, and gives what reads all that it holds. */
export async function watchHoldings(page: BarePage): Promise<() => Promise<Holdings>> {
  await page.send('Performance.enable');
  await page.run(countTimers);
  return async () => {
    const heap = (await page.heap()) / 1024;
    const { metrics } = await page.send<{ metrics: { name: string; value: number }[] }>('Performance.getMetrics');
    const find = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? NaN;
    return {
      heap,
      nodes: find('Nodes'),
      listeners: find('JSEventListeners'),
      timers: await page.run(() => pendingTimers.read()),
      tracks: await page.countAlive('MediaStreamTrack', (track: MediaStreamTrack) => track.readyState === 'live'),
      streams: await page.countAlive('MediaStream'),
      connections: await page.countAlive('RTCPeerConnection'),
    };
  };
}

/** Goes into the page as text, so it can use nothing from outside. */
function countTimers() {
  const pending = new Set<unknown>();
  const { setTimeout: start, clearTimeout: stop, setInterval: repeat, clearInterval: stopRepeating } = globalThis;
  const forget = (end: (id?: number) => void) => (id?: number) => {
    pending.delete(id);
    end.call(globalThis, id);
  };
  Object.assign(globalThis, {
    setTimeout(handler: (...values: unknown[]) => void, delay?: number, ...values: unknown[]) {
      const id = start(() => {
        pending.delete(id);
        handler(...values);
      }, delay);
      pending.add(id);
      return id;
    },
    setInterval(handler: () => void, delay?: number, ...values: unknown[]) {
      const id = repeat(handler, delay, ...values);
      pending.add(id);
      return id;
    },
    clearTimeout: forget(stop),
    clearInterval: forget(stopRepeating),
    pendingTimers: { read: () => pending.size },
  });
}
