/*
 * Passes each owner on to `userVideoTrackService` under the same value, so every preview has its
 * own claim there. Suspending and resuming close and open these claims, while the set of owners
 * stays.
 */
import { StoreService } from '@pelora/framework';

import type { MediaOwner } from '../contracts';
import type { MediaContext } from '../store/context';

/** Holds the camera for the screens that show it. Suspended previews keep their owners, but not the camera. */
export class VideoPreviewService extends StoreService<MediaContext> {
  private readonly owners = new Set<MediaOwner>();
  private isSuspended = false;

  acquire(owner: MediaOwner): void {
    if (this.isServiceDestroyed || this.owners.has(owner)) return;
    this.owners.add(owner);
    // An owner that comes during a suspension is only noted, and `resume` opens the camera for it.
    if (!this.isSuspended) this.open(owner);
  }

  release(owner: MediaOwner): void {
    if (this.owners.delete(owner)) this.close(owner);
  }

  restart(): void {
    if (this.isSuspended) return;
    // The release has begun when `resume` acquires again, so each new claim waits for its old one
    // to end.
    this.suspend();
    this.resume();
  }

  suspend(): void {
    if (this.isSuspended) return;
    this.isSuspended = true;
    for (const owner of this.owners) this.close(owner);
  }

  resume(): void {
    if (!this.isSuspended) return;
    this.isSuspended = false;
    for (const owner of this.owners) this.open(owner);
  }

  protected override onDispose(): void {
    // Deleting the current entry while walking through a Set is allowed, and skips none.
    for (const owner of this.owners) this.release(owner);
  }

  private open(owner: MediaOwner): void {
    void this.services.userVideoTrackService.acquire(owner, { isIgnoreMutedVideo: true });
  }

  private close(owner: MediaOwner): void {
    void this.services.userVideoTrackService.release(owner);
  }
}
