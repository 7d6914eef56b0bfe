import { createCancelableDelay } from '@pelora/async';
import { BackoffRequester } from '@pelora/timeout-requester';
import { deferred, msPerMinute, msPerSecond } from '@pelora/utils';
import {
  type BinaryData,
  type EditorHandle,
  getSceneVersion,
  type InitialData,
  type PointerUpdate,
  restoreElements,
  type SceneElement,
  type Translate,
} from '@pelora/whiteboard-editor/scene';
import { io, type ManagerOptions, type Socket } from 'socket.io-client';

import { FULL_SYNC_THROTTLE_MS, LOOK_AGAIN_DELAY_MS, MOST_LOOKS, SCENE_FALLBACK_MS } from '../constants';
import { getSyncableElements, mergeNews } from '../elements';
import { whiteboardLogger } from '../logger';
import type { UnsavedScenes } from '../OpenBoards';
import { schedule } from '../schedule';
import { selectStorageBackend, type StorageAccess } from '../storage/WhiteboardRoomStorage';
import { RoomPictures } from './RoomPictures';
import { RoomPortal } from './RoomPortal';
import { RoomPresence } from './RoomPresence';
import type { WatchedDocument } from './watchIdleness';
import {
  decryptPayload,
  type SceneMessage,
  toSocketIds,
  WhiteboardSceneMessageType,
  WhiteboardSocketEvents,
} from './wire';

const { INIT, UPDATE, INVALID_RESPONSE } = WhiteboardSceneMessageType;

export type RoomLinkData = { roomId: string; roomKey: string; wsServerUrl?: string; wsServerPath?: string };

export type CollaborationInputs = {
  editor: EditorHandle;
  page: WatchedDocument;
  username: string;
  /** Asked for every request and connection: the room's channel gives a new token whenever it logs in again. */
  getAccess: () => StorageAccess;
  text: Translate;
  /** Shows a text in a dialog. */
  setCollabError: (message: string) => void;
  /** For failures that need only be logged. */
  onError: (error: Error) => void;
  unsavedScenes?: UnsavedScenes;
  socketOptions?: Partial<ManagerOptions>;
};

const LONGEST_ABSENCE_MS = 5 * msPerMinute;

/** Keeps one editor's scene in step with a room: with its members over the socket, and with what the server stores. */
export class WhiteboardCollaboration {
  readonly #portal = new RoomPortal();
  readonly #presence: RoomPresence;
  readonly #started = deferred<InitialData | undefined>();
  readonly #dialogNotifiedErrors = new Set<string>();
  readonly #nextReturn = new BackoffRequester(10 * msPerSecond, LONGEST_ABSENCE_MS);
  /** After a failed one: perhaps nothing more is drawn that would bring the next. */
  readonly #nextSave = new BackoffRequester(FULL_SYNC_THROTTLE_MS, 5 * msPerMinute);
  #connectedAt = 0;
  #pictures: RoomPictures | undefined;
  #lastBroadcastedOrReceivedSceneVersion = -1;
  /** In the room, but without the scene of the others, who may lack this one's too. */
  #isCatchingUp = false;
  #isClosing = false;
  #receiving = Promise.resolve();
  #saving = Promise.resolve(true);
  #syncPromise: Promise<unknown> = Promise.resolve();

  constructor(private readonly inputs: CollaborationInputs) {
    this.#presence = new RoomPresence(inputs.editor, this.#portal, inputs.username);
  }

