/*
 * Passes headset commands to a single bound owner and keeps the display state which that owner
 * reports. The owner binds first, then updates the state, and unbinding puts the idle state back.
 * Both values are observable, so reactions elsewhere notice when an owner comes or goes.
 */
import { observable, runInAction } from 'mobx';

import { StoreService, watchReaction } from '@pelora/framework';

import type { HardwareBinding, HardwareCommand, HardwareDisplayState, MediaOwner } from '../contracts';
import type { MediaContext } from '../store/context';

const IDLE_DISPLAY: HardwareDisplayState = { isCallActive: false, isRingActive: false, isLockedToggleMute: false };

/** Stands between a headset and the one owner that knows of calls: buttons go one way, what the lights show the other. */
export class HardwareInteractionService extends StoreService<MediaContext> {
  /**
   * Held by reference: a deep box could wrap a plain owner object, and the identity check in
   * isBound would then fail.
   */
  private readonly binding = observable.box<HardwareBinding | undefined>(undefined, { deep: false });
  private readonly displayState = observable.box(IDLE_DISPLAY, { deep: false });

  /**
   * The same owner may bind again, which replaces its command handler and leaves the display
   * state; another has to wait until the first has unbound.
   */
  bind(binding: HardwareBinding): void {
    if (this.isServiceDestroyed) throw new Error('Hardware interaction is disposed');
    if (this.hasEnabled() && !this.isBound(binding.owner))
      throw new Error('Media devices already have a hardware coordinator');
    runInAction(() => this.binding.set(binding));
  }

  unbind(owner: MediaOwner): void {
    if (!this.isBound(owner)) return;
    runInAction(() => {
      this.binding.set(undefined);
      this.displayState.set(IDLE_DISPLAY);
    });
  }

  update({ owner, state }: { owner: MediaOwner; state: HardwareDisplayState }): void {
    if (!this.isBound(owner)) throw new Error('Hardware coordinator is not attached');
    runInAction(() => this.displayState.set({ ...state }));
  }

  hasEnabled(): boolean {
    return this.binding.get() !== undefined;
  }

  getState(): HardwareDisplayState {
    return this.displayState.get();
  }

  /**
   * Each update stores a new copy, so it takes the shallow comparison to keep unchanged flags from
   * reaching the listener again.
   */
  subscribe(listener: (state: HardwareDisplayState) => void): () => void {
    return watchReaction(() => this.getState(), listener, { compare: 'shallow' });
  }

  publish(command: HardwareCommand): void {
    this.binding.get()?.onCommand(command);
  }

  protected override onDispose(): void {
    this.unbind(this.binding.get()?.owner);
  }

  /**
   * The check for a binding matters on disposal: with nothing bound, the owner passed in is
   * undefined and would equal the missing one.
   */
  private isBound(owner: MediaOwner): boolean {
    return this.hasEnabled() && this.binding.get()?.owner === owner;
  }
}
