/*
 * Builds the store for the form's moderators, whose names are looked up in the server's pages of
 * candidates. Once the form is loaded, its initial candidates are put in and paging begins; each
 * page is cut down to those numbers of the form that aren't loaded yet. People added in the form
 * are kept apart from those found on the server, and a number is in at most one of the two maps.
 * The numbers themselves belong to the form: the store reads them and doesn't change them.
 */
import {
  createPaginatedDataModel,
  type PageRequest,
  PaginationSyncReaction,
  Store,
  StoreReaction,
} from '@pelora/framework';
import { mapRequest } from '@pelora/vcs-api';
import { when } from 'mobx';
import type { Instance } from 'mobx-state-tree';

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
import { answerNobody } from './ports';
import { PickerStatusReaction } from './StatusSubscriptionReaction';
import { RowsInViewModel } from './VisibilityEntriesModel';

type Sources = {
  coreApi: PagingCoreApi;
  serverApi: PagingServerApi & { getSortedModeratorCandidates(page: PageRequest): MemberPageRequest };
  /** As the form holds them. */
  getModeratorNumbers: () => readonly string[];
  /** The form is loaded. Observable. */
  hasAvailable: () => boolean;
  getInitialModeratorCandidates: () => readonly Member[];
};

const ConferenceModeratorsData = RowsInViewModel.named('ConferenceModeratorsData')
  .props({
    /** Those whose names came from the server. */
    moderators: MemberMap,
    /** Those who were added in this form. */
    moderatorCandidates: MemberMap,
  })
  .views((self) => ({
    // People added in the form come first. As no number is in both maps, nobody is listed twice.
    get moderatorsList() {
      return [...toRows(self.moderatorCandidates), ...toRows(self.moderators)];
    },
    get moderatorNumbers() {
      return [...self.moderatorCandidates.keys(), ...self.moderators.keys()];
    },
    get isEmpty() {
      return self.moderatorCandidates.size + self.moderators.size === 0;
    },
  }))
  .actions((self) => ({
    fill(rows: readonly Member[]) {
      // A page may bring someone who was added in the form; the entry from the form stays and the
      // fetched one is passed over.
      for (const row of rows) if (!self.moderatorCandidates.has(row.number)) self.moderators.put(row);
    },
    // The candidates stay, as they were handed in by the form and not fetched.
    reset: () => self.moderators.clear(),
    setStatuses(reports: readonly PresenceReport[]) {
      writeStatuses(self.moderators, reports);
      writeStatuses(self.moderatorCandidates, reports);
    },
    addModeratorsCandidates(rows: readonly Member[]) {
      for (const row of rows) {
        // Taken out of the fetched ones first, or the number would be in both maps.
        self.moderators.delete(row.number);
        self.moderatorCandidates.put(row);
      }
    },
    removeModerator(number: string) {
      self.moderators.delete(number);
      self.moderatorCandidates.delete(number);
    },
  }));

const ConferenceModeratorsModel = createPaginatedDataModel(ConferenceModeratorsData);

/** The form knows its moderators only by number. Their names are sought in the pages of all subscribers. */
class ConferenceModeratorsServerAdapter {
  constructor(private readonly sources: Sources) {}

  readonly hasAbortedError = (error: unknown) => this.sources.serverApi.hasAbortedError(error);
  readonly onChangeStatuses: PagingServerApi['onChangeStatuses'] = (numbers, callback) =>
    this.sources.serverApi.onChangeStatuses(numbers, callback);

  getModerators({ loadedNumbers, ...request }: PageRequest & { loadedNumbers: Set<string> }): MemberPageRequest {
    const { serverApi, getModeratorNumbers } = this.sources;
    // With no moderators in the form there is nobody to look for, so the server isn't asked.
    if (getModeratorNumbers().length === 0) return answerNobody();
    return mapRequest(serverApi.getSortedModeratorCandidates(request), (page) => {
      // missing holds the numbers still without a name. delete both tests and strikes off, so a
      // number repeated in a page counts once. With 1, 2 and 3 in the form, 1 loaded and a page of
      // 2 and 5, data holds 2 and missing keeps 3, so paging goes on if the server has more. Once
      // 3 is found too, no next page is offered.
      const missing = new Set(getModeratorNumbers().filter((number) => !loadedNumbers.has(number)));
      const data = page.data.filter(({ number }) => missing.delete(number));
      return { data, isNextPageAvailable: page.isNextPageAvailable && missing.size > 0 };
    });
  }
}

type Context = {
  instance: Instance<typeof ConferenceModeratorsModel>;
  dependencies: {
    coreApi: ReturnType<typeof toPagingNotices> & Pick<Sources, 'hasAvailable' | 'getInitialModeratorCandidates'>;
    serverApi: ConferenceModeratorsServerAdapter;
  };
};

class InitialModeratorCandidatesReaction extends StoreReaction<Context> {
  protected run(): () => void {
    const { hasAvailable, getInitialModeratorCandidates } = this.dependencies.coreApi;
    // when runs its effect once, so the initial candidates are taken over a single time. A page
    // filled earlier does no harm, since addModeratorsCandidates moves a number over from the
    // fetched ones.
    return when(hasAvailable, () => this.instance.data.addModeratorsCandidates(getInitialModeratorCandidates()));
  }
}

class ModeratorsPaginationReaction extends PaginationSyncReaction<Context, Member> {
  protected override run(): () => void {
    // Paging waits for the form, because the numbers to look for come from it. The disposer that
    // when returns ends only the waiting; the one of the paging itself is registered through
    // addDisposer once it has begun.
    return when(this.dependencies.coreApi.hasAvailable, () => void this.addDisposer(super.run()));
  }

  protected override callServerApi(): MemberPageRequest {
    // Buffered rows are counted along with those in the model; otherwise their numbers would still
    // be missing and be sought again.
    const buffered = this.getBuffer().map(({ number }) => number);
    const loadedNumbers = new Set([...this.instance.data.moderatorNumbers, ...buffered]);
    return this.dependencies.serverApi.getModerators({ ...this.getRequestParameters(), loadedNumbers });
  }
}

export type ConferenceModeratorsStore = ReturnType<typeof createConferenceModeratorsStore>;

export function createConferenceModeratorsStore(sources: Sources) {
  const { hasAvailable, getInitialModeratorCandidates } = sources;
  return new Store(() => ConferenceModeratorsModel.create(), {
    dependencies: {
      coreApi: { ...toPagingNotices(sources.coreApi), hasAvailable, getInitialModeratorCandidates },
      serverApi: new ConferenceModeratorsServerAdapter(sources),
    },
    executableActionFactories: {},
    reactions: [
      (context: Context) => new InitialModeratorCandidatesReaction(context),
      (context: Context) => new ModeratorsPaginationReaction(context, PAGING),
      (context: Context) => new PickerStatusReaction(context),
    ],
    instanceToPublicAPI: (list) => ({
      ...toPagingApi(list),
      getModeratorsList: () => list.data.moderatorsList,
      addModeratorsCandidates: list.data.addModeratorsCandidates,
      removeModerator: list.data.removeModerator,
    }),
  }).getPublicAPI();
}
