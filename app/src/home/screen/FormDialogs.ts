import { OfferRequestEmitter } from '@pelora/framework';
import { action, observable } from 'mobx';

import type { ConferenceEntry } from '../contracts';

export type FormDialog = { kind: 'create' } | { kind: 'editor' | 'settings'; conference: ConferenceEntry };

/**
 * Which conference form is open. It is kept above the home screen, since what has been typed must outlast a failed poll, a
 * lost connection and a call.
 */
export class FormDialogs {
  readonly #shown = observable.box<FormDialog | undefined>(undefined, { deep: false });
  readonly #created = observable.box<string | undefined>(undefined);
  #isUnsaved = false;
  /** The form of a listed conference has closed itself, and may have changed that conference. */
  readonly edited = new OfferRequestEmitter();

  get shown(): FormDialog | undefined {
    return this.#shown.get();
  }

  /** The number of a new conference that the user is still to be shown in the list. */
  get created(): string | undefined {
    return this.#created.get();
  }

  get selectedConference(): ConferenceEntry | undefined {
    const { shown } = this;
    return shown && 'conference' in shown ? shown.conference : undefined;
  }

  readonly show = action((dialog: FormDialog | undefined) => {
    this.#isUnsaved = false;
    this.#shown.set(dialog);
  });

  readonly setCreated = action((conference: string | undefined) => {
    this.#created.set(conference);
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
