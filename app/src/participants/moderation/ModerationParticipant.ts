import type { MicrophoneMarks } from '../list/MicrophoneMarks';
import { ModelParticipant } from '../list/ModelParticipant';

/** The store's participants never change, so they serve as snapshots as they are. */
export type ModerationParticipantSnapshot = ModelParticipant;

/** A participant in the moderator's panel, and what may be done with them. */
export class ModerationParticipant extends ModelParticipant {
  readonly #snapshot: ModerationParticipantSnapshot;

  constructor(snapshot: ModerationParticipantSnapshot, marks: MicrophoneMarks) {
    super(snapshot, { marks, differenceFromSystemTime: 0 });
    this.#snapshot = snapshot;
  }

  hasSnapshot(snapshot: ModerationParticipantSnapshot): boolean {
    return snapshot === this.#snapshot;
  }

  override get differenceFromSystemTime(): number {
    return this.#snapshot.differenceFromSystemTime;
  }

  /** A remote browser. It has neither a role nor rights. */
  get isSurfoProtocol(): boolean {
    return this.type === 'Surfo';
  }

  override get isOnlineGroup(): boolean {
    return super.isOnlineGroup && !this.isSurfoProtocol;
  }

  get isSurfoGroup(): boolean {
    return this.isOnlineParticipant && this.isSurfoProtocol;
  }

  get isAvailableRoleActions(): boolean {
    return !this.isSurfoProtocol;
  }

  get isAvailableRequestWordDuration(): boolean {
    return this.isRequestedWordGroup && this.requestWordTimestampInMilliseconds > 0;
  }

  get isOfflineParticipantWithAllowCall(): boolean {
    return !this.isOnline && this.isAllowCall;
  }

  get isAvailableModerationRightsActions(): boolean {
    return !this.isSurfoProtocol && !this.isAnonymous;
  }

  get isNotAnonymousParticipantWithoutModerationRights(): boolean {
    return this.isAvailableModerationRightsActions && !this.isModerator;
  }

  /** May lose the rights: never the last moderator who is there. */
  hasNotLastAndNotAnonymousOnlineModerator({ count }: { count: number }): boolean {
    return this.isAvailableModerationRightsActions && this.isModerator && !(this.isOnline && count === 1);
  }

  /** May become a spectator. */
  hasNotLastOnlineWSParticipant({ count }: { count: number }): boolean {
    return this.isOnline && this.type === 'WS' && !this.isSpectator && count > 1;
  }

  /** May be moved to the stream. */
  hasRegisteredOnlineWsParticipantWithEnabledStream({ isEnabledStream }: { isEnabledStream: boolean }): boolean {
    const hasFittingClient = this.type === 'WS' && (this.clientType === 'desktop' || this.clientType === 'unknown');
    return isEnabledStream && this.isRegistered && this.isOnline && hasFittingClient;
  }
}
