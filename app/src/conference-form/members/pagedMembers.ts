/*
 * Holds what lists of members loaded page by page have in common: the map of members, the writing
 * of presence into it, and the functions through which screens use such a list. Rows leave the map
 * as snapshots, while status reports go in by number. The public functions read the list when they
 * are called, so a MobX observer calling them while it renders follows later changes.
 */
import type { PaginationSyncStatusModel } from '@pelora/framework';
import { getSnapshot, type Instance, types } from 'mobx-state-tree';

import { MemberWithStatus } from '../../contacts';
import type { Member, PresenceReport, PresenceSource, VisibilityChange } from '../contracts';
import { whileAlive } from '../whileAlive';

export const PAGING = { limit: 50, minSize: 10 };

/** By number, in the order of arrival. */
export const MemberMap = types.map(MemberWithStatus);

type Members = Instance<typeof MemberMap>;

/** Plain records, since a screen may still hold a row whose node is gone. */
export const toRows = (members: Members): Member[] => [...members.values()].map((member) => getSnapshot(member));

/**
 * A report may arrive for a member who is no longer, or not yet, in the map; it is skipped and
 * adds no member.
 */
export function writeStatuses(members: Members, reports: readonly PresenceReport[]): void {
  for (const { number, status } of reports) members.get(number)?.setStatus(status);
}

export type PagingCoreApi = { hideAllNotifications: () => void; showFailedToLoadData: (error: unknown) => void };
export type PagingServerApi = PresenceSource & { hasAbortedError: (error: unknown) => boolean };

/**
 * Only the name of the failure notice changes. The functions are taken off their object, so they
 * must not rely on this.
 */
export const toPagingNotices = ({ hideAllNotifications, showFailedToLoadData }: PagingCoreApi) => ({
  hideAllNotifications,
  showFailedNotifications: showFailedToLoadData,
});

type PagedModel = Instance<typeof PaginationSyncStatusModel> & {
  data: { readonly isEmpty: boolean; markVisibility: (change: VisibilityChange) => void };
};

/** What screens know of any list of members that the server pages and searches. */
export const toPagingApi = (list: PagedModel) => ({
  hasInitialLoading: () => list.isInitialLoading,
  hasLoadingMore: () => list.isLoadingMore,
  hasSyncError: () => list.isSyncError,
  hasLoadMoreAvailable: () => list.isLoadMoreAvailable,
  // True only after a sync, and only with no search applied: a search without hits must not look
  // like a list that has nobody in it.
  hasEmptyUnfilteredList: () => list.isSynced && list.data.isEmpty && list.isNotAppliedSearch,
  hasAppliedSearch: () => list.isAppliedSearch,
  getAppliedSearch: () => list.appliedSearch,
  getSearchQuery: () => list.searchQuery,
  setSearchQuery: (text: string) => list.setSearchQuery(text),
  setLoadMoreInProgress: () => list.setLoadMoreInProgress(),
  markVisibility: whileAlive(list, list.data.markVisibility),
});

export type PagingApi = ReturnType<typeof toPagingApi>;
