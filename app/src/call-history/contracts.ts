export type { CallHistoryItemViewProps } from './rows/CallHistoryRow';
export type { CallHistoryGroup } from './store/CallHistoryGroup';
export type { CallHistoryItem } from './store/CallHistoryItem';
export type { CallHistoryStore } from './store/CallHistoryStore';
