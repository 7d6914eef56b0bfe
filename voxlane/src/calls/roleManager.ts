/*
 * Holds the client's role and its permission to send, and reports role changes. The setters all
 * lead to changeRole, which compares old and new with isSameRole and, on a difference, calls the
 * constructor's callback first and then the subscribers.
 */
import type { ConferenceRole } from '../session/sessionSnapshot';

export type RoleChange = { previous: ConferenceRole; next: ConferenceRole };
type RoleListener = (change: RoleChange) => void;

const PARTICIPANT: ConferenceRole = { type: 'participant' };

/**
 * Two spectators are the same only with equal audioId: going from '1' to '2' counts as a change
 * and is told.
 */
export function isSameRole(a: ConferenceRole, b: ConferenceRole): boolean {
  if (a.type === 'spectator' && b.type === 'spectator') return a.recvParams.audioId === b.recvParams.audioId;
  return a.type === b.type;
}

export function isSpectatorAny({ type }: ConferenceRole): boolean {
  return type !== 'participant';
}

/** This client's part in the conference, and whether it may send anything in it. */
export class RoleManager {
  private role = PARTICIPANT;
  private isAvailableSendingMedia = true;
  private readonly listeners = new Set<RoleListener>();

  constructor(private readonly onRoleChanged?: RoleListener) {}

  getRole(): ConferenceRole {
    return this.role;
  }

  getIsAvailableSendingMedia(): boolean {
    return this.isAvailableSendingMedia;
  }

  setCallRoleParticipant(): void {
    this.changeRole(PARTICIPANT, true);
  }

  setCallRoleSpectatorSynthetic(isAvailableSendingMedia = true): void {
    this.changeRole({ type: 'spectator_synthetic' }, isAvailableSendingMedia);
  }

  setCallRoleSpectator(recvParams: { audioId: string }, isAvailableSendingMedia = true): void {
    this.changeRole({ type: 'spectator', recvParams }, isAvailableSendingMedia);
  }

  /** Tells nobody. */
  reset(): void {
    // With the role back at participant, a following setCallRoleParticipant finds no difference
    // and stays silent too.
    this.role = PARTICIPANT;
    this.isAvailableSendingMedia = true;
  }

  hasParticipant(): boolean {
    return this.role.type === 'participant';
  }

  hasSpectatorSynthetic(): boolean {
    return this.role.type === 'spectator_synthetic';
  }

  hasSpectator(): boolean {
    return this.role.type === 'spectator';
  }

  subscribe(listener: RoleListener): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  private changeRole(next: ConferenceRole, isAvailableSendingMedia: boolean): void {
    // Stored before the comparison, so a new permission takes effect even when the role stays,
    // though no listener hears of it.
    this.isAvailableSendingMedia = isAvailableSendingMedia;
    const previous = this.role;
    if (isSameRole(previous, next)) return;
    // Set before the calls, so a listener that asks getRole gets the new role.
    this.role = next;
    this.onRoleChanged?.({ previous, next });
    for (const listener of this.listeners) listener({ previous, next });
  }
}
