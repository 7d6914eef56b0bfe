/** Who is in one conference, as far as the user may know. */
export interface ParticipantsStore {
  readonly isNotAvailable: boolean;
  readonly isAvailable: boolean;
  readonly isActive: boolean;
  readonly isFailed: boolean;
  /** A first list has arrived. */
  readonly isReadyToInteract: boolean;
  readonly isEmpty: boolean;
  readonly isSoleParticipant: boolean;
  /** How many ask for the word. */
  readonly requestedWordGroupCount: number;
  hasModerator(number: string | undefined): boolean;
  hasUserAsOnlyOnlineModerator(userNumber: string | undefined): boolean;
  hasOnlyCurrentModerator(userNumber: string | undefined): boolean;
}
