/*
 * Keeps a paginated model filled from a server operation. A run starts a first sync and then
 * watches the model: a changed search restarts the sync after a pause, and isLoadingMore turning
 * true asks for further pages. Both paths go through loadPage, share the page index, the search
 * text and the buffer, and hand the items to the model in commit once enough have come. A failed
 * sync is retried with the base class's counter and timer; a failed load-more is reported at once.
 */
import type { AbortableRequest } from '@pelora/async';
import { TimeoutRequester } from '@pelora/timeout-requester';
import { reaction } from 'mobx';

import { DEFAULT_PAGE_LIMIT, DEFAULT_PAGE_MIN_SIZE, DEFAULT_SEARCH_DEBOUNCE_MS, FIRST_PAGE_INDEX } from '../defaults';
import { reactOnTrue } from '../observing/reactOnTrue';
import { RelevantRequester } from '../operations/RelevantRequester';
import { isRequestNotActualError } from '../operations/requestNotActualError';
import { RetryReaction, type RetryReactionOptions } from './RetryReaction';

export type PageRequest = { offset: number; limit: number; search: string };
export type Page<Item> = { data: Item[]; isNextPageAvailable: boolean };

/** The model is a paginated data model; the store factory maps the generic names to its own operations. */
export type PaginationSyncContext = {
  instance: {
    readonly trimmedSearchQuery: string;
    readonly isLoadingMore: boolean;
    readonly isSyncError: boolean;
    reset(): void;
    setSyncInProgress(): void;
    setSyncRetry(): void;
    setSyncError(error: unknown): void;
    setSynced(): void;
    setLoadedMore(): void;
    setLoadMoreError(error: unknown): void;
    /**
     * The items are typed never so that a model whose fill takes any item type fits; commit casts
     * its buffer to match.
     */
    fill(items: never, isNextPageAvailable: boolean, appliedSearch: string): void;
  };
  dependencies: {
    serverApi: {
      /** Not needed by a subclass that has its own `callServerApi`. */
      getData?(request: PageRequest): AbortableRequest<Page<unknown>>;
      hasAbortedError(error: unknown): boolean;
    };
    coreApi: { hideAllNotifications(): void; showFailedNotifications(error: unknown): void };
  };
};
type ItemOf<Context extends PaginationSyncContext> =
  NonNullable<Context['dependencies']['serverApi']['getData']> extends (
    request: PageRequest,
  ) => AbortableRequest<Page<infer Item>>
    ? Item
    : never;

export type PaginationSyncOptions = RetryReactionOptions & {
  /** Items asked for at a time. */
  limit?: number;
  /** Goes on with further pages until so many new items have come. */
  minSize?: number;
  searchDebounceMs?: number;
};

type PageHandlers<Item> = { onPage(page: Page<Item>): void; onError(error: unknown): void };

/**
 * Loads a list page by page: at the start, after each change of the search text, and when the screen moves the model into
 * "load more". The model gets only the items that are new to it.
 */
export class PaginationSyncReaction<
  Context extends PaginationSyncContext,
  Item = ItemOf<Context>,
