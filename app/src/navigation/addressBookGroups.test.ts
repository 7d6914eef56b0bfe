/*
 * Checks the address book's group helpers on one small tree: the store steps through it by uuid,
 * while the flat view and the parent lookup read contacts and parentGroup.
 */
import { expect, test } from 'vitest';

import { createGroupNavigationStore, flattenGroupsWithContacts, getParentGroups } from './addressBookGroups';

type Group = { uuid: string; name: string; contacts: string[]; groups: Group[]; parentGroup?: Group };

function group(uuid: string, contacts: string[] = [], groups: Group[] = []): Group {
  const made = { uuid, name: uuid, contacts, groups };
  // Children are made before their parent, so the link upwards can only be set here. It makes the
  // tree cyclic.
  for (const child of groups) child.parentGroup = made;
  return made;
}

const grandchild = group('c', ['Anna']);
const groups = [group('a', [], [group('b', [], [grandchild]), group('d', ['Ben'])]), group('7', ['Carla']), group('e')];

test('back, forward and home lead through the groups that were opened', () => {
  const store = createGroupNavigationStore({ addressBookStore: { groups } })();
  const where = () => [store.activeRoute?.id, store.isNotExistPrevious, store.isNotExistForward];
  expect(where()).toEqual(['', true, true]);
  store.activateRoute('a');
  store.activateRoute('b');
  // The top's id is empty, so its url is "/", and "/a" and "/b" are appended to that.
  expect(store.router.location?.pathname).toBe('//a/b');
  store.goBack();
  expect(where()).toEqual(['a', false, false]);
  store.goForward();
  expect(where()).toEqual(['b', false, true]);
  store.goHome();
  expect(where()).toEqual(['', true, true]);
});

test('the flat view keeps the groups that lead to contacts, and skips the empty ones between', () => {
  // b holds no contacts itself, so c moves up beside d, yet c's parentGroup still names b.
  expect(flattenGroupsWithContacts(groups)).toMatchObject([
    {
      uuid: 'a',
      groups: [
        { uuid: 'c', contacts: ['Anna'], groups: [], parentGroup: { uuid: 'b' } },
        { uuid: 'd', contacts: ['Ben'] },
      ],
    },
    { uuid: '7', contacts: ['Carla'], groups: [] },
  ]);
  expect(getParentGroups<Group>(grandchild).map(({ uuid }) => uuid)).toEqual(['b', 'a']);
});
