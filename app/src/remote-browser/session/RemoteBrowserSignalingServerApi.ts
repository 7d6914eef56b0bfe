/*
 * Adapts one remote browser controller to what the session store needs. `getData` opens the
 * connection, and the remaining calls go to the same controller.
 */
import type { AbortableRequest } from '@pelora/async';
import { isAbortedOrCanceled } from '@pelora/fetch-json';
import { mapRequest } from '@pelora/vcs-api';

import {
  ABORTED_ERROR_MESSAGE,
  createRemoteBrowserController,
  type RemoteBrowserController,
  type RemoteBrowserSignalingApi,
  type RemoteKey,
} from '../../connection';
import type { RemoteMouseClick } from './remoteInput';

export class RemoteBrowserSignalingServerApi {
  readonly #controller: RemoteBrowserController;

  constructor(signalingApi: RemoteBrowserSignalingApi) {
    this.#controller = createRemoteBrowserController(signalingApi);
  }

  getData(): AbortableRequest<{ state: MediaStream }> {
    return mapRequest(this.#controller.connect(), (state) => {
      // A stream with audio alone fails the request, as it would leave nothing to show.
      if (state.getVideoTracks().length === 0) throw new Error('Video track not received');
      return { state };
    });
  }

  /**
   * These are arrow fields, so they keep their `this` when the store passes them on as bare
   * functions, as it does with `sendBack`.
   */
  readonly disconnect = () => this.#controller.disconnect();
  readonly onReplacedByAnotherAdmin = (listener: () => void) => this.#controller.onReplacedByAnotherAdmin(listener);
  readonly sendBack = () => this.#controller.sendBack();
  readonly sendForward = () => this.#controller.sendForward();
  readonly sendReload = () => this.#controller.sendReload();
  readonly sendKeydown = (key: RemoteKey) => this.#controller.sendKeydown(key);
  readonly sendKeyup = (key: RemoteKey) => this.#controller.sendKeyup(key);
  readonly sendMouseClick = (click: RemoteMouseClick) => this.#controller.sendMouseClick(click);

  hasAbortedError(error: unknown): boolean {
    // Besides the request library's own aborts, an `Error` counts if its message equals the
    // constant exactly.
    return isAbortedOrCanceled(error) || (error instanceof Error && error.message === ABORTED_ERROR_MESSAGE);
  }
}
