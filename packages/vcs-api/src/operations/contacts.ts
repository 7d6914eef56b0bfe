/*
 * Reads and writes the user's contacts and contact groups on the server. Lists are unpacked from
 * their `data` envelope, while writing operations hand back the whole answer. Groups refer to
 * contacts by `uuid` alone, so names and numbers have to be looked up in the contact list.
 */
import type { JsonAnswer } from '@pelora/fetch-json';

import { promised } from '../transport/operation';

export type ServerContact = { uuid: string; number: string; name: string; email?: string };
type ContactId = Pick<ServerContact, 'uuid'>;
export type ServerContactGroup = { uuid: string; name: string; contacts: ContactId[] };

const read = (answer: JsonAnswer) => answer;
const groupBody = ({ group }: { group: ServerContactGroup }) => group;
/**
 * Sends the `uuid` alone, even when callers pass whole contacts.
 */
const contactsBody = ({ contacts }: { contacts: readonly ContactId[] }) => ({
  contacts: contacts.map(({ uuid }) => ({ uuid })),
});

const editGroup = promised('PATCH', '/api/v1/ws_groups/:uuid', { body: groupBody, read });
const removeGroup = promised('DELETE', '/api/v1/ws_groups/:uuid', { read });

type EditCall = Omit<Parameters<typeof editGroup>[0], 'uuid'>;
type RemoveCall = Omit<Parameters<typeof removeGroup>[0], 'uuid'> & { group: Pick<ServerContactGroup, 'uuid'> };

/**
 * Callers name the group, and its `uuid` becomes part of the path.
 */
const removeGroupOnServer = ({ group, ...call }: RemoveCall) => removeGroup({ ...call, uuid: group.uuid });

export const contactOperations = {
  getContactsFromServer: promised('GET', '/api/v1/ws_contacts', {
    read: ({ json }: JsonAnswer<{ data: { contacts: ServerContact[] } }>) => json.data.contacts,
  }),
  /** Replaces the whole list. */
  saveContactsToServer: promised('PUT', '/api/v1/ws_contacts', {
    // Picks the fields one by one, so anything else on a contact stays out of the request. An
    // empty e-mail becomes undefined, which JSON leaves out.
    body: ({ contacts }: { contacts: readonly ServerContact[] }) => ({
      contacts: contacts.map(({ uuid, number, name, email }) => ({ uuid, number, name, email: email || undefined })),
    }),
    read,
  }),
  getGroupsFromServer: promised('GET', '/api/v1/ws_groups', {
    read: ({ json }: JsonAnswer<{ data: { groups: ServerContactGroup[] } }>) => json.data.groups,
  }),
  createGroupOnServer: promised('POST', '/api/v1/ws_groups', { body: groupBody, read }),
  // The `uuid` for the path comes from the group in the body, so the two can't differ.
  editGroupOnServer: (call: EditCall) => editGroup({ ...call, uuid: call.group.uuid }),
  removeGroupOnServer,
  removeGroupFromServer: removeGroupOnServer,
  addContactsToGroup: promised('POST', '/api/v1/ws_group_contacts/:groupId', { body: contactsBody, read }),
  removeContactsFromGroup: promised('DELETE', '/api/v1/ws_group_contacts/:groupId', { body: contactsBody, read }),
};
