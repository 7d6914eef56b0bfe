type PrepareNumber = (text: string) => string;

/** `prepareNumber` is one that `createPrepareNumber` has made. Without it the texts are compared as they are. */
export type LookupOptions = { prepareNumber?: PrepareNumber };

const WAITING_ROOM_PREFIX = 'purgatory@';

export const cutPin = (number: string): string => number.replace(/#.*/s, '');

const cutServer = (text: string, server: string | undefined) =>
  server && text.endsWith(`@${server}`) ? text.slice(0, -server.length - 1) : text;

/** Makes numbers comparable: without the waiting room, the PIN, and this server under either of its names. */
export function createPrepareNumber({ serverUrl, sipServerIp }: { serverUrl?: string; sipServerIp?: string }) {
  return (text: string): string =>
    cutServer(cutServer(cutPin(text.replace(WAITING_ROOM_PREFIX, '')), serverUrl), sipServerIp);
}

/** What two numbers have in common if they match on any server. */
const toStem = (text: string): string => text.replace(WAITING_ROOM_PREFIX, '').replace(/[@#].*/s, '');

/** Finds all who have a number, in the order of `entries`, without a walk through them at each call. */
export function indexByNumber<Entry extends { readonly number: string }>(entries: readonly Entry[]) {
  const byStem = new Map<string, Entry[]>();
  for (const entry of entries) {
    const stem = toStem(entry.number);
    const others = byStem.get(stem);
    if (others) others.push(entry);
    else byStem.set(stem, [entry]);
  }
  return (number: string, { prepareNumber = (text) => text }: LookupOptions = {}): Entry[] => {
    const wanted = prepareNumber(number);
    return (byStem.get(toStem(number)) ?? []).filter((entry) => prepareNumber(entry.number) === wanted);
  };
}

/** A number that nobody has stays as it is, and so does a gap. */
export function toNamesOrNumbers<Entry extends string | undefined>(
  numbers: readonly Entry[],
  find: (number: string) => { readonly name: string } | undefined,
): (string | Entry)[] {
  return numbers.map((number) => (number === undefined ? number : (find(number)?.name ?? number)));
}
