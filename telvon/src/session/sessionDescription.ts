import { parse, type SessionDescription } from 'sdp-transform';

export type MediaKind = 'audio' | 'video';

/** An absent direction means both ways. */
const isBothWays = (direction: string | undefined) => direction === undefined || direction === 'sendrecv';

/** What an offer holds of one kind: any section at all, and one in which both sides send. */
export function findOfferedMedia({ media }: SessionDescription, kind: MediaKind) {
  const sections = media.filter(({ type }) => type === kind);
  return { isPresent: sections.length > 0, isBothWays: sections.some(({ direction }) => isBothWays(direction)) };
}

/** The other side asks for silence in every picture and sound of the call. */
export function isHoldOffer({ media, direction: common }: SessionDescription): boolean {
  const sections = media.filter(({ type, port }) => (type === 'audio' || type === 'video') && port !== 0);
  return (
    sections.length > 0 &&
    sections.every(({ direction = common }) => direction === 'sendonly' || direction === 'inactive')
  );
}

/** The description for a call that this side holds: it may still send, but takes nothing. */
export function holdDescription(sdp: string): string {
  return sdp.replaceAll(/^a=recvonly(?=\r?$)/gm, 'a=inactive').replaceAll(/^a=sendrecv(?=\r?$)/gm, 'a=sendonly');
}

/** Whether an offer restarts the connection, so that all candidates must be gathered anew. */
export function hasNewIceCredentials(previous: string, next: string): boolean {
  const [known, offered] = [readIceCredentials(previous), readIceCredentials(next)];
  return offered.some((credentials, at) => credentials && known[at] && credentials !== known[at]);
}

/**
 * By section; nothing for one that was refused and has none, nor for one that goes the way of another: a browser
 * doesn't look at its credentials, and gathers nothing when only they are new.
 */
function readIceCredentials(sdp: string): (string | undefined)[] {
  const { media, groups = [], iceUfrag: commonUfrag, icePwd: commonPwd } = parse(sdp);
  const followers = new Set(
    // The parser makes a number of a name like "0" that stands alone, against its own type.
    groups.flatMap(({ type, mids }) => (type === 'BUNDLE' && typeof mids === 'string' ? mids.split(' ').slice(1) : [])),
  );
  return media.map(({ iceUfrag = commonUfrag, icePwd = commonPwd, port, mid }) =>
    iceUfrag && icePwd && port !== 0 && !followers.has(String(mid)) ? `${iceUfrag} ${icePwd}` : undefined,
  );
}
