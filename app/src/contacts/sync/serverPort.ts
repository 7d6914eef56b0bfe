/*
 * Narrows the bound server API to the calls that contacts need, deriving their signatures from the
 * SDK types.
 */
import type { ServerApiBinding } from '@pelora/sdk';
import type { ServerApi } from '@pelora/vcs-api';

type BoundApi = ServerApiBinding<ServerApi>;

export type PresenceApi = Pick<BoundApi, 'getStatusesContacts'>;

export type ContactsApi = Pick<
  BoundApi['contactsAPI'],
  | 'getContactsFromServer'
  | 'saveContactsToServer'
  | 'getGroupsFromServer'
  | 'createGroupOnServer'
  | 'editGroupOnServer'
  | 'removeGroupOnServer'
  | 'addContactsToGroup'
  | 'removeContactsFromGroup'
>;

/** What the user's own contacts need of the server. */
export interface ContactsServerApi {
  getServerUrl(): string;
  /**
   * Bound to the url given: the server engine reads getServerUrl once and keeps this result for
   * its whole visit.
   */
  atServerUrl(url: string): PresenceApi & { contactsAPI: ContactsApi };
}
