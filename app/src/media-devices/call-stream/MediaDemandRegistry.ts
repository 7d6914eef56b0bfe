/*
 * Keeps one demand per owner and tells whether at least one owner has a given need. The answers
 * are worked out from an observable map at each call, so MobX observers that ask are run again
 * when an entry changes.
 */
import { observable, runInAction } from 'mobx';

import { StoreService } from '@pelora/framework';

import type { MediaDemand, MediaOwner } from '../contracts';
import type { MediaContext } from '../store/context';

/** What each connection needs of the media at the moment. */
export class MediaDemandRegistry extends StoreService<MediaContext> {
  private readonly demands = observable.map<MediaOwner, MediaDemand>([], { deep: false });

  update({ owner, demand }: { owner: MediaOwner; demand: MediaDemand }): void {
    if (this.isServiceDestroyed) throw new Error('Media activity is disposed');
    // The copy cuts the tie to the caller's object: changing that object later has no effect until
    // update() replaces the owner's whole demand.
    runInAction(() => this.demands.set(owner, { ...demand }));
  }

  release(owner: MediaOwner): void {
    runInAction(() => this.demands.delete(owner));
  }

  hasOwners(): boolean {
    return this.demands.size > 0;
  }

  hasAudioDemand(): boolean {
    return this.has('audio');
  }

  hasVideoDemand(): boolean {
    return this.has('video');
  }

  hasAvatarAnimationDemand(): boolean {
    return this.has('animateAvatar');
  }

  hasSuspensionProtection(): boolean {
    return this.has('preventSuspension');
  }

  protected override onDispose(): void {
    runInAction(() => this.demands.clear());
  }

  private has(need: keyof MediaDemand): boolean {
    return [...this.demands.values()].some((demand) => demand[need]);
  }
}
