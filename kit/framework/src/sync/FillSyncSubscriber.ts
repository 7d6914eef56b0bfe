import type { IAnyStateTreeNode } from 'mobx-state-tree';

import { ReactionDisposers } from '../store/ReactionDisposers';
import { treeEventFilters } from '../tree/treeEventFilters';

type Loadable = IAnyStateTreeNode & { readonly isLoading: boolean; setSynced(): void };

/** Data that arrives while a model is loading makes it synced; data that is pushed later changes no status. */
export class FillSyncSubscriber extends ReactionDisposers {
  constructor(private readonly instance: Loadable) {
    super();
  }

  subscribe(): void {
    this.unsubscribe();
    const handleFill = () => {
      if (this.instance.isLoading) this.instance.setSynced();
    };
    this.addDisposer(treeEventFilters.onAction(this.instance, handleFill, { actionName: 'fill', isAttachAfter: true }));
  }
}
