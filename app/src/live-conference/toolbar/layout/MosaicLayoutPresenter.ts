/*
 * Shows the store's separate lecturer and mosaic states as one selected and one loading layout,
 * and turns a choice into a store action. A choice goes through the core API's question first; the
 * action then runs on its own and its outcome comes back through the store.
 */
import { createDebugLogger } from '@pelora/features';
import { PropsViewBuilder } from '@pelora/framework';

import type { MosaicLayoutStore } from './createMosaicLayoutStore';
import type { MosaicLayoutCoreApi } from './ports';

/** "auto" stands for every layout that the client doesn't offer. */
export type MosaicLayoutKind = 'autoFocus' | 'autoEqual' | 'lecturer' | 'auto';
export type OfferedLayout = Exclude<MosaicLayoutKind, 'auto'>;

const debug = createDebugLogger('MosaicLayout');

export class MosaicLayoutPresenter extends PropsViewBuilder<MosaicLayoutStore> {
  private readonly coreApi: MosaicLayoutCoreApi;

  constructor({ store, coreApi }: { store: MosaicLayoutStore; coreApi: MosaicLayoutCoreApi }) {
    super({ store });
    this.coreApi = coreApi;
  }

  createPropsView() {
    return {
      getSelectedLayout: () => this.getSelectedLayout(),
      getLoadingLayout: () => this.getLoadingLayout(),
      /** Asks the user first. Resolves once the question is answered, whichever way. */
      chooseLayout: (layout: OfferedLayout) => this.chooseLayout(layout),
    };
  }

  private getSelectedLayout(): MosaicLayoutKind {
    const { state } = this.store;
    // The lecturer mode lies over a mosaic that stays set, so it is asked first: with mosaic '105'
    // and the mode on, the answer is 'lecturer', not 'autoEqual'.
    if (state.hasLecturer()) return 'lecturer';
    if (state.hasAutoFocus()) return 'autoFocus';
    return state.hasAutoEqual() ? 'autoEqual' : 'auto';
  }

  private getLoadingLayout(): OfferedLayout | undefined {
    const { state } = this.store;
    // Also true while the lecturer mode is being switched off.
    if (state.hasLoadingLecturer()) return 'lecturer';
    if (state.hasLoadingAutoFocus()) return 'autoFocus';
    return state.hasLoadingAutoEqual() ? 'autoEqual' : undefined;
  }

  private async chooseLayout(layout: OfferedLayout): Promise<void> {
    const actions = this.store.executableActions;
    // Read before the question, so the answer can't change which action runs. Choosing the
    // selected mosaic again still asks but sends nothing, while choosing 'lecturer' again ends the
    // mode.
    const wasSelected = layout === this.getSelectedLayout();
    const action = {
      autoFocus: wasSelected ? undefined : actions.setAutoFocusAfterUnsetLecture,
      autoEqual: wasSelected ? undefined : actions.setAutoEqualAfterUnsetLecture,
      lecturer: wasSelected ? actions.unsetLecturerIfLecturer : actions.setLecturer,
    }[layout];
    try {
      await this.coreApi.showChangeLayoutConfirmation();
      // This throws when the toolbar has gone while the question was open.
      action?.execute();
    } catch (error) {
      // A declined question ends here too, so callers get no rejection.
      debug('error ', error);
    }
  }
}
