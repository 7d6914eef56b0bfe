export interface CallHistoryStore {
  readonly isEmptyHistory: boolean;
}
