export { formatMinutesSeconds } from './formatMinutesSeconds';
export { type SearchableListOptions, useLimitedFilteredItems, useSearchableList } from './searchableList';
export {
  useActiveTab,
  useBoolean,
  useConditionalCallback,
  useFocus,
  useLazyRef,
  useTextValue,
  useToggle,
  useUnmountCallback,
  useUpdateEffect,
} from './state';
export { dropStrayTyping } from './dropStrayTyping';
export { focusSideColumn, keepFocus } from './keepFocus';
export { pressOnce } from './pressOnce';
export { spareInputMethods } from './spareInputMethods';
export { throttle, type Throttled } from './throttle';
export { useDebouncedCallback, useThrottledCallback } from './timedCallbacks';
export { useDoneFlag, useTimedActive, useTimedFlag } from './timedState';
export { type AutoHideTransitionOptions, useAutoHideTransition } from './useAutoHideTransition';
export { useClickOutside } from './useClickOutside';
export { type EdgeResizeOptions, type Side, Sides, useEdgeResize } from './useEdgeResize';
export { type GroupTree, useGroupsOpenState } from './useGroupsOpenState';
export { useIntervalTicker } from './useIntervalTicker';
export { type SliceOnScrollOptions, useSliceOnScroll } from './useSliceOnScroll';
export { isDocumentVisible, type TransitionOptions, type TransitionProps, withTransition } from './withTransition';
export { type KeyboardActionsOptions, useKeyboardActions } from './useKeyboardActions';
export { observerMemo, type PropsComparison } from './observerMemo';
