/*
 * Fills the root's places for presence, contacts, groups and the address book. The steps do
 * nothing with the parts they are given, while the panels have a title and a way home around empty
 * content.
 */
import { messagesDescriptors } from '@pelora/translations';

import { emptyPanel, emptyStep } from './standIns';

/**
 * The four steps here return nothing, so a later step cannot take a part from them.
 */
export const createPresence = emptyStep;
export const synchronizeContacts = emptyStep;
export const pauseContactsAtShutdown = emptyStep;
export const synchronizeAddressBook = emptyStep;
export const createContactsPanel = emptyPanel(messagesDescriptors.contacts);
export const createContactPanel = emptyPanel(messagesDescriptors.contacts);
export const createAddContactPanel = emptyPanel(messagesDescriptors.newContact);
export const createEditContactPanel = emptyPanel(messagesDescriptors.editContact);
export const createGroupsPanel = emptyPanel(messagesDescriptors.groups);
export const createGroupPanel = emptyPanel(messagesDescriptors.groupInfo);
export const createAddGroupPanel = emptyPanel(messagesDescriptors.newGroup);
export const createEditGroupPanel = emptyPanel(messagesDescriptors.editGroup);
/**
 * Both address book panels carry the same title as the contacts panels, so the title does not tell
 * them apart.
 */
export const createAddressBookPanel = emptyPanel(messagesDescriptors.contacts);
export const createAddressBookContactPanel = emptyPanel(messagesDescriptors.contacts);
export const createGroupCallPanel = emptyPanel(messagesDescriptors.groupCall);
export const createPeerToPeerParticipantsPanel = emptyPanel(messagesDescriptors.participants);
/**
 * The three panels for adding participants share a title but are separate components, so one can
 * gain content without touching the others.
 */
export const createAddPeerToPeerParticipantsPanel = emptyPanel(messagesDescriptors.addParticipants);
export const createAddCallParticipantsPanel = emptyPanel(messagesDescriptors.addParticipants);
export const createAddStreamParticipantsPanel = emptyPanel(messagesDescriptors.addParticipants);
