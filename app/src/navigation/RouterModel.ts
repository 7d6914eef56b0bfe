import { reaction } from 'mobx';
import { addDisposer, type Instance, types } from 'mobx-state-tree';

import type { Location, MemoryHistory } from './MemoryHistory';

/** The current location of a history, for whoever observes it. Without a history it goes nowhere. */
export const RouterModel = types
  .model('Router', { location: types.maybe(types.frozen<Location>()) })
  .volatile((): { history: MemoryHistory | undefined } => ({ history: undefined }))
  .views((self) => {
    const getFirstEntry = () => self.history?.entries[0];
    const getLastEntry = () => self.history?.entries.at(-1);
    // By path: going back to where one is would be no way back for the user.
    const isAt = (entry?: Location) => !entry || entry.pathname === self.location?.pathname;
    return {
      getFirstEntry,
      getLastEntry,
      get isNotExistPrevious() {
        return isAt(getFirstEntry());
      },
      get isNotExistForward() {
        return isAt(getLastEntry());
      },
    };
  })
  .actions((self) => ({
    updateLocation(location: Location) {
      self.location = location;
    },
    setHistory(history: MemoryHistory) {
      self.history = history;
      self.location = history.location;
    },
    push: (path: string) => self.history?.push(path),
    go: (steps: number) => self.history?.go(steps),
    goBack: () => self.history?.goBack(),
    goForward: () => self.history?.goForward(),
    /** Returns to the first entry and forgets all others. */
    goHome: () => self.history?.clear(),
  }));

export type Router = Instance<typeof RouterModel>;

/** Keeps the two at the same location, whichever moves. By default until the router is destroyed. */
export function bindHistoryToRouter(
  history: MemoryHistory,
  router: Router,
  own: (disposer: () => void) => unknown = (disposer) => addDisposer(router, disposer),
): MemoryHistory {
  router.setHistory(history);
  own(
    history.listen((location) => {
      if (location.key !== router.location?.key) router.updateLocation(location);
    }),
  );
  own(
    reaction(
      () => router.location,
      (location) => {
        if (location && location.key !== history.location.key) history.replace({ ...location });
      },
    ),
  );
  return history;
}
