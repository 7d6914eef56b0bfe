import { PURGATORY_ROOM } from '../api/wire';

export { PURGATORY_ROOM as PURGATORY_CONFERENCE_NUMBER };

/** The waiting room. */
export function hasPurgatory(room: string | undefined): boolean {
  return room === PURGATORY_ROOM;
}

/** The room of two parties, named after both. */
export function hasPeerToPeer(room: string | undefined): boolean {
  return /^p2p.+to.+$/i.test(room ?? '');
}
