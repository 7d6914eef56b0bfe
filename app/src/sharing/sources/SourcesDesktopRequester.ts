/*
 * Polls the shell at an interval and turns its answers into events. Timed, single and forced
 * requests share one path: ask the shell, discard the answer if it has been overtaken, then update
 * the collection, whose callback emits "received". A flag marks that listeners still need a full
 * list, after a start, a stop or a failure. Starting subscribes to the load of the processor, and
 * stopping undoes this and empties the collection.
 */
import { createFeatureLogger } from '@pelora/features';
import { OperationRelevance } from '@pelora/framework';
import { createIntervalRequester } from '@pelora/timeout-requester';

import type { DesktopSource } from '../../media-devices';
import type { DesktopCapture, DesktopSourceType, ThumbnailSize } from '../contracts';
import { DesktopSourcesCollection, type UpdateOptions } from './DesktopSourcesCollection';

const DEFAULT_REQUEST_SOURCES_INTERVAL = 3000;
const DEFAULT_LOST_SOURCE_DELAY = 10_000;
/**
 * Zero by zero asks for no pictures.
 */
const MINIMAL_THUMBNAIL_SIZE = { height: 0, width: 0 };

export type SourcesRequesterParams = Pick<DesktopCapture, 'getSources' | 'subscribeHighLoad'> & {
  types: DesktopSourceType[];
  thumbnailSize: ThumbnailSize;
  /** Asked for while the processor is busy. */
  minimalThumbnailSize?: ThumbnailSize;
  lostSourceDelay?: number;
  requestInterval?: number;
};
type Events = { started: void; received: DesktopSource[]; stopped: void };
/**
 * Sets hold a listener once however often it is added, and removal needs the same function.
 */
type Listeners = { [Name in keyof Events]: Set<(value: Events[Name]) => void> };

const log = createFeatureLogger('SourcesDesktopRequester');

/** Polls the shell for screens and windows. "received" comes with the first answer, and then when a source comes or goes. */
export class SourcesDesktopRequester {
  private readonly events: Listeners = { started: new Set(), received: new Set(), stopped: new Set() };
  private readonly relevance = new OperationRelevance();
  private readonly sources: DesktopSourcesCollection;
  private readonly requesterUpdateSources;
  private types: DesktopSourceType[];
  /**
   * True until an answer succeeds after a start, a stop or a failure; the next answer is then
   * announced even if unchanged.
   */
  private needsSync = true;
  private isHighLoad = false;
  private unsubscribeHighLoad: (() => void) | undefined;

  constructor(private readonly params: SourcesRequesterParams) {
    this.types = params.types;
    this.sources = new DesktopSourcesCollection(params.lostSourceDelay ?? DEFAULT_LOST_SOURCE_DELAY, (sources) => {
      // The collection's timer can also publish after a failed request. Such a list is held back
      // while listeners count as out of sync, and the next good answer brings them up to date.
      if (!this.needsSync) this.emit('received', sources);
    });
    this.requesterUpdateSources = createIntervalRequester({
      request: () => this.requestSources({ isForceUpdate: false }),
      requestInterval: params.requestInterval ?? DEFAULT_REQUEST_SOURCES_INTERVAL,
      isDontStopOnFail: true,
      onFail: (error) => log('error', error),
    });
  }

  on<Name extends keyof Events>(event: Name, listener: (value: Events[Name]) => void): void {
    this.events[event].add(listener);
  }

  off<Name extends keyof Events>(event: Name, listener: (value: Events[Name]) => void): void {
    this.events[event].delete(listener);
  }

  startRequestSources(): void {
    log('startRequestSources');
    // A second start without a stop would otherwise leave the former subscription in place.
    this.unsubscribeHighLoad?.();
    this.unsubscribeHighLoad = this.params.subscribeHighLoad((isHighLoad) => (this.isHighLoad = isHighLoad));
    this.needsSync = true;
    // Emitted before the polling starts, so listeners hear of the start ahead of its first answer.
    this.emit('started', undefined);
    this.requesterUpdateSources.start();
  }

  stopRequestSources(): void {
    log('stopRequestSources');
    // Makes requests still under way stale, so their late answers or errors emit nothing after
    // "stopped".
    this.relevance.cancelOperations();
    // With the subscription gone, nothing would report the end of a high load, so the next start
    // begins from normal.
    this.isHighLoad = false;
    this.unsubscribeHighLoad?.();
    this.unsubscribeHighLoad = undefined;
    this.requesterUpdateSources.stop();
    this.sources.clear();
    this.needsSync = true;
    this.emit('stopped', undefined);
  }

  /** Gives nothing when a newer request or a stop has overtaken it. */
  async requestSources({ isForceUpdate, notifyIfUnchanged }: UpdateOptions): Promise<DesktopSource[] | undefined> {
    const id = this.relevance.startOperation();
    try {
      const sources = await this.askShell();
      if (!this.relevance.hasCurrent(id)) return undefined;
      // Titles and pictures of the user's windows stay out of the log.
      log('sources', sources.length);
      const mustNotify = this.needsSync || notifyIfUnchanged;
      // Must be cleared before the update, which publishes synchronously through the callback that
      // checks this flag.
      this.needsSync = false;
      this.sources.update(sources, { isForceUpdate, notifyIfUnchanged: mustNotify });
      return sources;
    } catch (error) {
      // The failure of an overtaken request is swallowed, as it says nothing about the newer one.
      if (!this.relevance.hasCurrent(id)) return undefined;
      this.needsSync = true;
      // Here "stopped" means out of sync: the interval goes on, and a later "received" can follow
      // with no "started" between.
      this.emit('stopped', undefined);
      throw error;
    }
  }

  forceUpdateSources(): void {
    // No caller awaits this request, so its error is caught here to avoid an unhandled rejection.
    this.requestSources({ isForceUpdate: true }).catch((error: unknown) => log('error', error));
  }

  replaceTypes(types: DesktopSourceType[]): void {
    this.types = types;
  }

  private async askShell(): Promise<DesktopSource[]> {
    const { types, params } = this;
    // No types means an empty list without asking the shell. It still counts as an answer, so it
    // can be announced and sources already listed become lost.
    if (types.length === 0) return [];
    const { thumbnailSize, minimalThumbnailSize = MINIMAL_THUMBNAIL_SIZE } = params;
    const listed = await params.getSources({
      types,
      thumbnailSize: this.isHighLoad ? minimalThumbnailSize : thumbnailSize,
    });
    // Whether it is a whole screen is read from the id: "screen:0:0" gives true, "window:12:0"
    // gives false.
    return listed.map(({ id, name, thumbnailDataURL }) => ({
      id,
      name,
      thumbnailDataURL,
      isEntireScreen: id.toLowerCase().includes('screen'),
    }));
  }

  private emit<Name extends keyof Events>(event: Name, value: Events[Name]): void {
    for (const listener of this.events[event]) listener(value);
  }
}
