/*
 * Builds the store of a picker for new moderators: candidates arrive from the server page by page,
 * lose those who are moderators already, and can be ticked. The paging reaction works through the
 * adapter, the data model keeps the rows, and the public API offers reading, ticking and paging.
 * Candidates and ticks are separate maps, both by number, so that emptying the first leaves the
 * second as it is.
 */
import { createPaginatedDataModel, type PageRequest, PaginationSyncReaction, Store } from '@pelora/framework';
import { mapRequest } from '@pelora/vcs-api';
import { getSnapshot } from 'mobx-state-tree';

import type { Member, MemberPageRequest, PresenceReport } from '../contracts';
import {
  MemberMap,
  PAGING,
  type PagingCoreApi,
  type PagingServerApi,
  toPagingApi,
  toPagingNotices,
  toRows,
  writeStatuses,
} from './pagedMembers';
import { PickerStatusReaction } from './StatusSubscriptionReaction';
import { RowsInViewModel } from './VisibilityEntriesModel';

export type AddModeratorsSources = {
  coreApi: PagingCoreApi;
  serverApi: PagingServerApi & { getModeratorCandidates(page: PageRequest): MemberPageRequest };
  /** They aren't offered. */
  getModerators: () => readonly string[];
};

const AddModeratorsData = RowsInViewModel.named('AddModeratorsData')
  .props({
    candidates: MemberMap,
    /** Copies, which outlast a search. */
    selected: MemberMap,
  })
  .views((self) => ({
    get moderatorCandidates() {
      return toRows(self.candidates);
    },
    get isEmpty() {
      return self.candidates.size === 0;
    },
    hasSelectedModeratorCandidate: (number: string) => self.selected.has(number),
    getSelectedModeratorCandidates: () => toRows(self.selected),
    hasValid: () => self.selected.size > 0,
  }))
  .actions((self) => ({
    // Adds to the rows that are there. put files a row under its identifier, so a number that
    // comes again replaces its row instead of doubling it.
    fill(rows: readonly Member[]) {
      for (const row of rows) self.candidates.put(row);
    },
    reset: () => self.candidates.clear(),
    setStatuses: (reports: readonly PresenceReport[]) => writeStatuses(self.candidates, reports),
    toggleModeratorCandidate(number: string) {
      const candidate = self.candidates.get(number);
      // Unticking comes first and needs no candidate, so it works even after reset has emptied the
      // candidates. For a new tick a snapshot is stored, since a mobx-state-tree node can't live
      // in two places of a tree.
      if (!self.selected.delete(number) && candidate) self.selected.put(getSnapshot(candidate));
    },
  }));

const AddModeratorsModel = createPaginatedDataModel(AddModeratorsData);

class ModeratorCandidatesServerAdapter {
  constructor(private readonly sources: AddModeratorsSources) {}

  readonly hasAbortedError = (error: unknown) => this.sources.serverApi.hasAbortedError(error);
  readonly onChangeStatuses: PagingServerApi['onChangeStatuses'] = (numbers, callback) =>
    this.sources.serverApi.onChangeStatuses(numbers, callback);

  readonly getData = (request: PageRequest): MemberPageRequest =>
    mapRequest(this.sources.serverApi.getModeratorCandidates(request), (page) => {
      // The set is built when the page arrives, so whoever became a moderator while the request
      // was under way is left out too. The rest of the page is kept: 20 rows with 3 moderators
      // among them become 17, and whether more pages follow is still the server's word.
      const moderators = new Set(this.sources.getModerators());
      return { ...page, data: page.data.filter(({ number }) => !moderators.has(number)) };
    });
}

export function createAddModeratorsStore(sources: AddModeratorsSources) {
  return new Store(() => AddModeratorsModel.create(), {
    dependencies: {
      coreApi: toPagingNotices(sources.coreApi),
      serverApi: new ModeratorCandidatesServerAdapter(sources),
    },
    executableActionFactories: {},
    reactions: [
      (context) => new PaginationSyncReaction(context, PAGING),
      (context) => new PickerStatusReaction(context),
    ],
    instanceToPublicAPI: (list) => ({
      ...toPagingApi(list),
      canSave: list.data.hasValid,
      // Wrapped in a function because moderatorCandidates is a getter: its bare value would be the
      // list as it was when the API was made.
      getModeratorCandidates: () => list.data.moderatorCandidates,
      hasSelectedModeratorCandidate: list.data.hasSelectedModeratorCandidate,
      getSelectedModeratorCandidates: list.data.getSelectedModeratorCandidates,
      toggleModeratorCandidate: list.data.toggleModeratorCandidate,
    }),
  }).getPublicAPI();
}
