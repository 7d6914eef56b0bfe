import { PURGATORY_ROOM } from '../api/wire';

export { PURGATORY_ROOM as PURGATORY_CONFERENCE_NUMBER };

/** The waiting room. */
export function hasPurgatory(room: string | undefined): boolean {
  return room === PURGATORY_ROOM;
}

/**
 * The room of two parties, named after both. Whoever is called can send any name: reading on to its end from each "to" would
 * stop the page for minutes.
 */
export function hasPeerToPeer(room: string | undefined): boolean {
  return /^p2p.+?to./i.test(room ?? '');
}
