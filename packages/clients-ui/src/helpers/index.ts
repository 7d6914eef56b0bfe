export { formatMinutesSeconds } from './formatMinutesSeconds';
export { type SearchableListOptions, useLimitedFilteredItems, useSearchableList } from './searchableList';
export { useBoolean, useConditionalCallback, useLazyRef, useTextValue, useToggle, useUpdateEffect } from './state';
export { throttle, type Throttled } from './throttle';
export { useDoneFlag, useTimedActive, useTimedFlag } from './timedState';
export { type AutoHideTransitionOptions, useAutoHideTransition } from './useAutoHideTransition';
export { type EdgeResizeOptions, type Side, Sides, useEdgeResize } from './useEdgeResize';
