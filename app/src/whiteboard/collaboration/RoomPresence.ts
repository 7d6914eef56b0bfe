/*
 * Exchanges the short-lived facts about a room's members: pointers, idleness, names and visible
 * bounds. Outgoing facts are throttled or sent on a change, and pass through the portal as
 * volatile messages. Incoming ones are merged into a map of collaborators, which is handed to the
 * editor. The server's member list decides who stays in that map, and the editor's own state holds
 * who follows whom.
 */
import type {
  Collaborator,
  EditorHandle,
  FollowChange,
  PointerUpdate,
  SceneBounds,
  UserState,
} from '@pelora/whiteboard-editor/scene';

import { POINTER_THROTTLE_MS } from '../constants';
import { whiteboardLogger } from '../logger';
import { schedule } from '../schedule';
import type { RoomPortal } from './RoomPortal';
import { type WatchedDocument, watchIdleness } from './watchIdleness';
import { type Payload, type SceneMessage, WhiteboardSceneMessageType, WhiteboardSocketEvents } from './wire';

const { MOUSE_LOCATION, IDLE_STATUS, USER_VISIBLE_SCENE_BOUNDS } = WhiteboardSceneMessageType;

/** Who is on the board, where they point, and whose view follows whose. */
export class RoomPresence {
  /**
   * Replaced by a new Map at each change, and not altered once the editor has it.
   */
  #collaborators = new Map<string, Collaborator>();
  /**
   * Length of the server's last list, without duplicates. While it is 0, messages from unknown ids
   * add nobody.
   */
  #memberCount = 0;
  #userState: UserState = 'active';
  #stops: (() => void)[] = [];

  constructor(
    private readonly editor: EditorHandle,
    private readonly portal: RoomPortal,
    public username: string,
  ) {}

  start(page: WatchedDocument): void {
    const { editor } = this;
    const relayBounds = schedule('throttle', POINTER_THROTTLE_MS, () => this.#sendBounds());
    // Overwrites the earlier list, so `stop` has to come before another `start`.
    this.#stops = [
      relayBounds.cancel,
      editor.onScrollChange(relayBounds),
      editor.onUserFollow((change) => this.#tellFollowChange(change)),
      watchIdleness(page, (userState) => {
        // Stored first, since `announce` reads it, also later when the member list changes.
        this.#userState = userState;
        this.announce();
      }),
    ];
  }

  stop(): void {
    this.onPointerUpdate.cancel();
    // `splice(0)` empties the list, so a second `stop` calls nothing twice.
    for (const stop of this.#stops.splice(0)) stop();
  }

  readonly onPointerUpdate = schedule(
    'throttle',
    POINTER_THROTTLE_MS,
    ({ pointer, button, pointersMap }: PointerUpdate) => {
      const { selectedElementIds } = this.editor.getAppState();
      // With two or more pointers at once, no position is sent.
      if (pointersMap.size < 2) this.#send(MOUSE_LOCATION, { pointer, button, selectedElementIds });
    },
  );

  /** Tells name and state, which a newcomer would otherwise not learn of somebody who sits still. */
  announce(): void {
    this.#send(IDLE_STATUS, { userState: this.#userState });
  }

  /** The server forgets with a socket whom it followed. */
  followAgain(): void {
    const socketId = this.editor.getAppState().userToFollow;
    if (socketId !== null) this.#tellFollowChange({ socketId, isFollowing: true });
  }

  /**
   * Known members keep their fields, new ones start empty, and ids outside the list are dropped.
   * With a, b and x known, the list [a, c] leaves a as it was and an empty c. This user's own
   * entry is built afresh.
   */
  setCollaborators(socketIds: readonly string[]): void {
    const describe = (id: string): Collaborator =>
      id === this.portal.socketId
        ? { isCurrentUser: true, username: this.username }
        : { ...this.#collaborators.get(id) };
    this.#collaborators = new Map(socketIds.map((id) => [id, describe(id)]));
    this.#memberCount = this.#collaborators.size;
    // A follower who has left must not count any longer, or `#sendBounds` would go on sending for
    // nobody.
    const followedBy = new Set([...this.editor.getAppState().followedBy].filter((id) => socketIds.includes(id)));
    this.editor.updateScene({ collaborators: this.#collaborators, appState: { followedBy } });
    this.announce();
  }

  setFollowers(socketIds: readonly string[]): void {
    this.editor.updateScene({ appState: { followedBy: new Set(socketIds) } });
    // New followers get the view at once, not only after the next scroll.
    this.#sendBounds();
  }

  /** The editor checks the form of what is handed on here. */
  handleMessage({ type, payload }: SceneMessage): void {
    // Either spelling of the key is accepted, and a message without a string id is ignored.
    const socketId = payload.socketId ?? payload.socketID;
    if (typeof socketId !== 'string') return;
    const { pointer, button, selectedElementIds, username, userState } = payload as Collaborator;
    if (type === MOUSE_LOCATION) this.#updateCollaborator(socketId, { pointer, button, selectedElementIds, username });
    else if (type === IDLE_STATUS) this.#updateCollaborator(socketId, { userState, username });
    else if (type === USER_VISIBLE_SCENE_BOUNDS) this.#follow(socketId, payload.sceneBounds as SceneBounds);
  }

  /**
   * With 3 members the map grows to 6 entries at most. A seventh id is ignored, while those
   * already in the map are still updated.
   */
  #updateCollaborator(socketId: string, fields: Collaborator) {
    // Others' clients may know themselves by another id than the server does. More than one for each member are made up,
    // and thousands would stop everybody's window.
    if (!this.#collaborators.has(socketId) && this.#collaborators.size >= 2 * this.#memberCount) return;
    const isCurrentUser = socketId === this.portal.socketId;
    // Only the passed keys are overwritten, so an idle message keeps the last pointer. A key
    // passed as undefined does erase the old value.
    const collaborator = { ...this.#collaborators.get(socketId), ...fields, isCurrentUser };
    this.#collaborators = new Map(this.#collaborators).set(socketId, collaborator);
    this.editor.updateScene({ collaborators: this.#collaborators });
  }

  #follow(socketId: string, bounds: SceneBounds) {
    const { userToFollow, followedBy } = this.editor.getAppState();
    if (userToFollow !== socketId)
      whiteboardLogger(
        `receiving remote client's (from ${socketId}) viewport bounds even though we're not subscribed to it!`,
      );
    // Two who follow each other would zoom out without end.
    else if (!followedBy.has(socketId)) this.editor.zoomToBounds(bounds);
  }

  #tellFollowChange(change: FollowChange) {
    // Meant for the server itself, so it is emitted directly and not encrypted. Without a socket
    // id nothing is sent; `followAgain` tells it after a reconnection.
    if (this.portal.socketId) this.portal.room?.socket.emit(WhiteboardSocketEvents.USER_FOLLOW_CHANGE, change);
  }

  #sendBounds() {
    if (this.editor.getAppState().followedBy.size === 0) return;
    const sceneBounds = this.editor.getVisibleSceneBounds();
    // The target is a room named after this socket's current id, so the bounds don't go to the
    // whole board.
    this.#send(USER_VISIBLE_SCENE_BOUNDS, { sceneBounds }, `follow@${this.portal.socketId}`);
  }

  /**
   * The portal drops these until the room has its first scene, and while the connection is down.
   */
  #send(type: string, fields: Payload, targetRoom?: string) {
    const payload = { socketId: this.portal.socketId, username: this.username, ...fields };
    this.portal._broadcastSocketData({ type, payload }, true, targetRoom);
  }
}
