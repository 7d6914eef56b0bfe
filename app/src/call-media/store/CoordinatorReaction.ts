import { StoreReaction } from '@pelora/framework';

import type { CoordinatorContext } from './context';
import { whileTrue } from './watching';

/** A reaction that acts only while the coordinator runs. */
export abstract class CoordinatorReaction extends StoreReaction<CoordinatorContext> {
  protected readonly coreApi = this.dependencies.coreApi;
  protected readonly media = this.coreApi.mediaDevicesStore.state;
  protected readonly mediaActions = this.coreApi.mediaDevicesStore.executableActions;

  protected run(): () => void {
    return whileTrue(
      () => this.instance.isRunning,
      () => this.connect(),
    );
  }

  /** Returns the end of what it began. */
  protected abstract connect(): () => void;
}
