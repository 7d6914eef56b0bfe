import type { DirectoryConfiguration, DirectoryGroup } from '@pelora/shell-bridge';

import { getAttributes, getOnlyChild, readXml, type XmlElement } from './readXml';

const GROUP_ELEMENTS = ['OBJECT', 'GROUP', 'INTERFACE'];

/** Nothing when either document can't be used. */
export function getConfigORMA(selection: string, addressBookText: string): DirectoryConfiguration | undefined {
  const settings = getSettings(selection);
  const addressBook = getAddressBook(addressBookText);
  return settings && addressBook && { settings, addressBook };
}

/** The user's own post, with the password of its phone number. */
function getSettings(selection: string): DirectoryConfiguration['settings'] | undefined {
  return orNothing(() => {
    const root = getOnlyChild(readXml(selection), 'VSC_POST');
    const { phoneNumber, pswd, serverIP } = getAttributes(root, 'PHONE');
    const { objID, postID, postname, spostname } = getAttributes(root, 'POST');
    return { phoneNumber, pswd, serverIP, objID, postID, postname, spostname };
  });
}

function getAddressBook(addressBook: string): DirectoryGroup[] | undefined {
  return orNothing(() => parseAddressBook(getOnlyChild(readXml(addressBook), 'VIDEOCONFERENSE_ADDRESS_BOOK')));
}

function orNothing<T>(read: () => T): T | undefined {
  try {
    return read();
  } catch (error) {
    console.log('error', error);
    return undefined;
  }
}

/** The groups right below `parent`: first the objects, then the groups, then the interfaces. */
function parseAddressBook(parent: XmlElement, parentUuid?: string): DirectoryGroup[] {
  return GROUP_ELEMENTS.flatMap((name) => parent.children[name] ?? []).map((group) => parseGroup(group, parentUuid));
}

function parseGroup(group: XmlElement, parentUuid?: string): DirectoryGroup {
  const { objID, groupID, prefix, name, abbr } = group.attributes ?? {};
  const uuid = [parentUuid, prefix, groupID || objID].filter(Boolean).join('-');
  return {
    groups: parseAddressBook(group, uuid),
    contacts: (group.children['POST'] ?? []).map((post) => parseContact(post, uuid)),
    uuid,
    name: trimRequired(name),
    abbr: trimRequired(abbr),
  };
}

function parseContact(post: XmlElement, groupUuid: string): DirectoryGroup['contacts'][number] {
  const { postID, postname, spostname } = post.attributes ?? {};
  return {
    number: getAttributes(post, 'PHONE')['phoneNumber'] ?? '',
    name: trimRequired(postname),
    abbr: trimRequired(spostname),
    uuid: `${groupUuid}-${postID ?? ''}`,
  };
}

function trimRequired(text: string | undefined): string {
  if (text === undefined) throw new Error('An entry of the address book has no name');
  return text.trim();
}
