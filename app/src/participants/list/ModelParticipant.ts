import type { ParticipantFields } from '../contracts';
import { MIC_ACTIVITY_WINDOW_MS, type MicrophoneMarks } from './MicrophoneMarks';

const WithFields = function (this: object, fields: ParticipantFields) {
  Object.assign(this, fields);
} as unknown as new (fields: ParticipantFields) => ParticipantFields;

/** Who takes part in these ways is somebody, also without an account on this server: a telephone from outside, say. */
const TYPES_OF_PEOPLE: readonly ParticipantFields['type'][] = ['H323', 'Loop', 'SIP', 'WS'];

/** What is kept once for a whole list, so that it isn't a change of every participant. */
export type ListTimes = {
  readonly marks: MicrophoneMarks;
  /** The local clock minus the server's, in ms. */
  readonly differenceFromSystemTime: number;
};

/**
 * One person as one list told of them, and the groups that this puts them in. It never changes: a poll replaces those who
 * did, so comparing two of them by identity is enough, and a thousand cost no thousand subscriptions.
 */
export class ModelParticipant extends WithFields {
  readonly #times: ListTimes;

  constructor(fields: ParticipantFields, times: ListTimes) {
    super(fields);
    this.#times = times;
  }

  get differenceFromSystemTime(): number {
    return this.#times.differenceFromSystemTime;
  }

  get isPlayer(): boolean {
    return this.type === 'Player';
  }

  get isSpectatorOrWatchingStream(): boolean {
    return this.isSpectator || this.isWatchingStream;
  }

  get isActiveParticipant(): boolean {
    return this.isOnline || this.isWatchingStream;
  }

  /** Takes part with microphone and camera. */
  get isActiveOnlineParticipant(): boolean {
    return this.isOnline && !this.isSpectatorOrWatchingStream;
  }

  get isOnlineParticipant(): boolean {
    return this.isActiveOnlineParticipant && !this.isModerator && !this.isRequestedWord;
  }

  /** Observable: it follows the clock. So do the next two. */
  get durationFromActualLastMicActivity(): number | undefined {
    return this.#times.marks.getRecentSilence(this.number);
  }

  /** Milliseconds for which they stay among those who have just spoken. */
  get durationHealthActualLastMicActivity(): number {
    return MIC_ACTIVITY_WINDOW_MS - (this.durationFromActualLastMicActivity ?? 0);
  }

  get isSpokeLastTimeGroup(): boolean {
    return this.isActiveOnlineParticipant && (this.isActiveMic || this.durationFromActualLastMicActivity !== undefined);
  }

  get isRequestedWordGroup(): boolean {
    return this.isRequestedWord && this.isActiveParticipant;
  }

  get isModeratorsGroup(): boolean {
    return this.isModerator && !this.isRequestedWord;
  }

  get isOnlineModeratorsGroup(): boolean {
    return this.isModeratorsGroup && this.isOnline;
  }

  get isSpectatorsGroup(): boolean {
    const isWatching = (this.isSpectator && this.isOnline) || this.isWatchingStream;
    return isWatching && !this.isRequestedWord && !this.isModerator;
  }

  get isOnlineGroup(): boolean {
    return this.isOnlineParticipant && (this.isRegistered || this.isAnonymous || TYPES_OF_PEOPLE.includes(this.type));
  }

  get isOfflineGroup(): boolean {
    const isPlainOffline = !this.isOnline && !this.isModerator && !this.isSpectatorOrWatchingStream;
    return isPlainOffline && (this.isDisconnected || this.isAllowCall);
  }
}
