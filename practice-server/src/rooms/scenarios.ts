/** How a room behaves beyond what its conference says. */
export interface Scenario {
  /** Final answer to the call, or "ring" for none at all. */
  readonly answer?: 'ring' | number;
  /** Every caller has to dial it, a moderator too. */
  readonly pin?: string;
  /** A waiting room of no conference: the PIN tells which one is meant. */
  readonly isEntrance?: boolean;
  /** The token comes some time after the room, in a notice. */
  readonly isTokenLate?: boolean;
  /** Refuses every presentation and every request to turn a camera on. */
  readonly isRefusing?: boolean;
  /** Clients lay the viewer's name over the picture, and offer no picture-in-picture. */
  readonly hasVideoWatermark?: boolean;
  /** Sends as much as a real conference, to measure the client with. */
  readonly isFullSize?: boolean;
  /** So many messages are in its chat from the start. */
  readonly messageCount?: number;
  /** How long a request to speak stands, where that isn't the usual two minutes. */
  readonly wordSeconds?: number;
  /** Lists a thousand people, to measure the client with. */
  readonly isCrowded?: boolean;
}

/** What a client dials that was given nothing but the server's address. */
export const ENTRANCE = 'purgatory';

/** By the first digit. */
const SCENARIOS: Readonly<Record<string, Scenario>> = {
  1: {},
  2: { pin: '4711' },
  3: { isTokenLate: true },
  4: { answer: 'ring' },
  6: { isRefusing: true, hasVideoWatermark: true },
  7: { isFullSize: true },
  8: { isCrowded: true },
  9: { messageCount: 10_000 },
};

/**
 * Numbers of five digits are rooms for tests: each is there for whoever calls it first, and gone after the last. Pick one
 * that no other test uses.
 *
 * | number | |
 * |---|---|
 * | 1xxxx | an open room |
 * | 19xxx | an open room in which a raised hand runs out after three seconds |
 * | 2xxxx | first the waiting room, for every caller, until the PIN 4711 or a moderator lets one in |
 * | 3xxxx | the token comes later than the room, in a notice |
 * | 4xxxx | rings, and nobody answers |
 * | 5xsss | refuses the call with the status sss: 50486 is busy |
 * | 6xxxx | has a watermark; refuses presentations and requests to turn the camera on or to speak, and the login at the room service; moderators can't mute, hide or show anybody, nor change a caption, the layout or an end time once set, nor start a recording |
 * | 7xxxx | an open room in 1280x720 with 30 pictures a second; all others are smaller and slower |
 * | 8xxxx | lists 1,000 people, of whom 20 change with each request; the list can be asked for without a call |
 * | 9xxxx | an open room with 10,000 messages in its chat |
 */
export function findScenario(number: string): Scenario | undefined {
  if (number === ENTRANCE) return { isEntrance: true };
  if (!/^\d{5}$/.test(number)) return undefined;
  if (/^5.[456]/.test(number)) return { answer: Number(number.slice(2)) };
  if (number.startsWith('19')) return { wordSeconds: 3 };
  return SCENARIOS[number[0]!];
}
