import { when } from 'mobx';

import { StoreReaction } from '@pelora/framework';

import type { MediaContext } from '../store/context';

/** The shell holds links back until a call could be placed, and that needs a picture. */
export class NotifyReadyToInteract extends StoreReaction<MediaContext> {
  protected run(): () => void {
    return when(
      () => this.instance.userMedia.videoTrackForCall !== undefined,
      () => this.dependencies.coreApi.desktopReadiness?.notifyReadyToInteract(),
    );
  }
}
