import { addMiddleware, type IMiddlewareEvent } from 'mobx-state-tree';

import type { Identified } from '../records/ContactsGroup';
import { FAVORITES_GROUP_NAME } from '../records/values';
import type { ContactsStore } from '../store/ContactsStore';
import type { ContactsApi } from './serverPort';
import type { Write } from './WriteQueue';

const toMembers = (uuids: readonly string[]) => uuids.map((uuid) => ({ uuid }));

/** Turns what is done to the store's groups into writes for the server. Returns the end of it. */
export function startGroupMirror(
  contactsStore: ContactsStore,
  api: ContactsApi,
  onWrite: (write: Write) => void,
): () => void {
  const write = (name: keyof ContactsApi, send: Write['send']) => onWrite({ list: 'groups', name, send });

  function addMembers(groupId: string, uuids: readonly string[]) {
    if (uuids.length > 0)
      write('addContactsToGroup', () => api.addContactsToGroup({ groupId, contacts: toMembers(uuids) }));
  }

  function sendGroup(name: 'createGroupOnServer' | 'editGroupOnServer', uuid: string) {
    const stored = contactsStore.getGroupById(uuid);
    if (!stored) return;
    const group = { uuid, name: stored.name, contacts: toMembers(stored.contactsUUIDList) };
    write(name, () => api[name]({ group }));
  }

  /** Looks at the store before the action, and returns what is to be done after it. */
  function prepare({ name, args, parentActionEvent }: IMiddlewareEvent): (() => void) | undefined {
    if (name === 'addContactToGroup' || name === 'removeContactFromGroup') {
      const [{ uuid: groupId }, { uuid }] = args as [Identified, Identified];
      if (name === 'addContactToGroup') return () => addMembers(groupId, [uuid]);
      return () =>
        write('removeContactsFromGroup', () => api.removeContactsFromGroup({ groupId, contacts: [{ uuid }] }));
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
      const request = contactsStore.getGroupById(uuid) ? 'editGroupOnServer' : 'createGroupOnServer';
      return () => sendGroup(request, uuid);
    }
    const [uuid] = args as [string];
    if (name === 'editGroupById') return () => sendGroup('editGroupOnServer', uuid);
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
