/*
 * Watches the selected source and, while it is a PowerPoint window, polls the windows for one
 * whose bracketed document matches its title. The watch starts and stops the following, and each
 * list received from the poller is searched and the result passed to `onChange`, undefined when
 * nothing matches. Subscribing anew ends the former watch and its polling first.
 */
import { watchReaction } from '@pelora/framework';
import { getSubstringInsideSquareBrackets } from '@pelora/utils';

import type { DesktopSource } from '../../media-devices';
import type { DesktopSourceType } from '../contracts';
import type { SourcesDesktopRequester } from './SourcesDesktopRequester';

export const WINDOW_SOURCE_TYPES: DesktopSourceType[] = ['window'];

type Options = {
  getSelectedSource(): DesktopSource | undefined;
  onChange(found: { powerPointSource: DesktopSource | undefined }): void;
};

const isPowerPointName = (name: string) => name.toLowerCase().includes('powerpoint');

/** A slide show names its document in square brackets. */
function findPowerPointSource(sources: DesktopSource[], selectedName: string): DesktopSource | undefined {
  return sources.find(({ name }) => {
    const document = getSubstringInsideSquareBrackets(name);
    // For a selected "Budget.pptx - PowerPoint", a window "PowerPoint Slide Show - [Budget.pptx]"
    // matches, since the bracketed "Budget.pptx" occurs in the selected title. The selected window
    // itself is ruled out by its name.
    return name !== selectedName && isPowerPointName(name) && document !== undefined && selectedName.includes(document);
  });
}

/** While the window of a presentation is chosen, looks out for the window of its slide show. */
export class PowerPointSourceFollower {
  private stopWatching: (() => void) | undefined;
  /**
   * Set only while following, so it also tells whether the poller has been started from here.
   */
  private listener: ((sources: DesktopSource[]) => void) | undefined;

  constructor(private readonly windowPoller: SourcesDesktopRequester) {}

  subscribe({ getSelectedSource, onChange }: Options): void {
    this.unsubscribe();
    const getPresentationWindow = () => {
      const source = getSelectedSource();
      const isFollowed = source && !source.isEntireScreen && isPowerPointName(source.name);
      return isFollowed ? { id: source.id, name: source.name } : undefined;
    };
    const follow = (selected: { name: string } | undefined) => {
      this.stopFollowing();
      if (!selected) return;
      this.listener = (sources) => onChange({ powerPointSource: findPowerPointSource(sources, selected.name) });
      this.windowPoller.on('received', this.listener);
      this.windowPoller.startRequestSources();
    };
    // The getter builds a new object on each run, so a shallow comparison is needed to keep an
    // unchanged id and name from restarting the polling. Firing at once covers a presentation that
    // is already selected.
    this.stopWatching = watchReaction(getPresentationWindow, follow, { compare: 'shallow', fireImmediately: true });
  }

  refreshSelectedWindow(): void {
    if (this.listener) this.windowPoller.forceUpdateSources();
  }

  unsubscribe(): void {
    this.stopFollowing();
    this.stopWatching?.();
    this.stopWatching = undefined;
  }

  private stopFollowing(): void {
    if (!this.listener) return;
    this.windowPoller.off('received', this.listener);
    this.listener = undefined;
    this.windowPoller.stopRequestSources();
  }
}
