/*
 * Holds what the participant picker knows: two lists of entries, the ticked uuids of each, and the
 * presence reported by number. The lists are filled from outside, ticks go through toggle, and
 * getSelectedContacts merges both selections into members. Ticks are kept for each list by uuid,
 * while presence and result go by number, since the same number may be in both lists.
 */
import { type Instance, types } from 'mobx-state-tree';

import type { ContactStatus } from '../../contacts';
import type { DirectoryEntry, Member, PresenceReport } from '../contracts';
import { RowsInViewModel } from './VisibilityEntriesModel';

/** The entries stay the plain records that they are: nodes for an address book of thousands would take seconds. */
const MemberPickerList = types
  .model('MemberPickerList', { isSynced: false, selectedIds: types.array(types.string) })
  .volatile((): { list: readonly DirectoryEntry[] } => ({ list: [] }))
  .views((self) => ({
    getById: (uuid: string) => self.list.find((entry) => entry.uuid === uuid),
    hasSelected: (uuid: string) => self.selectedIds.includes(uuid),
  }))
  .actions((self) => ({
    /** Whoever leaves the list leaves the selection. */
    fill(list: readonly DirectoryEntry[]) {
      self.list = list;
      self.isSynced = true;
      // Has to come after the new list is in place, since getById searches that list. With a and b
      // ticked and a new list without b, only a stays ticked.
      self.selectedIds.replace(self.selectedIds.filter((uuid) => self.getById(uuid)));
    },
    /** Entries and selection stay. */
    deactivateSync() {
      self.isSynced = false;
    },
    toggle(uuid: string) {
      // remove tells whether the uuid was ticked; if so, taking it off is all there is to do.
      // Otherwise it is added, but only if the list has such an entry.
      if (!self.selectedIds.remove(uuid) && self.getById(uuid)) self.selectedIds.push(uuid);
    },
  }));

export interface MemberPickerList extends Instance<typeof MemberPickerList> {}

const AddParticipantsFields = RowsInViewModel.named('AddParticipantsFields')
  .props({
    contacts: types.optional(MemberPickerList, {}),
    addressBook: types.optional(MemberPickerList, {}),
    /** By number, of those who have been in view. */
    statuses: types.map(types.frozen<ContactStatus>()),
  })
  .views((self) => ({
    get isAvailableLists() {
      return self.contacts.list.length > 0 || self.addressBook.list.length > 0;
    },
    hasValid: () => self.contacts.selectedIds.length > 0 || self.addressBook.selectedIds.length > 0,
    // A reported status wins over the one the entry came with; without either the person counts as
    // offline.
    withStatus: (entry: Member): Required<Member> => ({
      number: entry.number,
      name: entry.name,
      status: self.statuses.get(entry.number) ?? entry.status ?? 'offline',
    }),
  }))
  .views((self) => ({
    /** One for each number; the address book's name wins. */
    getSelectedContacts(): Required<Member>[] {
      // The address book goes first and the first entry for a number stays. With 100 ticked as Ann
      // there and as Annie in the contacts, the result is one member, Ann.
      const byNumber = new Map<string, Required<Member>>();
      for (const source of [self.addressBook, self.contacts])
        for (const entry of source.selectedIds.map(source.getById))
          if (entry && !byNumber.has(entry.number)) byNumber.set(entry.number, self.withStatus(entry));
      return [...byNumber.values()];
    },
  }))
  .actions((self) => ({
    setStatuses(reports: readonly PresenceReport[]) {
      for (const { number, status } of reports) self.statuses.set(number, status);
    },
  }));

export const AddParticipantsModel = types
  .model('AddParticipantsModel', { data: types.optional(AddParticipantsFields, {}) })
  .views((self) => ({ canSave: () => self.data.hasValid() }));

export interface AddParticipantsModel extends Instance<typeof AddParticipantsModel> {}