  /** Gives the room's scene, or nothing when it has none or has been joined already. */
  async startCollaboration({
    roomId,
    roomKey,
    wsServerUrl,
    wsServerPath,
  }: RoomLinkData): Promise<InitialData | undefined> {
    if (this.#portal.room || this.#isClosing) return undefined;
    const { editor, page, getAccess, text, socketOptions } = this.inputs;
    if (!wsServerUrl) {
      const message = 'No server url provided';
      whiteboardLogger(message);
      this.inputs.setCollabError(message);
      return undefined;
    }
    const socket = io(wsServerUrl, {
      path: wsServerPath,
      transports: ['websocket', 'polling'],
      tryAllTransports: true,
      forceNew: true,
      auth: (send) => send({ token: getAccess().token }),
      ...socketOptions,
    });
    this.#portal.open(socket, roomId, roomKey);
    this.#pictures = new RoomPictures({ editor, roomKey, getAccess, text });
    this.#listen(socket, roomId, roomKey);
    this.#awaitScene();
    this.#presence.start(page);
    return this.#started.promise;
  }

  /** The socket comes back by itself when it was lost, but not once the server has ended it, or refused its token. */
  readonly comeBack = (): void => {
    const socket = this.#portal.room?.socket;
    if (socket && !socket.active && !this.#isClosing) socket.connect();
  };

  onPointerUpdate(update: PointerUpdate): void {
    if (!this.#isClosing) this.#presence.onPointerUpdate(update);
  }

  /** For every change of the editor. `fireImmediately` is for the last one: it resolves when all is stored. */
  async syncElements(elements: readonly SceneElement[], { fireImmediately = false } = {}): Promise<void> {
    if (!this.#portal.room) return;
    const hasNews = this.#broadcastElements(elements);
    if (fireImmediately) {
      if (hasNews) this.#broadcastAllElements();
      this.#syncPromise = Promise.all([this.#syncPromise, this.#saveEverything()]);
      await this.#syncPromise;
    } else if (!this.#isClosing) {
      if (hasNews) this.#queueBroadcastAllElements();
      this.#queueSaveRoom();
    }
  }

  async fetchRoomImageFiles(elements: readonly SceneElement[], options?: { forceFetchFiles?: boolean }): Promise<void> {
    await this.#pictures?.fetchRoomImageFiles(elements, options);
  }

  /** Leaves the room, once the last save is through. */
  async destroySocketClient(): Promise<void> {
    this.#isClosing = true;
    this.#started.resolve(undefined);
    this.#awaitScene.cancel();
    this.#nextReturn.cancelRequest();
    this.#presence.stop();
    this.#queueBroadcastAllElements.cancel();
    this.#queueSaveRoom.cancel();
    this.#nextSave.cancelRequest();
    await Promise.all([this.#syncPromise, this.#saving]);
    this.#pictures?.stop();
    await this.#portal.close();
  }

  get #elements() {
    return this.inputs.editor.getSceneElementsIncludingDeleted();
  }

  get #roomName() {
    const { roomId, roomKey } = this.#portal.room ?? {};
    return JSON.stringify([this.inputs.getAccess().HTTP_STORAGE_BACKEND_URL, roomId, roomKey]);
  }

  #listen(socket: Socket, roomId: string, roomKey: string) {
    // Decrypting takes its time: a pointer must not bring back somebody who has left meanwhile.
    const inTurn = (task: () => void | Promise<void>) => {
      this.#receiving = this.#receiving.then(() => (this.#portal.room ? task() : undefined)).catch(whiteboardLogger);
    };
    socket.on('init-room', () => {
      socket.emit('join-room', roomId);
      if (!this.#portal.socketInitialized) return;
      this.#isCatchingUp = true;
      this.#presence.followAgain();
      if (!this.#isClosing) this.#awaitScene();
    });
    socket.on('first-in-room', () => void this.#loadRoom());
    socket.on('new-user', () => inTurn(() => this.#broadcastScene(INIT, this.#elements, true)));
    socket.on('room-user-change', (ids: unknown) =>
      inTurn(() => {
        const socketIds = toSocketIds(ids);
        this.#presence.setCollaborators(socketIds);
        // Whoever was to send the scene has left instead, perhaps this user's own last board.
        if (socketIds.length === 1) this.#awaitScene.flush();
      }),
    );
    socket.on(WhiteboardSocketEvents.USER_FOLLOW_ROOM_CHANGE, (ids: unknown) =>
      inTurn(() => this.#presence.setFollowers(toSocketIds(ids))),
    );
    socket.on('client-broadcast', (ciphertext: BinaryData, iv: BinaryData) => {
      const message = decryptPayload(roomKey, ciphertext, iv).catch((cause: unknown) => {
        this.inputs.onError(new Error(this.inputs.text('alerts.decryptFailed'), { cause }));
        return { type: INVALID_RESPONSE, payload: {} };
      });
      inTurn(async () => this.#handleMessage(await message));
    });
    socket.once('connect_error', (error) => {
      if (!this.#portal.socketInitialized) this.#fallBack(error);
    });
    const returnLater = () => {
      if (!socket.active && !this.#isClosing) this.#nextReturn.request(this.comeBack);
    };
    socket.on('connect_error', returnLater);
    socket.on('connect', () => {
      this.#connectedAt = Date.now();
    });
    socket.on('disconnect', () => {
      // A server that lets everybody in, only to end them at once, is no better than one that refuses.
      if (Date.now() - this.#connectedAt > LONGEST_ABSENCE_MS) this.#nextReturn.reset();
      returnLater();
    });
  }

  readonly #awaitScene = schedule('debounce', SCENE_FALLBACK_MS, () =>
    this.#fallBack(new Error("fallback in case you're not alone in the room but still don't receive")),
  );

  #fallBack(error: Error) {
    whiteboardLogger('connect_error', error);
    this.#isCatchingUp = true;
    void this.#loadRoom();
  }

  /** Merges the stored scene into whatever is on the board by now. */
  async #loadRoom() {
    this.#awaitScene.cancel();
    const { room } = this.#portal;
    if (!room) return;
    const stored = await selectStorageBackend()
      .loadFromStorageBackend(room, this.inputs.getAccess())
      .catch(whiteboardLogger.resolveDebugByMessage('The stored scene was not loaded'));
    if (this.#isClosing) return;
    if (stored) this.#merge(stored);
    this.#initializeRoom({ isSceneKnown: stored !== undefined });
    if (this.#isCatchingUp) this.#broadcastAllElements();
  }

  #initializeRoom({ isSceneKnown }: { isSceneKnown: boolean }) {
    if (this.#portal.socketInitialized) return;
    this.#portal.socketInitialized = true;
    this.#presence.announce();
    const waiting = this.inputs.unsavedScenes?.get(this.#roomName);
    if (waiting) {
      this.inputs.editor.addFiles(Object.values(waiting.files));
      this.#merge(isSceneKnown ? waiting.unsaved : waiting.elements);
      this.#broadcastAllElements();
    }
    const elements = this.#elements;
    this.#started.resolve(elements.length > 0 ? { elements, scrollToContent: true } : undefined);
  }

  #handleMessage(message: SceneMessage) {
    const { type, payload } = message;
    if (type === UPDATE) this.#merge(payload.elements);
    else if (type !== INIT) this.#presence.handleMessage(message);
    else if (!this.#portal.socketInitialized || this.#isCatchingUp) {
      this.#awaitScene.cancel();
      this.#merge(payload.elements);
      this.#initializeRoom({ isSceneKnown: true });
      if (this.#isCatchingUp) this.#broadcastAllElements();
      this.#isCatchingUp = false;
    }
  }

  #merge(received: unknown) {
    const elements = mergeNews(this.#elements, restoreElements(received));
    // Else each save would look like a change, and call for the next.
    if (elements === this.#elements) return;
    // Before the editor reports the change, which would else be sent back.
    this.#lastBroadcastedOrReceivedSceneVersion = getSceneVersion(elements);
    this.inputs.editor.updateScene({ elements });
    if (!this.#isClosing) this.#pictures?.loadImageFiles();
  }

  #broadcastElements(elements: readonly SceneElement[]): boolean {
    const version = getSceneVersion(elements);
    if (version <= this.#lastBroadcastedOrReceivedSceneVersion) return false;
    this.#lastBroadcastedOrReceivedSceneVersion = version;
    this.#broadcastScene(UPDATE, elements, false);
    return true;
  }

  #broadcastAllElements() {
    this.#broadcastScene(UPDATE, this.#elements, true);
  }

  #broadcastScene(type: typeof INIT | typeof UPDATE, elements: readonly SceneElement[], syncAll: boolean) {
    this.#portal.broadcastScene(type, elements, syncAll);
    this.#pictures?.queueFileUpload();
  }

  readonly #queueBroadcastAllElements = schedule('batch', FULL_SYNC_THROTTLE_MS, () => this.#broadcastAllElements());

  readonly #queueSaveRoom = schedule('batch', FULL_SYNC_THROTTLE_MS, () => void this.#saveNews());

  /**
   * The drawing doesn't wait for a slow picture, whose new status is saved afterwards. Of several who leave at the same moment,
   * one may overwrite the others, so each looks again until its drawing is found.
   */
  async #saveEverything() {
    const drawn = getSyncableElements(this.#elements);
    await Promise.all([this.#saveNews(), this.#pictures?.finishUploads()]);
    for (let look = 1; look <= MOST_LOOKS; look += 1) {
      await createCancelableDelay(LOOK_AGAIN_DELAY_MS);
      const isThrough = await this.#saveRoom();
      if (!isThrough || this.#isSaved(drawn)) return;
    }
  }

  async #saveNews() {
    if (!this.#isSaved(getSyncableElements(this.#elements))) await this.#saveRoom();
  }

  #isSaved(elements: readonly SceneElement[]) {
    return selectStorageBackend().isSaved(this.#portal.room, elements);
  }

  /** Tells whether it succeeded. One at a time: of two that overlap, the older could be written last. */
  #saveRoom(): Promise<boolean> {
    this.#saving = this.#saving.then(() => this.#saveRoomToStorage());
    return this.#saving;
  }

  async #saveRoomToStorage() {
    if (!this.#portal.socketInitialized) return false;
    const { editor, getAccess, text, setCollabError, unsavedScenes } = this.inputs;
    const roomName = this.#roomName;
    try {
      // With what another board of this user couldn't save, be it the one before or the one after.
      const waiting = unsavedScenes?.get(roomName);
      const elements = getSyncableElements(mergeNews(this.#elements, waiting?.unsaved ?? []));
      const scene = {
        elements,
        unsaved: selectStorageBackend().getUnsaved(this.#portal.room, elements),
        files: { ...waiting?.files, ...editor.getFiles() },
      };
      unsavedScenes?.set(roomName, scene);
      const merged = await selectStorageBackend().saveToStorageBackend(this.#portal.room, elements, getAccess());
      if (unsavedScenes?.get(roomName) === scene) unsavedScenes.delete(roomName);
      this.#nextSave.reset();
      this.#merge(merged);
      return true;
    } catch (error) {
      whiteboardLogger('The scene was not saved', error);
      const isTooBig = /is longer than.*bytes/s.test(String(error));
      const message = text(isTooBig ? 'errors.collabSaveFailed_sizeExceeded' : 'errors.collabSaveFailed');
      if (!this.#dialogNotifiedErrors.has(message)) setCollabError(message);
      this.#dialogNotifiedErrors.add(message);
      if (!isTooBig && !this.#isClosing) this.#nextSave.request(() => void this.#saveNews());
      return false;
    }
  }
}
