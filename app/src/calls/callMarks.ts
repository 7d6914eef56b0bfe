/*
 * Logs how many ms after `start` a call reaches its stages, up to the first loaded frame of the
 * remote stream. One abort signal joins the waits and the listener of a run, so `stop` ends them
 * together, be it after the first frame, at the end of the call or before a new run.
 */
import { createDebugLogger } from '@pelora/features';
import { when } from 'mobx';

type Ports = {
  hasCallStartInProgress: () => boolean;
  hasCallInProgress: () => boolean;
  hasAnyCallActive: () => boolean;
  remoteMediaStore: { readonly mainStream?: MediaStream };
};

const debug = createDebugLogger('callMarks');

/** Writes into the log where the time goes between the wish to call and the other side's first frame. */
export class CallMarks {
  private watching: AbortController | undefined;

  constructor(private readonly ports: Ports) {}

  start(): void {
    // Without this an earlier run would go on marking by its own, older start time.
    this.stop();
    this.watching = new AbortController();
    const { signal } = this.watching;
    const { hasCallStartInProgress, hasCallInProgress, hasAnyCallActive, remoteMediaStore } = this.ports;
    const startedAt = performance.now();
    const mark = (name: string) => debug(`call mark "${name}" at ${Math.round(performance.now() - startedAt)} ms`);
    const markWhen = (name: string, holds: () => boolean) => when(holds, () => mark(name), { signal });

    mark('asked');
    markWhen('opening devices', hasCallStartInProgress);
    markWhen('calling', hasCallInProgress);
    markWhen('in the room', hasAnyCallActive);
    markWhen('remote stream', () => remoteMediaStore.mainStream !== undefined);
    const onFrame = ({ target }: Event) => {
      // Other media elements fire the event too. One without a stream has `srcObject` null, which
      // does not equal a main stream that is still undefined.
      if (!(target instanceof HTMLMediaElement) || target.srcObject !== remoteMediaStore.mainStream) return;
      mark('first frame');
      this.stop();
    };
    // `loadeddata` does not bubble, so the document hears it in the capture phase.
    document.addEventListener('loadeddata', onFrame, { capture: true, signal });
    // The next call may be an incoming one, which has nothing to do with this clock.
    const hasCall = () => hasCallStartInProgress() || hasCallInProgress();
    const stopAtItsEnd = () =>
      when(
        () => !hasCall(),
        () => this.stop(),
        { signal },
      );
    // Waits for a call to begin first, as "no call" may hold already at the start and would end
    // the run at once.
    when(hasCall, stopAtItsEnd, { signal });
  }

  stop(): void {
    this.watching?.abort();
  }
}
