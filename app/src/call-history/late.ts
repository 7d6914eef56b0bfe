export { CallHistoryList } from './panel/CallHistoryList';
export { ClearCallHistoryAction } from './panel/ClearCallHistoryAction';
export { createConfirmedRemovals } from './panel/confirmedRemovals';
