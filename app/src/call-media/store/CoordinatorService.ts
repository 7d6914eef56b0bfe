/*
 * Gives services short access to the core API and to the media devices' state and actions, looked
 * up once at construction.
 */
import { StoreService } from '@pelora/framework';

import type { CoordinatorContext } from './context';

export abstract class CoordinatorService extends StoreService<CoordinatorContext> {
  protected readonly coreApi = this.dependencies.coreApi;
  protected readonly media = this.coreApi.mediaDevicesStore.state;
  protected readonly mediaActions = this.coreApi.mediaDevicesStore.executableActions;
}
