/*
 * Creates the three stores behind the dialler and ties their lifetimes together. The object passes
 * itself to the history as environment, which is how entries reach contacts, address book and
 * current server. `getSnapshot` gives the form that the constructor accepts again as `stored`.
 */
import type { StoredCallHistoryItem } from '@pelora/sdk';
import { destroy, getSnapshot, type IAnyStateTreeNode } from 'mobx-state-tree';

import { type AddressBookStore, AddressBookStoreModel, type ContactsStore, ContactsStoreModel } from '../../contacts';
import { type CallHistoryStore, CallHistoryStoreModel } from './CallHistoryStore';
import type { Directories } from './directories';

type StoredItems = Readonly<Record<string, StoredCallHistoryItem>>;

/** The contacts, the address book, and the history that takes its names from both. */
export class DialerData implements Directories {
  readonly contacts: ContactsStore;
  readonly addressBook: AddressBookStore;
  readonly callHistory: CallHistoryStore;
  readonly #stores: IAnyStateTreeNode[] = [];

  constructor(
    readonly getServerUrl: () => string | undefined,
    stored?: { callHistory?: { _items?: StoredItems } },
  ) {
    // If one store can't be created, those already made are destroyed before the error goes on to
    // the caller.
    try {
      this.contacts = this.#own(ContactsStoreModel.create());
      this.addressBook = this.#own(AddressBookStoreModel.create());
      // Comes last because the history reads the other two through `this`.
      this.callHistory = this.#own(CallHistoryStoreModel.create({ _items: stored?.callHistory?._items }, this));
    } catch (error) {
      this.destroy();
      throw error;
    }
  }

  get isSyncedContacts(): boolean {
    return this.contacts.isSynced && this.addressBook.isSynced;
  }

  /** Only the history is kept in the preferences; the stored form has an empty place for the other two. */
  getSnapshot() {
    // Goes through `items`, not `_items`, so entries beyond the newest 200 are dropped here.
    const _items: StoredItems = Object.fromEntries(this.callHistory.items.map((item) => [item.id, getSnapshot(item)]));
    return { contacts: {}, addressBook: {}, callHistory: { _items } };
  }

  destroy(): void {
    // `splice` empties the list, so a second call does nothing. In reverse order the history goes
    // before the stores that it reads.
    for (const store of this.#stores.splice(0).toReversed()) destroy(store);
  }

  #own<Store extends IAnyStateTreeNode>(store: Store): Store {
    this.#stores.push(store);
    return store;
  }
}
