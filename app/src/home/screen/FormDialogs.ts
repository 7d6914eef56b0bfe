import { OfferRequestEmitter } from '@pelora/framework';
import { action, observable } from 'mobx';

import type { ConferenceEntry } from '../contracts';

export type FormDialog = { kind: 'create' } | { kind: 'editor' | 'settings'; conference: ConferenceEntry };

/**
 * Which conference form is open. It is kept above the columns, since what has been typed must outlast a failed poll and
 * a lost connection.
 */
export class FormDialogs {
  readonly #shown = observable.box<FormDialog | undefined>(undefined, { deep: false });
  #isUnsaved = false;
  /** The form of a listed conference has closed itself, and may have changed that conference. */
  readonly edited = new OfferRequestEmitter();

  get shown(): FormDialog | undefined {
    return this.#shown.get();
  }

  get selectedConference(): ConferenceEntry | undefined {
    const { shown } = this;
    return shown && 'conference' in shown ? shown.conference : undefined;
  }

  readonly show = action((dialog: FormDialog | undefined) => {
    this.#isUnsaved = false;
    this.#shown.set(dialog);
  });

  readonly setUnsaved = (isUnsaved: boolean): void => {
    this.#isUnsaved = isUnsaved;
  };

  /** A request of a dialog that has gone may end late: it closes no other one. */
  close(dialog: FormDialog): void {
    if (dialog === this.shown) this.show(undefined);
    if (dialog.kind !== 'create') this.edited.offerRequest();
  }

  closeUnlessUnsaved(): void {
    if (!this.#isUnsaved) this.show(undefined);
  }
}
