import { createCancelableDelay } from '@pelora/async';

import type { CallEnd, CallEvents } from '../bus/callEvents';
import type { EventSource } from '../bus/eventSet';
import { createConnectorLogger } from '../logger';
import { serverAddress, withoutTrailingSlash } from '../tools/serverAddress';
import type { CallStateMachine } from './callStateMachine';

const log = createConnectorLogger('StaleParticipantManager');

const DISCONNECT_PATH = 'api/v2/participants/self/disconnect';
const REQUEST_INTERVAL = 1000;
const REQUESTS_LIMIT = 20_000;
const MAX_STALE_AGE = 60_000;

/** The participant of the current call or of the one before. `staleAt`: since when the server may still keep it. */
type Slot = { readonly token: string; readonly sipServerUrl: string; staleAt?: number };

type StopReason = 'limit' | 'bye-confirmed';

/** Requests that go on until the server has forgotten the participant, or until nobody waits for that any more. */
type Cycle = { readonly slot: Slot; stop(reason: StopReason): void };

/**
 * Who hangs up and calls again at once would meet himself in the conference, since the server may not know of the
 * hang-up yet. So the next call first asks it to let the old participant go.
 */
export class StaleParticipantManager {
  private readonly getServerUrl: () => string | undefined;
  private slot: Slot | undefined;
  private readonly cycles = new Set<Cycle>();

  constructor({
    callManager,
    getServerUrl,
  }: {
    callManager: Pick<EventSource<CallEvents>, 'on'> & { stateMachine: CallStateMachine };
    getServerUrl: () => string | undefined;
  }) {
    this.getServerUrl = getServerUrl;
    callManager.stateMachine.onInRoomCredentialsChange(({ token }) => {
      const sipServerUrl = getServerUrl();
      this.slot = sipServerUrl ? { token, sipServerUrl: withoutTrailingSlash(sipServerUrl) } : undefined;
    });
    callManager.on('ended', (end) => this.handleEnd(end));
    callManager.on('failed', (end) => this.handleEnd(end));
  }

  /** Resolves when a new call may start. Rejects with the signal's reason, or when the server refuses. */
  async disconnectStale(signal: AbortSignal): Promise<void> {
    signal.throwIfAborted();
    const slot = this.findStaleSlot();
    if (!slot) return;
    log('disconnectStale');

    const controller = new AbortController();
    let stopReason: StopReason | undefined;
    const cycle: Cycle = {
      slot,
      stop(reason) {
        stopReason ??= reason;
        controller.abort();
      },
    };
    const abort = () => controller.abort(signal.reason);
    signal.addEventListener('abort', abort, { once: true });
    const timer = setTimeout(() => cycle.stop('limit'), REQUESTS_LIMIT);
    this.cycles.add(cycle);
    try {
      await requestUntilGone(slot, controller.signal);
    } catch (error) {
      signal.throwIfAborted();
      if (!stopReason) throw error;
      log('disconnectStale: stopped', stopReason);
    } finally {
      clearTimeout(timer);
      signal.removeEventListener('abort', abort);
      this.cycles.delete(cycle);
      if (!signal.aborted) this.forget(slot);
    }
  }

  /** To be called when this side hangs up. The result is to be called when the server has confirmed that. */
  handleEndCall(): () => void {
    const { slot } = this;
    if (!slot || slot.staleAt !== undefined) return () => {};
    slot.staleAt = Date.now();
    return () => {
      log('confirmBye');
      this.forget(slot);
      for (const cycle of this.cycles) if (cycle.slot === slot) cycle.stop('bye-confirmed');
    };
  }

  private handleEnd({ originator }: CallEnd): void {
    if (!this.slot || this.slot.staleAt !== undefined) return;
    // A server that ends a call has let the participant go itself.
    if (originator === 'remote') this.slot = undefined;
    else this.slot.staleAt = Date.now();
  }

  private findStaleSlot(): Slot | undefined {
    const { slot } = this;
    if (slot?.staleAt === undefined) return undefined;
    const serverUrl = this.getServerUrl();
    if (Date.now() - slot.staleAt <= MAX_STALE_AGE) {
      if (!serverUrl) return undefined;
      if (withoutTrailingSlash(serverUrl) === slot.sipServerUrl) return slot;
    }
    this.forget(slot);
    return undefined;
  }

  private forget(slot: Slot): void {
    if (this.slot === slot) this.slot = undefined;
  }
}

/** The server refuses the token as soon as its participant is gone. */
async function requestUntilGone({ token, sipServerUrl }: Slot, signal: AbortSignal): Promise<void> {
  for (;;) {
    const response = await fetch(serverAddress(sipServerUrl, DISCONNECT_PATH), {
      method: 'POST',
      headers: { Authorization: `Bearer ${token}` },
      credentials: 'same-origin',
      signal,
    });
    if (response.status === 401) return;
    if (!response.ok) throw new Error(`Stale participant disconnect failed with status ${response.status}`);
    signal.throwIfAborted();
    await delayUnlessAborted(signal);
  }
}

async function delayUnlessAborted(signal: AbortSignal): Promise<void> {
  const delay = createCancelableDelay(REQUEST_INTERVAL);
  signal.addEventListener('abort', delay.cancel, { once: true });
  try {
    await delay;
  } finally {
    signal.removeEventListener('abort', delay.cancel);
  }
}
