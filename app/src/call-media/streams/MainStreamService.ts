import { watchReaction } from '@pelora/framework';

import type { ConnectionState } from '../../connection';
import { getMainStreamConnections } from '../store/bindings';
import { CoordinatorReaction } from '../store/CoordinatorReaction';
import { CoordinatorService } from '../store/CoordinatorService';
import { Reporter } from '../store/Reporter';
import { endAll, whileTrue } from '../store/watching';

/** Keeps every call supplied with the main picture: camera, avatar, or a share that stands in their place. */
export class MainStreamService extends CoordinatorService {
  private readonly reporter = new Reporter(
    this.coreApi,
    'CallMediaCoordinator: MainStreamService',
    'failed to send main stream',
  );

  subscribe(): () => void {
    const ends = getMainStreamConnections(this.coreApi).map((connection) =>
      whileTrue(
        () => connection.state.hasCallActive() || connection.state.hasPurgatoryActive(),
        () => this.followSource(connection),
      ),
    );
    return endAll(...ends);
  }

  private followSource({ executableActions }: ConnectionState): () => void {
    return watchReaction(
      () => this.media.mainStream.getSource(),
      ({ videoTrack, isShareSource }, previous) => {
        if (!videoTrack) return;
        // The call took its track before it rang, and the source may have changed since.
        const unlessCarried = previous === undefined;
        this.reporter.fire(executableActions.sendVideoTrack, { videoTrack, isDetail: isShareSource, unlessCarried });
      },
      { compare: 'shallow', fireImmediately: true },
    );
  }
}

export class MainStreamReaction extends CoordinatorReaction {
  protected connect(): () => void {
    return this.services.mainStreamService.subscribe();
  }
}