> extends RetryReaction<Context> {
  private page = FIRST_PAGE_INDEX;
  private activeSearch = '';
  private buffer: Item[] = [];
  private readonly limit: number;
  private readonly minSize: number;
  private readonly searchDebounceMs: number;
  /**
   * The arrow puts off the call until a request is made, so it uses a subclass's callServerApi and
   * the page and search of that moment.
   */
  private readonly requester = new RelevantRequester(() => this.callServerApi());
  private readonly runRelevance = this.createOperationRelevance();

  constructor(
    context: Context,
    {
      limit = DEFAULT_PAGE_LIMIT,
      minSize = DEFAULT_PAGE_MIN_SIZE,
      searchDebounceMs = DEFAULT_SEARCH_DEBOUNCE_MS,
      ...retryOptions
    }: PaginationSyncOptions = {},
  ) {
    super(context, retryOptions);
    this.limit = limit;
    this.minSize = minSize;
    this.searchDebounceMs = searchDebounceMs;
  }

  protected run(): () => void {
    this.startSync();
    const searchDelay = new TimeoutRequester();
    // The reaction stays silent about the value it starts with, which is why startSync is called
    // directly above.
    const stopWatchingSearch = reaction(
      () => this.instance.trimmedSearchQuery,
      () => searchDelay.request(() => this.reloadForSearch(), this.searchDebounceMs),
    );
    const stopWatchingLoadMore = reactOnTrue(
      () => this.instance.isLoadingMore,
      () => this.startLoadMore(),
    );
    return () => {
      this.debug('Aborted sync with pagination');
      searchDelay.cancelRequest();
      this.cancelSync();
      stopWatchingSearch();
      stopWatchingLoadMore();
    };
  }

  /** For subclasses that ask another operation. */
  protected callServerApi(): AbortableRequest<Page<Item>> {
    return this.dependencies.serverApi.getData!(this.getRequestParameters()) as AbortableRequest<Page<Item>>;
  }

  protected getRequestParameters(): PageRequest {
    // The offset counts items, not pages: page 2 with a limit of 20 gives 40.
    return { offset: this.page * this.limit, limit: this.limit, search: this.activeSearch };
  }

  /** What the running load has gathered so far. */
  protected getBuffer(): readonly Item[] {
    return this.buffer;
  }

  private startSync(): void {
    this.cancelSync();
    // Fixed for the whole load: the model's query may change during the search pause, but later
    // pages and the commit must belong to the same search.
    this.activeSearch = this.instance.trimmedSearchQuery;
    this.instance.reset();
    this.page = FIRST_PAGE_INDEX;
    this.buffer = [];
    this.instance.setSyncInProgress();
    this.loadSyncPage();
  }

  private cancelSync(): void {
    this.cancelRetryRequest();
    this.resetRetryCounter();
    this.requester.abort();
  }

  private reloadForSearch(): void {
    // Typing a letter and deleting it within the pause ends at the search already loaded, so
    // nothing is reloaded, unless that sync had failed.
    const isUpToDate = this.instance.trimmedSearchQuery === this.activeSearch && !this.instance.isSyncError;
    if (!isUpToDate) this.startSync();
  }

  private loadSyncPage(): void {
    void this.loadPage({
      onPage: (page) => {
        // Each page that arrives renews the retries, so only failures in a row count.
        this.resetRetryCounter();
        if (this.addToBuffer(page)) this.loadSyncPage();
        else {
          this.commit(page);
          this.instance.setSynced();
          this.debug('synced');
        }
      },
      onError: (error) => {
        this.debug('sync error:', error);
        // With maxRetryCount 2, the first and second failures raise the counter to 1 and 2 and
        // plan a retry; the third finds 2 >= 2 and is final.
        if (this.hasMaxedRetryCounter()) {
          this.instance.setSyncError(error);
          this.resetRetryCounter();
          return;
        }
        this.instance.setSyncRetry();
        this.incrementRetryCounter();
        // The page index moves on only after a page has come, so the retry of a failed request
        // asks for the same page and keeps what the buffer holds.
        this.requestRetry(() => this.loadSyncPage());
      },
    });
  }

  private startLoadMore(): void {
    this.requester.abort();
    this.loadMorePage();
  }

  private loadMorePage(): void {
    void this.loadPage({
      onPage: (page) => {
        if (this.addToBuffer(page)) this.loadMorePage();
        else {
          this.commit(page);
          this.instance.setLoadedMore();
          this.debug('loaded more');
        }
      },
      onError: (error) => {
        this.debug('load more error:', error);
        this.instance.setLoadMoreError(error);
        this.dependencies.coreApi.showFailedNotifications(error);
      },
    });
  }

  private async loadPage({ onPage, onError }: PageHandlers<Item>): Promise<void> {
    // Taken before the wait and compared after it: a page or an error that arrives once the run is
    // over must not touch the model.
    const runId = this.runRelevance.getCurrentOperationId();
    try {
      this.dependencies.coreApi.hideAllNotifications();
      const page = await this.requester.request();
      // An error thrown by onPage, for instance from the model's fill, also ends in onError.
      if (this.runRelevance.hasCurrent(runId)) onPage(page);
    } catch (error) {
      const isDropped =
        !this.runRelevance.hasCurrent(runId) ||
        isRequestNotActualError(error) ||
        this.dependencies.serverApi.hasAbortedError(error);
      if (!isDropped) onError(error);
    }
  }

  /** Tells whether another page is needed. */
  private addToBuffer({ data, isNextPageAvailable }: Page<Item>): boolean {
    this.buffer.push(...data);
    this.page += 1;
    // With a minSize of 30 and pages of 20, the first page leaves 20 items and asks for another;
    // the second makes 40 and ends the load. Without a next page the load ends however few there
    // are.
    return this.buffer.length < this.minSize && isNextPageAvailable;
  }

  private commit({ isNextPageAvailable }: Page<Item>): void {
    this.instance.fill(this.buffer as never, isNextPageAvailable, this.activeSearch);
    // Only now: what a failed fill didn't take comes with the next page.
    this.buffer = [];
  }
}
