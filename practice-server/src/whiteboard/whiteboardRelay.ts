import type { Server as HttpsServer } from 'node:https';

import { Server, type Socket } from 'socket.io';

import { type Body, toText } from '../api/handlers';
import { findRoomService, type RoomService, type RoomSession } from '../roomService/roomService';
import type { PracticeServerFacts } from '../routes';

/** Also the namespace, since the address that clients connect to contains it. */
export const WHITEBOARD_SOCKET_PATH = '/mservice/whiteboard/socket.io';
/** A whole scene travels in one message, and the library drops a connection that sends more than this. */
const MAX_MESSAGE_BYTES = 32 * 1024 * 1024;

type Member = RoomSession & { socket: Socket; hasJoined: boolean; followers: Set<Member> };

/** Passes encrypted messages among those who have a conference's whiteboard open. */
export class WhiteboardRelay {
  readonly #members = new Set<Member>();
  readonly #cutUntil = new Map<string, number>();

  constructor(private readonly roomService: RoomService) {}

  /** After the server's own request listener is set: the library passes on to it what isn't for the socket. */
  attach(server: HttpsServer): void {
    const io = new Server(server, {
      path: WHITEBOARD_SOCKET_PATH,
      serveClient: false,
      destroyUpgrade: false,
      maxHttpBufferSize: MAX_MESSAGE_BYTES,
      cors: { origin: '*' },
    });
    const findSession = ({ handshake }: Socket) => this.roomService.findSession(toText(handshake.auth.token));
    io.use((_socket, next) => next(new Error('Unknown namespace')));
    io.of(WHITEBOARD_SOCKET_PATH)
      .use((socket, next) => {
        const session = findSession(socket);
        if (!session) next(new Error('Unauthorized'));
        else if (Date.now() < (this.#cutUntil.get(session.number) ?? 0)) socket.conn.close();
        else next();
      })
      .on('connection', (socket) => {
        const session = findSession(socket);
        if (session) this.#serve({ ...session, socket, hasJoined: false, followers: new Set() });
      });
  }

  /** Breaks the sockets of a person, and new ones for `seconds`. Tells whether there were any. */
  cut(number: string, seconds: number): boolean {
    this.#cutUntil.set(number, Date.now() + seconds * 1000);
    const own = [...this.#members].filter((member) => member.number === number);
    for (const { socket } of own) socket.conn.close();
    return own.length > 0;
  }

  /** Ends all sockets as a planned restart does: by a word to each, after which the library doesn't come back by itself. */
  restart(): void {
    for (const { socket } of this.#members) socket.disconnect(true);
  }

  #serve(member: Member) {
    const { socket, room } = member;
    const relay = (target: unknown, ciphertext: unknown, iv: unknown) => {
      for (const receiver of this.#findReceivers(member, target))
        receiver.socket.emit('client-broadcast', ciphertext, iv);
    };
    this.#members.add(member);
    socket.on('join-room', (asked: unknown) => {
      if (asked === room && !member.hasJoined) this.#join(member);
    });
    socket.on('server-broadcast', relay);
    socket.on('server-volatile-broadcast', relay);
    socket.on('user-follow', (change?: Body | null) => {
      const followed = this.#findOthers(member).find((other) => other.socket.id === change?.socketId);
      if (followed) setFollower(followed, member, change?.isFollowing === true);
    });
    socket.on('disconnect', () => {
      this.#members.delete(member);
      for (const other of this.#findOthers(member)) if (other.followers.has(member)) setFollower(other, member, false);
      if (member.hasJoined) this.#tellWhoIsIn(room);
    });
    socket.emit('init-room');
  }

  #join(member: Member) {
    member.hasJoined = true;
    const others = this.#findOthers(member);
    if (others.length === 0) member.socket.emit('first-in-room');
    for (const { socket } of others) socket.emit('new-user', member.socket.id);
    this.#tellWhoIsIn(member.room);
  }

  #findIn = (room: string) => [...this.#members].filter((member) => member.hasJoined && member.room === room);

  #findOthers = (member: Member) =>
    member.hasJoined ? this.#findIn(member.room).filter((other) => other !== member) : [];

  #findReceivers(sender: Member, target: unknown): Member[] {
    if (target === sender.room) return this.#findOthers(sender);
    return target === `follow@${sender.socket.id}` ? [...sender.followers] : [];
  }

  #tellWhoIsIn(room: string) {
    const members = this.#findIn(room);
    for (const { socket } of members) socket.emit('room-user-change', toIds(members));
  }
}

const toIds = (members: Iterable<Member>) => Array.from(members, ({ socket }) => socket.id);

function setFollower(followed: Member, follower: Member, isFollowing: boolean) {
  if (isFollowing) followed.followers.add(follower);
  else followed.followers.delete(follower);
  followed.socket.emit('user-follow-room-change', toIds(followed.followers));
}

const relays = new WeakMap<PracticeServerFacts, WhiteboardRelay>();

export function findWhiteboardRelay(server: PracticeServerFacts): WhiteboardRelay {
  const relay = relays.get(server) ?? new WhiteboardRelay(findRoomService(server));
  relays.set(server, relay);
  return relay;
}
