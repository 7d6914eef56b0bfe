import type { AbortableRequest } from '@pelora/async';

import { ApplicationEffect, type EffectBody } from './ApplicationEffect';
import type { BindingsOwner } from './BindingsOwner';
import { createGuardedReaction } from './GuardedReaction';
import { createReactionGuard, type Controlled, type ReactionGuard } from './reactionGuard';
import { createServerApiBinding, type ServerApiBinding } from './ServerApiBinding';
import { replaceDestroy, StoreReference } from './StoreReference';
import { waitFor, type WaitOptions } from './waitFor';

/** Ties the page's work to the application's life, so that nobody has to start, pause and stop it by hand. */
export class ApplicationBindings {
  private readonly effects = new Set<ApplicationEffect>();

  constructor(private readonly owner: BindingsOwner) {}

  /**
   * Runs `body` whenever the application runs, and its clean-up at each pause and at the end. Returns the end of it. A
   * body must not throw: what it began is then out of anyone's hands, and the application can't end cleanly any more.
   */
  effect = (body: EffectBody): (() => Promise<void>) => {
    const { owner, effects } = this;
    const effect = new ApplicationEffect(owner, body);
    const stop = () => effect.stop();
    const start = () => effect.start();
    effects.add(effect);
    const stopNow = owner.addDisposer(stop);
    const registrations: (() => void)[] = [];
    const end = async () => {
      effect.dispose();
      for (const remove of registrations) remove();
      stopNow();
      await effect.stop();
      effects.delete(effect);
    };
    try {
      registrations.push(owner.onSuspend({ suspend: stop, resume: () => {}, commit: start }));
      registrations.push(owner.onStart(start));
    } catch (error) {
      // The failure to stop is in the application's report already.
      end().catch(() => {});
      throw error;
    }
    return end;
  };

  /** Stops every effect at once. Those that fail are tried again at the next call. */
  async stopEffects(): Promise<void> {
    const results = await Promise.allSettled([...this.effects].map((effect) => effect.stop()));
    const errors = results.flatMap((result) => (result.status === 'rejected' ? [result.reason as unknown] : []));
    if (errors.length > 0) throw new AggregateError(errors, 'Application effects have not stopped');
    this.effects.clear();
  }

  /** The server's operations at the address that `getServerUrl` tells, as it changes. */
  bindServerApi = <Api extends object>({
    serverApi,
    getServerUrl,
  }: {
    serverApi: Api;
    getServerUrl: () => string;
  }): ServerApiBinding<Api> => {
    let hasFailed = false;
    const binding = createServerApiBinding(serverApi, () => !hasFailed && this.owner.isActive());
    this.owner.onStart(() =>
      createGuardedReaction(this.owner, {
        read: getServerUrl,
        effect: (url) => binding.setServerUrl(url),
        fireImmediately: true,
        onFailure: () => {
          hasFailed = true;
        },
      }),
    );
    return binding;
  };

  createStoreReference = <Store extends object>(name: string): StoreReference<Store> => {
    const reference = new StoreReference<Store>(name, () => this.owner.isActive());
    this.owner.addDisposer(() => reference.close());
    return reference;
  };

  /** Keeps `store` in the reference until it is destroyed, at the application's end at the latest. */
  bindStore = <Store extends { destroy(): unknown }>(reference: StoreReference<Store>, store: Store): Store => {
    if (!this.owner.isActive()) throw new Error('Application SDK binding is not active');
    const destroy = replaceDestroy(store, () => reference.clear(store));
    const destroyNow = this.owner.addDisposer(destroy);
    try {
      reference.set(store);
    } catch (error) {
      destroyNow();
      throw error;
    }
    return store;
  };

  waitFor = (predicate: () => boolean, options?: WaitOptions): AbortableRequest<void> =>
    waitFor(this.owner, predicate, options);

  /** Runs `effect` each time the value changes to a truthy one. What it is at the start doesn't count. */
  whenAlways = <Value>(read: () => Value, effect: (value: Value) => void): (() => void) =>
    this.owner.onStart(() =>
      createGuardedReaction(this.owner, {
        read,
        effect: (value) => {
          if (value) effect(value);
        },
      }),
    );

  reactionGuard =
    (predicate: () => boolean, { getKey }: { getKey?: () => unknown } = {}) =>
    (controlled: Controlled): ReactionGuard =>
      createReactionGuard(this.owner, predicate, controlled, getKey);
}
