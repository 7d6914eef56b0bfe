/*
 * Reads a chosen file, checks its content and merges it into the contacts store. The content is
 * applied to a throwaway copy first and to the real store after that has succeeded, so whatever
 * the store's own rules refuse is refused before the user's data is touched. A ContactsFileError
 * leads to the message about the file, and other failures go to showContactsError.
 */
import { createDebugLogger } from '@pelora/features';
import { runInAction } from 'mobx';
import { destroy, getSnapshot, isAlive } from 'mobx-state-tree';

import type { Notificator } from '../../shared';
import { toFailureRecord, showContactsError } from '../showContactsError';
import { type ContactsStore, ContactsStoreModel } from '../store/ContactsStore';
import { type ContactsFile, ContactsFileError, parseContactsFile } from './contactsFile';

const debug = createDebugLogger('ImportExportContactsAction');

/** As one change, so that the list is saved once and before the groups. Each group is made as the user would make it. */
function apply(store: ContactsStore, { contacts, groups = [] }: ContactsFile): void {
  runInAction(() => {
    store.addContacts(contacts);
    for (const group of groups) store.createNewGroup(group.name, { uuid: group.uuid, contacts: group.contacts });
  });
}

function tryOnCopy(store: ContactsStore, content: ContactsFile): void {
  const { items, groups } = getSnapshot(store);
  const copy = ContactsStoreModel.create({ items, groups });
  try {
    apply(copy, content);
    // Groups may be added without an error and still cost the store its favourite group, so this
    // is compared afterwards. A store that had none to begin with passes.
    if (store.favoriteGroup && !copy.favoriteGroup) throw new Error('A group would replace the favourites');
  } catch (error) {
    // Whatever goes wrong on the copy counts as a fault of the file, with the first error kept as
    // the cause.
    throw new ContactsFileError(error);
  } finally {
    destroy(copy);
  }
}

/** An import adds and overwrites, and deletes nothing. One that fails tells the user, and changes nothing. */
export function createContactsImporter(contactsStore: ContactsStore, notificator: Pick<Notificator, 'contacts'>) {
  const { errors } = notificator.contacts;
  let isDestroyed = false;
  const hasGone = () => isDestroyed || !isAlive(contactsStore);

  return {
    async importFile(file: Pick<Blob, 'text'>): Promise<void> {
      if (hasGone()) return;
      void errors.hideAll();
      try {
        const text = await file.text().catch((cause: unknown) => {
          throw new Error('file reading has failed', { cause });
        });
        // The importer or the store may have gone while the file was being read. Nothing is
        // awaited from here to the last apply, so the state tested on the copy is the state that
        // gets changed.
        if (hasGone()) return;
        const content = parseContactsFile(text);
        // A plain Error, so it does not blame the file. It comes after parsing, and a bad file is
        // thus reported as such even before the contacts are synced.
        if (!contactsStore.isSynced) throw new Error('Contacts are not synced');
        tryOnCopy(contactsStore, content);
        apply(contactsStore, content);
      } catch (error) {
        debug('import: error', toFailureRecord(error));
        if (hasGone()) return;
        if (error instanceof ContactsFileError) void errors.contactsImportFileError.show();
        else showContactsError(notificator, error);
      }
    },
    destroy() {
      isDestroyed = true;
    },
  };
}
