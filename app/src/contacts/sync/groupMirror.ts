import { isValidObject } from '@pelora/utils';
import { addMiddleware, type IMiddlewareEvent } from 'mobx-state-tree';

import type { Identified } from '../records/ContactsGroup';
import { readMembers, readRows, toText } from '../records/readRecords';
import { FAVORITES_GROUP_NAME } from '../records/values';
import type { ContactsStore } from '../store/ContactsStore';
import { changeRow } from './listChanges';
import type { ContactsApi } from './serverPort';
import type { Write } from './WriteQueue';

const toMembers = (uuids: readonly string[]) => uuids.map((uuid) => ({ uuid }));

/** Two clients that start at once may each make favourites. They are shown as one group. */
const findFavoritesWith = (member: string, groups: unknown) =>
  readRows(groups)
    .filter(isValidObject)
    .filter(({ name, contacts }) => name === FAVORITES_GROUP_NAME && readMembers(contacts).includes(member))
    .flatMap(({ uuid }) => toText(uuid) ?? []);

/** Turns what is done to the store's groups into writes for the server. Returns the end of it. */
export function startGroupMirror(
  contactsStore: ContactsStore,
  api: ContactsApi,
  onWrite: (write: Write) => void,
): () => void {
  // Where the groups can't be read, the server is away. Without that, an answer that a group isn't found would mean it has gone.
  const read = () => api.getGroupsFromServer({});
  const write = (name: keyof ContactsApi, send: Write['send']) => onWrite({ list: 'groups', name, read, send });

  function addMembers(groupId: string, uuids: readonly string[]) {
    if (uuids.length > 0)
      write('addContactsToGroup', () => api.addContactsToGroup({ groupId, contacts: toMembers(uuids) }));
  }

  function removeMember(groupId: string, uuid: string) {
    const isFavorites = groupId === contactsStore.favoriteGroup?.uuid;
    const send = (groups: unknown) => {
      const found = isFavorites ? findFavoritesWith(uuid, groups) : [];
      const holders = found.length > 0 ? found : [groupId];
      return Promise.all(holders.map((id) => api.removeContactsFromGroup({ groupId: id, contacts: [{ uuid }] })));
    };
    write('removeContactsFromGroup', send);
  }

  function findGroup(uuid: string) {
    const group = contactsStore.getGroupById(uuid);
    return group && { uuid, name: group.name, contacts: toMembers(group.contactsUUIDList) };
  }

  function sendGroup(uuid: string, before: ReturnType<typeof findGroup>, mayCreate: boolean) {
    const after = findGroup(uuid);
    if (!after) return;
    const isSame = (row: unknown): row is object => isValidObject(row) && toText(row.uuid) === uuid;
    const send = (groups: unknown) => {
      const present = readRows(groups).find(isSame);
      // A new one may be there already: by a try whose answer was lost, or by another client's import of the same file.
      if (!present && mayCreate) return api.createGroupOnServer({ group: after });
      // Where others have deleted it, the server refuses the edit, and the user is told.
      const { name, contacts } = changeRow({ ...(present ?? before) }, before, after);
      return api.editGroupOnServer({
        group: { uuid, name: toText(name) ?? '', contacts: toMembers(readMembers(contacts)) },
      });
    };
    write(before ? 'editGroupOnServer' : 'createGroupOnServer', send);
  }

  /** Looks at the store before the action, and returns what is to be done after it. */
  function prepare({ name, args, parentActionEvent }: IMiddlewareEvent): (() => void) | undefined {
    if (name === 'addContactToGroup' || name === 'removeContactFromGroup') {
      const [{ uuid: groupId }, { uuid }] = args as [Identified, Identified];
      if (name === 'addContactToGroup') return () => addMembers(groupId, [uuid]);
      return () => removeMember(groupId, uuid);
    }
    if (parentActionEvent) return undefined;
    if (name === 'createNewGroup') {
      const [groupName, { uuid }] = args as [string, Identified];
      const favorites = groupName === FAVORITES_GROUP_NAME ? contactsStore.favoriteGroup : undefined;
      if (favorites) {
        const before = new Set(favorites.contactsUUIDList);
        return () =>
          addMembers(
            favorites.uuid,
            favorites.contactsUUIDList.filter((member) => !before.has(member)),
          );
      }
      // An import may bring back one that others have deleted.
      const before = findGroup(uuid);
      return () => sendGroup(uuid, before, true);
    }
    const [uuid] = args as [string];
    if (name === 'editGroupById') {
      const before = findGroup(uuid);
      return () => sendGroup(uuid, before, false);
    }
    if (name === 'removeGroupById' && contactsStore.getGroupById(uuid))
      return () => write('removeGroupOnServer', () => api.removeGroupOnServer({ group: { uuid } }));
    return undefined;
  }

  return addMiddleware(contactsStore, (call, next) => {
    const mirror = call.type === 'action' && call.context === contactsStore ? prepare(call) : undefined;
    next(call);
    mirror?.();
  });
}
