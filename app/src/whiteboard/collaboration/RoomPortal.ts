import { encryptData, type SceneElement } from '@pelora/whiteboard-editor/scene';
import type { Socket } from 'socket.io-client';

import { isSyncableElement } from '../elements';
import { whiteboardLogger } from '../logger';
import { type SceneMessage, WhiteboardSceneMessageType, WhiteboardSocketEvents } from './wire';

type SceneType = (typeof WhiteboardSceneMessageType)['INIT' | 'UPDATE'];

/** The sending side of a room's socket. */
export class RoomPortal {
  /** Until the room has its first scene, nothing is sent. */
  socketInitialized = false;
  room: { socket: Socket; roomId: string; roomKey: string } | undefined;
  readonly #broadcastedElementVersions = new Map<string, number>();
  /** Encrypting takes its time, and messages must leave in their order. */
  #sending = Promise.resolve();

  /** The socket's own id, by which the server lists members and names follow rooms. It is new after each reconnection. */
  get socketId(): string | undefined {
    return this.room?.socket.id;
  }

  open(socket: Socket, roomId: string, roomKey: string): void {
    this.room = { socket, roomId, roomKey };
  }

  /** Lets out first what has been sent. */
  async close(): Promise<void> {
    const { room } = this;
    this.room = undefined;
    this.socketInitialized = false;
    this.#broadcastedElementVersions.clear();
    await this.#sending;
    room?.socket.off();
    room?.socket.close();
  }

  broadcastScene(type: SceneType, allElements: readonly SceneElement[], syncAll: boolean): void {
    if (type === WhiteboardSceneMessageType.INIT && !syncAll)
      throw new Error('syncAll must be true when sending SCENE.INIT');
    const sent = this.#broadcastedElementVersions;
    const isNew = ({ id, version }: SceneElement) => version > (sent.get(id) ?? -1);
    const elements = allElements.filter((element) => (syncAll || isNew(element)) && isSyncableElement(element));
    for (const { id, version } of elements) sent.set(id, version);
    this._broadcastSocketData({ type, payload: { elements } });
  }

  /** Dropped while the connection is down: whoever comes back sends the whole scene. */
  _broadcastSocketData(message: SceneMessage, isVolatile = false, targetRoom?: string): void {
    if (!this.socketInitialized || !this.room?.socket.connected) return;
    const { socket, roomId, roomKey } = this.room;
    const event = isVolatile ? WhiteboardSocketEvents.SERVER_VOLATILE : WhiteboardSocketEvents.SERVER;
    this.#sending = Promise.all([encryptData(roomKey, JSON.stringify(message)), this.#sending])
      .then(([{ ciphertext, iv }]) => void socket.emit(event, targetRoom ?? roomId, ciphertext, iv))
      .catch(whiteboardLogger.resolveDebugByMessage('A message was not sent'));
  }
}
