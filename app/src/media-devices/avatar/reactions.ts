/*
 * Connects the avatar in the store with what lies outside it. One reaction ties the picture to its
 * file in storage. The other watches who needs video: owners of a demand decide whether
 * `videoTrackAvatar` holds a track, and a call that sends the avatar decides whether the
 * generator's timer runs.
 */
import { StoreReaction, switchReaction, watchReaction } from '@pelora/framework';

import type { StoredImage } from '../contracts';
import { ImageFile } from '../images/ImageFile';
import type { MediaContext } from '../store/context';
import { discardTrack } from '../user-media/TrackSlot';
import { normalizeSavedAvatar } from './avatarImage';
import { createAvatarFrameGenerator } from './createAvatarFrameGenerator';

export class AvatarPersistenceReaction extends StoreReaction<MediaContext> {
  protected run(): () => void {
    return new ImageFile({
      storage: this.dependencies.coreApi.avatarStorage,
      name: 'avatar.json',
      holder: this.instance.avatar,
      normalize: normalizeSavedAvatar,
    }).follow();
  }
}

/** Keeps a track of the avatar while anybody has a demand, and feeds it frames only while a call sends it. */
export class AvatarFrameSyncReaction extends StoreReaction<MediaContext> {
  private readonly relevance = this.createOperationRelevance();
  private readonly generator = createAvatarFrameGenerator();

  protected run(): () => void {
    const { avatar, userMedia } = this.instance;
    const { mediaDemandRegistry } = this.services;

    // A new picture during a demand requests a new track; when the last owner goes, the track is
    // dropped.
    this.addDisposer(
      watchReaction(
        () => (mediaDemandRegistry.hasOwners() ? avatar.image : undefined),
        (image) => (image ? void this.requestTrack(image) : this.dropTrack()),
        { fireImmediately: true },
      ),
    );
    // May start before the track is there: until then the generator's redraw does nothing.
    this.addDisposer(
      switchReaction(
        () => mediaDemandRegistry.hasAvatarAnimationDemand() && userMedia.isNeedToUseAvatar,
        () => this.generator.startGenerateFrames(),
        () => this.generator.stopGenerateFrames(),
        { fireImmediately: true },
      ),
    );
    return () => {
      this.generator.stopGenerateFrames();
      this.dropTrack();
    };
  }

  private async requestTrack(image: StoredImage): Promise<void> {
    const slot = this.instance.userMedia.videoTrackAvatar;
    const operationId = this.relevance.startOperation();
    slot.setRequested();
    try {
      const track = await this.generator.requestVideoTrack(image);
      // A track that comes too late has no slot to own it, so it has to be discarded here.
      if (this.relevance.hasCurrent(operationId)) slot.setTrack(track);
      else discardTrack(track);
    } catch (error) {
      // A request overtaken by a newer one ends in the generator's cancel error, which must not
      // mark the newer one's slot as failed.
      if (!this.relevance.hasCurrent(operationId)) return;
      this.debug('failed to request avatar track', error);
      slot.setFailed();
    }
  }

  private dropTrack(): void {
    // Comes before the reset, or a request still under way could fill the slot again.
    this.relevance.cancelOperations();
    this.instance.userMedia.videoTrackAvatar.reset();
  }
}
