import { resolveAwaitedPromiseWithTimeout } from '@pelora/utils';
import type { SceneElement, SceneFiles } from '@pelora/whiteboard-editor/scene';

import { whiteboardLogger } from './logger';

/** A server that doesn't answer must not keep the client from ending. */
const LAST_SAVE_TIMEOUT_MS = 3000;

type UnsavedScene = {
  /** All that was on the board, for a next one that can't learn what the room has by now. */
  elements: readonly SceneElement[];
  /** What the server has never had. The rest may have been wiped since. */
  unsaved: readonly SceneElement[];
  files: SceneFiles;
};

/** By room. A call that drops with the network takes its board along, and the next board of that room starts from this. */
export type UnsavedScenes = Map<string, UnsavedScene>;

type Board = { finish(): Promise<void> };

/** The boards that are on the screen, or have left it and are still saving. */
export class OpenBoards extends Set<Board> {
  readonly unsavedScenes: UnsavedScenes = new Map();

  async finishAll(): Promise<void> {
    if (this.size === 0) return;
    const finish = () => Promise.all(Array.from(this, (board) => board.finish()));
    await resolveAwaitedPromiseWithTimeout(finish, LAST_SAVE_TIMEOUT_MS)
      .request()
      .catch(whiteboardLogger.resolveDebugByMessage('The last save did not end'));
  }
}
