/*
 * Shows the control offering more, and then while loading.
 */
import { LoadMoreControl } from './LoadMoreControl';

export const States = () => (
  <div style={{ width: 340 }}>
    <LoadMoreControl isShowMoreAvailable />
    <LoadMoreControl isLoadingMore isShowMoreAvailable />
  </div>
);
