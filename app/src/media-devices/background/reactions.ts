/*
 * Ties background work to the store's life. One reaction runs video processing while the service
 * reports some as active, and the other connects the background's settings to a file in storage.
 */
import { StoreReaction, switchReaction } from '@pelora/framework';

import { ImageFile } from '../images/ImageFile';
import type { MediaContext } from '../store/context';

export class VideoProcessingReaction extends StoreReaction<MediaContext> {
  protected run(): () => void {
    const service = this.services.videoProcessingService;
    this.addDisposer(
      switchReaction(
        () => service.hasActiveProcessing(),
        () => void service.start(),
        () => void service.stop(),
      ),
    );
    // The switch above just starts and stops the service; destroying it is left to this function.
    return () => service.destroy();
  }
}

export class BackgroundPersistenceReaction extends StoreReaction<MediaContext> {
  protected run(): () => void {
    return new ImageFile({
      storage: this.dependencies.coreApi.videoBackgroundStorage,
      name: 'background.json',
      holder: this.instance.userMedia.settingsVideoProcessing.background,
    }).follow();
  }
}
