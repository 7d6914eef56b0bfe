import { types } from 'mobx-state-tree';

import type { DesktopSource, ScreenShareSourcesState } from '../contracts';
import { toShareResolution } from '../devices/resolutions';
import { ShareResolutionModel } from './MediaShareSettingsModel';

type SourcesSyncStatus = ScreenShareSourcesState['syncStatus'];

/** The screens and windows that could be shared, and the one that the user has selected. */
export const ScreenShareFormModel = ShareResolutionModel.named('ScreenShareFormModel')
  .props({
    sources: types.frozen<readonly DesktopSource[]>([]),
    sourceId: types.maybe(types.string),
    /** Is captured in place of the selected one: the slide show of a selected presentation. */
    prioritySourceId: types.maybe(types.string),
    statusSyncSources: types.frozen<SourcesSyncStatus>('not-synced'),
  })
  .views((self) => ({
    get screenShareSourcesState(): ScreenShareSourcesState {
      return {
        entireScreens: self.sources.filter(({ isEntireScreen }) => isEntireScreen),
        windows: self.sources.filter(({ isEntireScreen }) => !isEntireScreen),
        selectedSourceId: self.sourceId,
        prioritySourceId: self.prioritySourceId,
        resolution: toShareResolution(self.resolution),
        syncStatus: self.statusSyncSources,
      };
    },
  }))
  .actions((self) => {
    const ifListed = (id: string | undefined) => self.sources.find((source) => source.id === id)?.id;

    return {
      /** A selection lasts as long as its source is listed. Of two sources with one id the later counts. */
      setSources(sources: readonly DesktopSource[]) {
        self.sources = [...new Map(sources.map((source) => [source.id, { ...source }])).values()];
        self.sourceId = ifListed(self.sourceId);
        self.prioritySourceId = ifListed(self.prioritySourceId);
      },
      setSyncStatus(status: SourcesSyncStatus) {
        self.statusSyncSources = status;
      },
      selectSource(id: string | undefined) {
        self.prioritySourceId = undefined;
        self.sourceId = ifListed(id);
      },
      setPrioritySource(source: DesktopSource | undefined) {
        if (source) this.setSources([...self.sources, source]);
        self.prioritySourceId = source?.id;
      },
    };
  });
