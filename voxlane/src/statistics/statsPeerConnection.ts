/*
 * Reads a call's statistics in a loop and triggers `collected` with each parsed result. `start`
 * schedules a first `read`, and each successful `read` schedules the next one itself, so two
 * readings of one series never overlap. The pause grows with the time the last reading took.
 * `series` ties the asynchronous steps together: a `read` that finds it changed after waiting
 * belongs to a loop that was stopped or replaced, and gives up.
 */
import { CancelableRequest } from '@pelora/async';
import { TimeoutRequester } from '@pelora/timeout-requester';

import type { RemoteStreams } from '../bus/callEvents';
import { EventSet } from '../bus/eventSet';
import { EventsFacade } from '../bus/eventsFacade';
import { STATS_EVENT_NAMES, type StatsEvents } from '../bus/statisticsEvents';
import { createConnectorLogger } from '../logger';
import { collectPeerConnectionStats } from './collectPeerConnectionStats';
import { parseCollectedStatistics } from './parseCollectedStatistics';

const log = createConnectorLogger('StatsPeerConnection');

const STATS_COLLECT_INTERVAL = 1000;

/** Pause in ms after a reading that took so long, its listeners included: statistics must not slow down the page. */
export function resolveNextInterval(elapsed: number): number {
  // Each threshold exceeded adds a second: 40 ms is over 16 and 32 but not 48, so the factor is 3
  // and the pause 3000 ms.
  const factor = [16, 32, 48].filter((threshold) => elapsed > threshold).length + 1;
  return factor * STATS_COLLECT_INTERVAL;
}

type GetConnection = () => RTCPeerConnection | undefined;
type OnError = (error: unknown) => void;

/** Reads the statistics of a call again and again. The first failure ends that, until the next start. */
export class StatsPeerConnection extends EventsFacade<StatsEvents> {
  private readonly timeout = new TimeoutRequester();
  private readonly collecting = new CancelableRequest(collectPeerConnectionStats, {
    moduleName: 'StatsPeerConnection',
  });
  /** Grows with each start and stop, so that an older series falls silent. */
  private series = 0;

  /**
   * A function rather than a value, since it is asked at each reading and the streams may have
   * changed by then.
   */
  constructor(private readonly getRemoteStreams: () => RemoteStreams) {
    super(new EventSet(STATS_EVENT_NAMES));
  }

  /** A reading is scheduled or under way. */
  get requested(): boolean {
    return this.timeout.requested;
  }

  /**
   * Replaces a running series without a `stopped` event. `interval` holds only for the first
   * reading; later pauses come from `resolveNextInterval`.
   */
  start(
    getConnection: GetConnection,
    {
      interval = STATS_COLLECT_INTERVAL,
      onError = log.resolveDebugByMessage('failed to collect statistics'),
    }: { interval?: number; onError?: OnError } = {},
  ): void {
    this.cancel();
    this.schedule(getConnection, onError, interval);
  }

  stop({ reason }: StatsEvents['stopped']): void {
    // Cancelled before the event, so that a listener which starts anew on `stopped` is not
    // cancelled in turn.
    this.cancel();
    this.events.trigger('stopped', { reason });
  }

  private cancel(): void {
    this.series += 1;
    this.timeout.cancelRequest();
    this.collecting.cancelRequest();
  }

  private schedule(getConnection: GetConnection, onError: OnError, interval: number): void {
    this.timeout.request(() => void this.read(getConnection, onError), interval);
  }

  private async read(getConnection: GetConnection, onError: OnError): Promise<void> {
    const { series } = this;
    try {
      const startedAt = performance.now();
      const connection = getConnection();
      if (!connection) throw new Error('failed to collect statistics: peerConnection is not defined');
      const stats = await this.collecting.request(connection, this.getRemoteStreams());
      // A stop or a new start may have come during the wait; this result is then out of date.
      if (series !== this.series) return;
      this.events.trigger('collected', parseCollectedStatistics(stats));
      // Checked again because a listener of `collected` may itself have stopped or restarted the
      // reader; scheduling now would revive the old series.
      if (series !== this.series) return;
      this.schedule(getConnection, onError, resolveNextInterval(performance.now() - startedAt));
    } catch (error) {
      // The timer has fired already; cancelling it makes `requested` false. An outdated reading
      // must leave it alone, as it may by now belong to a newer series.
      if (series === this.series) this.timeout.cancelRequest();
      onError(error);
    }
  }
}
