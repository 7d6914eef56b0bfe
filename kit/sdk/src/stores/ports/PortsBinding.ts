import { runCleanups, throwErrors } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import { togglePredicateReaction, watchReaction } from '@pelora/framework';
import { when } from 'mobx';

import { collectErrors } from '../../application/facade/collectErrors';
import type { Subscribe } from '../../application/facade/ports';
import type { KeyHandler } from '../../keyboard';

const log = createDebugLogger('PortsBinding');

type WatchOptions = {
  /** Acts on the present value too, not only on changes. */
  fireImmediately?: boolean;
};

/** Everything that one set of ports does to a store, up to the common end. After the end nothing begins any more. */
export class PortsBinding {
  private hasEnded = false;
  /** What failed while the binding begins. Later failures have nobody to hear them but the log. */
  private failures: unknown[] | undefined = [];
  private readonly ends: (() => void)[] = [];

  /** Runs what watches and subscribes. When any of it fails at once, all of it ends and the failure is thrown. */
  begin(bind: (binding: this) => void): void {
    try {
      bind(this);
    } catch (error) {
      this.fail(error);
    }
    const failures = this.failures ?? [];
    this.failures = undefined;
    if (failures.length > 0) failures.push(...collectErrors([() => this.end()]));
    throwErrors(failures, 'Application bindings setup failed');
  }

  end(): void {
    this.hasEnded = true;
    runCleanups(this.ends.splice(0).toReversed(), 'Application bindings cleanup failed');
  }

  /** Takes charge of the end of something that has just begun. */
  own(end: () => void): void {
    if (this.hasEnded) end();
    else this.ends.push(end);
  }

  /** The callback, for somebody who may call it too late: after the end it does nothing. */
  whileBound<Parameters extends unknown[]>(callback: (...parameters: Parameters) => void) {
    return (...parameters: Parameters): void => {
      if (!this.hasEnded) callback(...parameters);
    };
  }

  /** Has `listener` hear of something outside until the end. */
  subscribe<Value>(subscribe: Subscribe<Value>, listener: (value: Value) => void): void {
    if (!this.hasEnded) this.own(subscribe(this.whileBound(listener)));
  }

  watch<Value>(read: () => Value, effect: (value: Value) => void, options?: WatchOptions): void {
    if (this.hasEnded) return;
    const act = this.whileBound(effect);
    this.own(watchReaction(read, (value) => act(value), { ...options, onError: this.fail }));
  }

  toggle(condition: () => boolean, onTrue: () => void, onFalse: () => void, options?: WatchOptions): void {
    if (this.hasEnded) return;
    const effects = [this.whileBound(onTrue), this.whileBound(onFalse)] as const;
    this.own(togglePredicateReaction(condition, ...effects, { ...options, onError: this.fail }));
  }

  /** Acts each time the condition turns true. */
  whenever(condition: () => boolean, effect: () => void, options?: WatchOptions): void {
    this.toggle(condition, effect, () => {}, options);
  }

  once(condition: () => boolean, effect: () => void): void {
    if (!this.hasEnded) this.own(when(condition, effect, { onError: this.fail }));
  }

  /** Has `handler` on a key as long as the condition holds. */
  holdKey(condition: () => boolean, setHandler: (handler: KeyHandler) => () => void, handler: () => void): void {
    let removeHandler: (() => void) | undefined;
    const release = () => {
      removeHandler?.();
      removeHandler = undefined;
    };
    const hold = () => {
      removeHandler = setHandler(this.whileBound(() => handler()));
      // Whoever was asked for the key may have ended the binding.
      if (this.hasEnded) release();
    };
    this.toggle(condition, hold, release, { fireImmediately: true });
    this.own(release);
  }

  private readonly fail = (error: unknown): void => {
    if (!this.failures) {
      log('A port of the application failed', error);
      return;
    }
    this.failures.push(error);
    // The rest would only fail in the same way.
    this.hasEnded = true;
  };
}
