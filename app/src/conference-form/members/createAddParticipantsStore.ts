/*
 * Builds the store behind the participant picker and keeps its two lists in step with the core.
 * For each list a reaction reads the core's entries, leaves out those who take part already, and
 * either fills the model or marks the list as not synced. A third reaction follows the presence of
 * the rows in view. Ticks and the merged selection live in the model, and the public API passes
 * them on.
 */
import { reactionOf, Store } from '@pelora/framework';
import { reaction } from 'mobx';

import type { DirectoryEntry, MemberPickerCoreApi, PresenceSource } from '../contracts';
import { whileAlive } from '../whileAlive';
import { AddParticipantsModel, type MemberPickerList } from './AddParticipantsModel';
import { PickerStatusReaction } from './StatusSubscriptionReaction';

type Entries = readonly DirectoryEntry[];

/** The getters are observable. */
export type AddParticipantsSources = {
  coreApi: MemberPickerCoreApi;
  serverApi: PresenceSource;
  /** They aren't offered. */
  getParticipants: () => readonly { number: string }[];
  /** Whether the participants are known. */
  hasSynced: () => boolean;
};

type Context = { instance: AddParticipantsModel; dependencies: { serverApi: PresenceSource } };

/** The two lists without those who take part already; nothing while a list isn't there. */
class AddParticipantsCoreAdapter {
  constructor(private readonly sources: AddParticipantsSources) {}

  readonly getContacts = () => {
    const { coreApi } = this.sources;
    // undefined stands for a list that isn't there, an empty array for a synced list with nobody
    // to offer. follow relies on the difference.
    return coreApi.hasSyncedContacts() ? this.withoutParticipants(coreApi.getContacts()) : undefined;
  };

  readonly getAddressBook = () => {
    const { coreApi } = this.sources;
    return coreApi.hasSyncedAddressBook() ? this.withoutParticipants(coreApi.getAddressBook()) : undefined;
  };

  private withoutParticipants(entries: Entries): Entries {
    // People are matched by number, not by uuid, so two entries with the same taken number both
    // go. The participants are read inside the reaction, so a change among them filters the lists
    // afresh.
    const taken = new Set(this.sources.getParticipants().map(({ number }) => number));
    return taken.size === 0 ? entries : entries.filter(({ number }) => !taken.has(number));
  }
}

/** Presence aside. */
const isSamePerson = (one: DirectoryEntry, other?: DirectoryEntry) =>
  one.uuid === other?.uuid && one.name === other.name && one.number === other.number;

/**
 * Entries are compared by position, so a new order counts as a change. A missing list and an empty
 * one differ too, as undefined isn't 0, while two missing lists are the same.
 */
const areSamePeople = (one?: Entries, other?: Entries) =>
  one?.length === other?.length && (one ?? []).every((entry, index) => isSamePerson(entry, other?.[index]));

/**
 * The first run comes at once, so a list that the core already has is there from the start. Later
 * a mere change of status doesn't refill the list; newer statuses for rows in view come through
 * the presence reaction.
 */
const follow = (getEntries: () => Entries | undefined, list: MemberPickerList) =>
  reaction(getEntries, (entries) => (entries ? list.fill(entries) : list.deactivateSync()), {
    fireImmediately: true,
    equals: areSamePeople,
  });

export function createAddParticipantsStore(sources: AddParticipantsSources) {
  // Both getters are arrow properties, so they keep their adapter when taken out of it like this.
  const { getContacts, getAddressBook } = new AddParticipantsCoreAdapter(sources);
  return new Store((): AddParticipantsModel => AddParticipantsModel.create(), {
    dependencies: { serverApi: sources.serverApi },
    executableActionFactories: {},
    reactions: [
      reactionOf(({ instance }: Context) => follow(getContacts, instance.data.contacts)),
      reactionOf(({ instance }: Context) => follow(getAddressBook, instance.data.addressBook)),
      (context: Context) => new PickerStatusReaction(context),
    ],
    instanceToPublicAPI: ({ data, canSave }) => ({
      canSave,
      hasSynced: sources.hasSynced,
      hasSyncedContacts: () => data.contacts.isSynced,
      hasSyncedAddressBook: () => data.addressBook.isSynced,
      hasAvailableLists: () => data.isAvailableLists,
      getContactsList: () => data.contacts.list,
      getAddressBookList: () => data.addressBook.list,
      hasSelectedContact: data.contacts.hasSelected,
      hasSelectedAddressBookContact: data.addressBook.hasSelected,
      toggleContact: data.contacts.toggle,
      toggleAddressBookContact: data.addressBook.toggle,
      getSelectedContacts: data.getSelectedContacts,
      withStatus: data.withStatus,
      markVisibility: whileAlive(data, data.markVisibility),
    }),
  }).getPublicAPI();
}
