import { when } from 'mobx';

import { ReactionDisposers } from '../store/ReactionDisposers';

/** Calls `onSynced` the first time that a form is synced, and keeps what it returns until the form's end. */
export class SyncedFieldsSubscriber<Fields> extends ReactionDisposers {
  constructor(
    private readonly form: { readonly isSynced: boolean; readonly fields: Fields },
    private readonly onSynced: (fields: Fields) => () => void,
  ) {
    super();
  }

  subscribe(): void {
    this.unsubscribe();
    this.addDisposer(
      when(
        () => this.form.isSynced,
        () => void this.addDisposer(this.onSynced(this.form.fields)),
      ),
    );
  }
}
