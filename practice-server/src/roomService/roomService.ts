import { randomBytes, randomUUID } from 'node:crypto';

import { findWorld, type World } from '../api/world';
import { findScenario } from '../rooms/scenarios';
import type { PracticeServerFacts } from '../routes';

/** A whiteboard is saved for the last time after its channel has closed. */
const SESSION_AFTERLIFE_MS = 5 * 60_000;

/** Who logged in, and where. */
export type RoomSession = { readonly room: string; readonly number: string };

/** One socket. */
export interface RoomClient {
  isSubscribed: boolean;
  deliver(data: unknown): void;
  cut(): void;
}

/** Passes reactions around a room, and gives out the keys to its whiteboard. */
export class RoomService {
  readonly #sessions = new Map<string, RoomSession>();
  readonly #clients = new Map<RoomClient, RoomSession & { sid: string }>();
  readonly #whiteboardKeys = new Map<string, string>();

  constructor(private readonly world: World) {}

  /** Nothing for a `sid` that wasn't given out, or whose socket closed more than five minutes ago. */
  findSession(sid: string): RoomSession | undefined {
    return this.#sessions.get(sid);
  }

  getWhiteboardKey(room: string): string {
    const key = this.#whiteboardKeys.get(room) ?? randomBytes(16).toString('base64url');
    this.#whiteboardKeys.set(room, key);
    return key;
  }

  async login(client: RoomClient, room: string, token: string) {
    this.leave(client);
    const number = await this.world.tokens.readSubject('access', token);
    if (number === undefined || !this.world.conferences.has(room) || findScenario(room)?.isRefusing)
      return { code: 401 };
    const sid = randomUUID();
    this.#sessions.set(sid, { room, number });
    this.#clients.set(client, { room, number, sid });
    return { sid, wb_key: this.getWhiteboardKey(room) };
  }

  isLoggedIn(client: RoomClient): boolean {
    return this.#clients.has(client);
  }

  leave(client: RoomClient): void {
    const sid = this.#clients.get(client)?.sid;
    this.#clients.delete(client);
    if (sid) setTimeout(() => this.#sessions.delete(sid), SESSION_AFTERLIFE_MS).unref();
  }

  /** To all subscribers, the sender included. Nobody can send into a room other than the one of the login. */
  broadcast(sender: RoomClient, room: string, data: unknown): void {
    if (this.#clients.get(sender)?.room !== room) return;
    for (const [client, session] of this.#clients)
      if (client.isSubscribed && session.room === room) client.deliver(data);
  }

  /** Breaks the sockets of a person, and tells whether there were any. */
  cut(number: string): boolean {
    const own = [...this.#clients].filter(([, session]) => session.number === number);
    for (const [client] of own) client.cut();
    return own.length > 0;
  }
}

const services = new WeakMap<PracticeServerFacts, RoomService>();

/** The room service of a server, for whichever table asks. */
export function findRoomService(server: PracticeServerFacts): RoomService {
  const service = services.get(server) ?? new RoomService(findWorld(server));
  services.set(server, service);
  return service;
}
