/*
 * Holds what can be picked as the source of a share, as MobX-State-Tree models: the desktop's
 * screens and windows, a video file, and the tab that chooses between them. The desktop lists
 * arrive whole through one action, and views derive from them the source in force, which the type
 * guard checks before a capture is set up. The video model is wrapped so that the loading of a
 * file counts as an action in progress beside its url and playback.
 */
import { createDataModelWithProgress } from '@pelora/framework';
import { types } from 'mobx-state-tree';

import type { DesktopSource, ScreenShareSourcesState } from '../../../media-devices';
import type { DesktopSourceType } from '../../contracts';
import {
  ALLOWED_VIDEO_FILE_EXTENSIONS,
  DEFAULT_VIDEO_PLAYBACK,
  type DesktopCaptureSourceState,
  type ShareSourceTab,
  type VideoPlayback,
} from './values';

const DESKTOP_TYPES = ['screen', 'window'] as const;

export const ScreenSource = types
  .model('ScreenSource', { sources: types.frozen<ScreenShareSourcesState | undefined>() })
  .views((self) => ({
    getSelectedSourceId: () => self.sources?.selectedSourceId,
    getSources: (type: DesktopSourceType): DesktopSource[] =>
      self.sources?.[type === 'screen' ? 'entireScreens' : 'windows'] ?? [],
    hasSyncedSources: () => self.sources?.syncStatus === 'synced',
  }))
  .views((self) => ({
    /** A new object each time. */
    getSourceState(): DesktopCaptureSourceState | undefined {
      if (!self.sources) return undefined;
      const { prioritySourceId, selectedSourceId } = self.sources;
      // A priority source wins over the selected one. With priority w2 among the windows and s1
      // selected, the result is type window, sourceId w2 and isPrioritySource true; if w2 is in
      // neither list, type is undefined.
      const sourceId = prioritySourceId ?? selectedSourceId;
      const type = DESKTOP_TYPES.find((each) => self.getSources(each).some(({ id }) => id === sourceId));
      return { type, sourceId, isPrioritySource: prioritySourceId !== undefined };
    },
    hasNotSyncedSources: () => !self.hasSyncedSources(),
  }))
  .actions((self) => ({
    syncSources(sources: ScreenShareSourcesState) {
      self.sources = sources;
    },
  }));

/**
 * Narrows both fields at once, so a caller gets a type and an id without further checks; an id
 * that is no longer listed fails, having no type.
 */
export const hasAvailableSource = (
  state: DesktopCaptureSourceState,
): state is DesktopCaptureSourceState & { type: DesktopSourceType; sourceId: string } =>
  Boolean(state.sourceId && state.type);

const VideoSource = types
  .model('VideoSource', { sourceUrl: '', playback: types.frozen(DEFAULT_VIDEO_PLAYBACK) })
  .actions((self) => ({
    setSourceUrl(sourceUrl: string) {
      self.sourceUrl = sourceUrl;
    },
    setPlayback(playback: VideoPlayback) {
      self.playback = playback;
    },
  }));

/** The action in progress is the loading of the chosen file. */
export const VideoSourceWithProgress = createDataModelWithProgress(VideoSource)
  .views((self) => ({
    getAllowedFileExtensions: (): readonly string[] => ALLOWED_VIDEO_FILE_EXTENSIONS,
    getSourceUrl: () => self.data.sourceUrl,
    getPlayback: () => self.data.playback,
    // Muting leaves the stored volume alone: at volume 0.4 this gives 0 while muted and 0.4 again
    // afterwards.
    getEffectiveVolume: () => (self.data.playback.isMuted ? 0 : self.data.playback.volume),
    hasLoading: () => self.isActionInProgress,
    hasSource: () => self.data.sourceUrl !== '',
    hasPlaying: () => !self.data.playback.isPaused,
  }))
  .actions((self) => ({
    // Starts each file from the default playback and leaves the action in progress; whoever loads
    // the file has to end it.
    setSource(url: string) {
      self.data.setSourceUrl(url);
      self.data.setPlayback(DEFAULT_VIDEO_PLAYBACK);
      self.startAction();
    },
    clearSource() {
      this.setSource('');
      // setSource has just started an action, which must not stay in progress when there is no
      // file to load.
      self.endAction();
    },
  }));

export const SourceNavigation = types
  .model('SourceNavigation', { selectedSourceTab: types.frozen<ShareSourceTab>('desktop') })
  .views((self) => ({
    hasSourceTab: (tab: ShareSourceTab) => self.selectedSourceTab === tab,
    hasDesktopSourceTab: () => self.selectedSourceTab === 'desktop',
    hasVideoSourceTab: () => self.selectedSourceTab === 'video',
  }))
  .actions((self) => ({
    setSourceTab(tab: ShareSourceTab) {
      self.selectedSourceTab = tab;
    },
  }));
