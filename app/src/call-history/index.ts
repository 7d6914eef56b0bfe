export type * from './contracts';
export { CallHistoryResultItem } from './rows/CallHistoryItems';
export { CallHistoryRow } from './rows/CallHistoryRow';
export { DialerData } from './store/DialerData';
export { formatCallerName, formatGroupCallCreator, formatGroupCallTitle } from './titles';
export { writeCallHistory } from './writeCallHistory';
