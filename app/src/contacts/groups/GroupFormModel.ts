/*
 * Holds what the user has entered in the group form. The error, the members to submit and the
 * permission to submit are derived from it, so they cannot get out of step with the fields.
 */
import { resolveSetter } from '@pelora/framework';
import { types } from 'mobx-state-tree';

import type { Identified } from '../records/ContactsGroup';

const GROUP_NAME_MAX_LENGTH = 120;

const GroupFormModel = types
  .model('GroupForm', {
    name: '',
    /** The name's field has been left once. */
    isActiveErrorName: false,
    /** In the order of choosing. */
    selectedIds: types.array(types.string),
  })
  .views((self) => ({
    // A name of 120 UTF-16 units passes and one of 121 is too long.
    get errorName(): 'fieldIsRequired' | 'groupNameIsTooLong' | undefined {
      if (self.name === '') return 'fieldIsRequired';
      return self.name.length > GROUP_NAME_MAX_LENGTH ? 'groupNameIsTooLong' : undefined;
    },
    get selectedContacts(): Identified[] {
      return self.selectedIds.map((uuid) => ({ uuid }));
    },
    // Counts the error even before the name's field has been left, so a fresh form cannot be
    // submitted.
    get canSubmit(): boolean {
      return this.errorName === undefined && self.selectedIds.length > 0;
    },
    // Reads self and not this, so it can be handed to a list as a bare function.
    hasSelected: ({ uuid }: Identified) => self.selectedIds.includes(uuid),
  }))
  .actions((self) => ({
    setName: resolveSetter(self)('name'),
    setActiveErrorName() {
      self.isActiveErrorName = true;
    },
    // Keeps ids unique. unselect removes one entry, so a doubled id would stay chosen after it.
    select(contact: Identified) {
      if (!self.hasSelected(contact)) self.selectedIds.push(contact.uuid);
    },
    unselect({ uuid }: Identified) {
      self.selectedIds.remove(uuid);
    },
  }));

export type GroupFormValues = { name?: string; selectedIds?: string[] };

export const createGroupForm = (initial: GroupFormValues) => GroupFormModel.create(initial);
