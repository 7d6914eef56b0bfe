export type { CallHistoryItemViewProps } from './rows/CallHistoryRow';
export type { CallHistoryItem } from './store/CallHistoryItem';
export type { CallHistoryStore } from './store/CallHistoryStore';
