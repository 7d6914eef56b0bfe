/** What was measured in the call of one connection. */
export interface CallStatisticsStore {
  readonly isAvailable: boolean;
}
