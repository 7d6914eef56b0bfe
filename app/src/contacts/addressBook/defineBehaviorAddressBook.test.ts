/*
 * Tests the behavior that loads the address book and keeps its presence up to date. A real store
 * is wired to mocked server calls, and fake timers let hours pass at once. The tests count the
 * requests over time: after a failed load, after a stop, and while everybody seems offline.
 */
import { createErrorByStatus } from '@pelora/fetch-json';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import { AddressBookStoreModel } from './AddressBookStore';
import { type AddressBookBehaviorOptions, defineBehaviorAddressBook } from './defineBehaviorAddressBook';

type ServerApi = AddressBookBehaviorOptions['serverApi'];

const HOUR = 3_600_000;
const ANN = { uuid: 'a', name: 'Ann', number: '1' };

// Faked before the behavior starts, so that the timers it sets are ones the test can advance.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function createBook(contacts = [ANN]) {
  // The groups and the numbers come from the same contacts, so an empty list gives a book with
  // nobody in it and no numbers to ask about.
  const answer = {
    groups: [{ uuid: 'g', name: 'Firm', groups: [], contacts }],
    numbers: contacts.map(({ number }) => number),
  };
  const requesterAddressBook = vi.fn<ServerApi['addressBookAPI']['requesterAddressBook']>(async () => answer);
  const registered = new Set<string>();
  // The answer is empty throughout, since this mock serves to count requests. The statuses come
  // from the set of registered numbers.
  const getStatusesContacts = vi.fn<ServerApi['getStatusesContacts']>(() => ({
    promise: Promise.resolve({ list: [], timeToLeave: 0 }),
    abort() {},
  }));
  // Looks the numbers up at each call, so a test can change who is there between two requests.
  const getAddressBookWithStatuses: ServerApi['addressBookAPI']['getAddressBookWithStatuses'] = ({ groups }) =>
    groups.map((group) => ({
      ...group,
      contacts: group.contacts.map((contact) => ({
        ...contact,
        status: registered.has(contact.number) ? 'registered' : 'offline',
      })),
    }));
  const addressBookStore = AddressBookStoreModel.create();
  const behavior = defineBehaviorAddressBook({
    addressBookStore,
    appStateStore: { isVisible: true },
    profileStore: { state: { data: { authUserNumber: '1001' } } },
    serverApi: { getStatusesContacts, addressBookAPI: { requesterAddressBook, getAddressBookWithStatuses } },
    requestInterval: HOUR,
  });
  // Also runs when an expectation fails, so a behavior that was started is stopped at the end of
  // its test.
  onTestFinished(() => behavior.stop());
  return { addressBookStore, behavior, requesterAddressBook, getStatusesContacts, registered };
}

test.each([
  [502, 10],
  [404, 60],
])('an address book that once answers with %d is there within %d s', async (status, seconds) => {
  const { addressBookStore, behavior, requesterAddressBook } = createBook();
  // Only the first request fails; the next one gets the normal answer again.
  requesterAddressBook.mockRejectedValueOnce(createErrorByStatus(status, { status }));
  behavior.start();
  // No time passes, but the promises that are pending get to settle.
  await vi.advanceTimersByTimeAsync(0);
  expect(addressBookStore.isFailed).toBe(true);
  await vi.advanceTimersByTimeAsync(seconds * 1000);
  expect([requesterAddressBook.mock.calls.length, addressBookStore.allContacts.length]).toEqual([2, 1]);

  // From here on each request fails. The new start makes the third request, and the stop has to
  // cancel the retry that would follow, so the count is still 3 an hour later.
  requesterAddressBook.mockRejectedValue(createErrorByStatus(status, { status }));
  behavior.start();
  await vi.advanceTimersByTimeAsync(0);
  behavior.stop();
  await vi.advanceTimersByTimeAsync(HOUR);
  expect(requesterAddressBook).toHaveBeenCalledTimes(3);
});

test('while everybody seems offline the presence is asked for again, soon at first, and then as seldom as ever', async () => {
  const { addressBookStore, behavior, getStatusesContacts, registered } = createBook();
  behavior.start();
  await vi.advanceTimersByTimeAsync(0);
  registered.add('1');
  await vi.advanceTimersByTimeAsync(10_000);
  expect(addressBookStore.allContacts.map(({ status }) => status)).toEqual(['registered']);
  // Forgets the requests made while Ann still seemed offline, so the check below covers just the
  // rest of the first hour.
  getStatusesContacts.mockClear();
  await vi.advanceTimersByTimeAsync(HOUR - 10_000);
  expect(getStatusesContacts).not.toHaveBeenCalled();

  registered.clear();
  await vi.advanceTimersByTimeAsync(24 * HOUR);
  // One request every ten seconds would come to 8640 in a day, so the bound holds only if the
  // pauses grow long.
  expect(getStatusesContacts.mock.calls.length).toBeLessThan(60);
});

test('the presence of nobody is not asked for again', async () => {
  const { behavior, getStatusesContacts } = createBook([]);
  behavior.start();
  // Ends a millisecond short of the request interval, so the one request counted is that of the
  // start.
  await vi.advanceTimersByTimeAsync(HOUR - 1);
  expect(getStatusesContacts).toHaveBeenCalledTimes(1);
});
