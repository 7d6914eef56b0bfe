// An address book of 10,000 entries: in the client's panel, and in the plainest page that shows and searches it.
import {
  AddressBookStoreModel,
  ContactsList,
  type ContactsPorts,
  ContactsStoreModel,
  defineBehaviorAddressBook,
  isOwnNumberExcluded,
} from '@pelora/app/contacts';
import { AddressBookAsideContent } from '@pelora/app/contacts/late';
import { createDialedValueAutocomplete } from '@pelora/app/dialing/late';
import { createNavigationHelpers, createNavigationStore } from '@pelora/app/navigation';
import { createBoundServerApi } from '@pelora/app/shared';
import { ServerApi } from '@pelora/vcs-api';
import { observable, runInAction, when } from 'mobx';
import { observer } from 'mobx-react-lite';

import { frame, hide, render, shows, takeLongTasks } from './frame';

type Entry = { uuid: string; name: string; number: string; email: string };

const ROW_HEIGHT = 52;
const HEIGHT = 800;

/**
 * Numbers run on without gaps or duplicates from 100000 to 109999: group 3, index 7 gives 103007.
 * Name, id and address derive from the number, so a search for it finds the entry by any of them.
 */
const groups = Array.from({ length: 10 }, (_, group) => {
  const contacts = Array.from({ length: 1000 }, (__, index): Entry => {
    const number = String(100_000 + group * 1000 + index);
    return { uuid: `person-${number}`, name: `Person ${number}`, number, email: `p${number}@practice.example` };
  });
  return { id: `group-${group}`, name: `Group ${'ABCDEFGHIJ'[group]}`, groups: [{ uuid: '*', groups: [], contacts }] };
});
const numbers = groups.flatMap((group) => group.groups[0]!.contacts.map(({ number }) => number));
/**
 * Turned into text once, ahead of time, so that a request costs the page the parsing but not the
 * building.
 */
const BOOK = JSON.stringify(groups);
/**
 * The status goes round from 0 to 3 by position: 100006 stands at index 6 and gets 2.
 */
const STATUSES = JSON.stringify({ ttl: 20, list: numbers.map((number, index) => ({ number, status: index % 4 })) });

// Both get the same answers, and neither pays for a network.
globalThis.fetch = async (request) => {
  const url = request instanceof Request ? request.url : request.toString();
  // Whatever doesn't ask for the address book gets the statuses. Each request needs a new
  // response, as a body can be read only once.
  return new Response(url.includes('addressBook') ? BOOK : STATUSES, {
    headers: { 'Content-Type': 'application/json' },
  });
};

frame.style.cssText = `width: 340px; height: ${HEIGHT}px`;

/**
 * Fills a store through the client's own request code, which ends in the replaced `fetch`. It
 * returns once the store says it is available; the requests go on until the caller uses `stop`.
 */
async function loadBook() {
  const addressBookStore = AddressBookStoreModel.create();
  const serverApi = new ServerApi({ tokenCollection: { getActiveAccessToken: () => 'token' } });
  const behavior = defineBehaviorAddressBook({
    addressBookStore,
    appStateStore: { isVisible: true },
    profileStore: { state: { data: { authUserNumber: '1001' } } },
    serverApi: createBoundServerApi({ serverApi, getServerUrl: () => 'conf.example' }),
    requestInterval: 3_600_000,
  });
  behavior.start();
  await when(() => addressBookStore.isAvailable);
  return { addressBookStore, stop: () => behavior.stop() };
}

async function showPanel() {
  const { addressBookStore, stop } = await loadBook();
  const navigationStore = createNavigationStore();
  // The rest serves clicks on an entry, and the dialog.
  const ports = {
    addressBookStore,
    contactsStore: ContactsStoreModel.create(),
    navigationStore,
    navigation: createNavigationHelpers(navigationStore, () => undefined),
    getContactsWithoutUser: isOwnNumberExcluded(() => '1001'),
  } as ContactsPorts;
  render(<AddressBookAsideContent ports={ports} />, stop);
  await shows('Group A');
  // Takes the first collapsed element, so the groups must be on screen before, or there is nothing
  // to click. The first person appearing afterwards shows that the group has opened.
  frame.querySelector<HTMLElement>('[aria-expanded="false"]')!.click();
  await shows('Person 100000');
}

/**
 * The yardstick for the panel: it fetches and parses the same two answers, but draws with bare DOM
 * calls and keeps no store.
 */
async function showPlain() {
  const book = (await (await fetch('addressBook')).json()) as typeof groups;
  const entries = book.flatMap((group) => group.groups[0]!.contacts);
  const body = JSON.stringify({ list: entries.map(({ number }) => number) });
  const { list } = (await (await fetch('status', { method: 'POST', body })).json()) as {
    list: { number: string; status: number }[];
  };
  // A map, so that drawing a row doesn't search 10,000 statuses.
  const statuses = new Map(list.map(({ number, status }) => [number, status]));
  const field = document.createElement('input');
  const rows = document.createElement('div');
  const draw = (found: Entry[]) => {
    // Draws only what fits the height: 800 / 52 is 15.4, so at most 16 rows, however many entries
    // were found.
    const inView = found.slice(0, Math.ceil(HEIGHT / ROW_HEIGHT)).map(({ name, number }) => {
      const row = document.createElement('div');
      row.style.cssText = `height: ${ROW_HEIGHT}px; white-space: pre`;
      row.textContent = `${statuses.get(number)} ${name}\n${number}`;
      return row;
    });
    rows.replaceChildren(...inView);
  };
  field.addEventListener('input', () => {
    const text = field.value.toLowerCase();
    const holds = (value: string) => value.toLowerCase().includes(text);
    // Goes through all 10,000 entries on every input, not just the group drawn at first, and
    // compares in lower case on both sides.
    draw(entries.filter(({ name, number, email }) => holds(name) || holds(number) || holds(email)));
  });
  frame.append(field, rows);
  // The first 1000 entries are exactly the first group, the one that `showPanel` opens.
  draw(entries.slice(0, 1000));
  await shows('Person 100000');
}

/** The dial field's search and its rows, without the pad around them. */
async function showDialSearch() {
  const { addressBookStore, stop } = await loadBook();
  // Joins field and search: typing sets the box, `getFilter` reads it, and the observer below
  // draws again when what it has read changes.
  const text = observable.box('');
  const search = createDialedValueAutocomplete({
    getFilter: () => text.get(),
    getCallHistory: () => [],
    getContacts: () => [],
    getAddressBook: () => addressBookStore.allContacts,
    sipServerUrl: 'conf.example',
  });
  const DialSearch = observer(() => (
    <>
      Dial
      <input value={text.get()} onChange={({ target }) => runInAction(() => text.set(target.value))} />
      <ContactsList
        contacts={search.filteredContacts.addressBook}
        isShowStatus
        isBusyOutgoingCall={false}
        onClick={stop}
      />
    </>
  ));
  // There are two things to end here, the search and the requests that feed its store; the panel
  // has only the latter.
  render(<DialSearch />, () => {
    search.destroy();
    stop();
  });
  await shows('Dial');
}

// The bundle keeps its names to itself. Code that is run in the page from outside reaches these
// functions only as globals.
Object.assign(globalThis, { showPanel, showPlain, showDialSearch, shows, takeLongTasks, hide });
