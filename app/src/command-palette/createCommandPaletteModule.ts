/*
 * Keeps the palette's open state and query in a small MobX-State-Tree model and wraps it in a
 * store with actions and getters. The commands, the locale and the availability come from coreApi,
 * and the results are derived from them and the query. A selection goes back to coreApi as an id,
 * never as a command object.
 */
import { actionOf, reactionOf, reactOnTrue, Store } from '@pelora/framework';
import { computed } from 'mobx';
import { type Instance, types } from 'mobx-state-tree';

import type { PaletteCoreApi } from './contracts';
import { groupRankedCommands, rankCommands } from './ranking';

const PaletteModel = types.model('CommandPalette', { isOpen: false, query: '' }).actions((self) => ({
  setOpen(isOpen: boolean) {
    self.isOpen = isOpen;
    // Cleared on opening and on closing alike, so each opening starts with the full list.
    self.query = '';
  },
  setQuery(query: string) {
    self.query = query;
  },
}));

type Context = { instance: Instance<typeof PaletteModel> };
export type CommandPaletteStore = ReturnType<typeof createCommandPaletteModule>;

export function createCommandPaletteModule({ coreApi }: { coreApi: PaletteCoreApi }) {
  // Looks in the current list, so an id that was shown earlier but has since dropped out fails.
  const hasCommand = (id: string) => coreApi.getCommands().some((command) => command.id === id && command.available);
  return new Store(() => PaletteModel.create(), {
    executableActionFactories: {
      open: actionOf<Context>(
        ({ instance }) => instance.setOpen(true),
        ({ instance }) => !instance.isOpen && coreApi.getIsAvailable(),
      ),
      close: actionOf<Context>(({ instance }) => instance.setOpen(false)),
      search: actionOf<Context, string>(
        ({ instance }, query) => instance.setQuery(query),
        ({ instance }) => instance.isOpen,
      ),
      select: actionOf<Context, string>(
        ({ instance }, id) => {
          // The palette is closed and its query cleared before the command does its work.
          instance.setOpen(false);
          coreApi.selectCommand(id);
        },
        ({ instance }, id) => instance.isOpen && coreApi.getIsAvailable() && hasCommand(id),
      ),
    },
    reactions: [
      reactionOf(({ instance }: Context) =>
        reactOnTrue(
          () => !coreApi.getIsAvailable(),
          () => instance.setOpen(false),
        ),
      ),
    ],
    instanceToPublicAPI: (instance) => {
      // While observed, the ranking is reused until the commands, the query or the locale change,
      // and both result getters share it.
      const ranked = computed(() => rankCommands(coreApi.getCommands(), instance.query, coreApi.getLocale()));
      return {
        getIsOpen: () => instance.isOpen,
        getQuery: () => instance.query,
        getIsAvailable: () => coreApi.getIsAvailable(),
        getResults: () => Object.freeze(ranked.get().map(({ command }) => command)),
        getResultSections: () => groupRankedCommands(ranked.get()),
      };
    },
  }).getPublicAPI();
}
