import { createErrorByStatus } from '@pelora/fetch-json';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import { AddressBookStoreModel } from './AddressBookStore';
import { type AddressBookBehaviorOptions, defineBehaviorAddressBook } from './defineBehaviorAddressBook';

type AddressBookApi = AddressBookBehaviorOptions['serverApi']['addressBookAPI'];

const BOOK = [{ uuid: 'g', name: 'Firm', groups: [], contacts: [{ uuid: 'a', name: 'Ann', number: '1' }] }];

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test.each([
  [502, 10],
  [404, 60],
])('an address book that once answers with %d is there within %d s', async (status, seconds) => {
  const requesterAddressBook = vi.fn<AddressBookApi['requesterAddressBook']>(async () => ({
    groups: BOOK,
    numbers: ['1'],
  }));
  requesterAddressBook.mockRejectedValueOnce(createErrorByStatus(status, { status }));
  const addressBookStore = AddressBookStoreModel.create();
  const behavior = defineBehaviorAddressBook({
    addressBookStore,
    appStateStore: { isVisible: true },
    profileStore: { state: { data: { authUserNumber: '1001' } } },
    serverApi: {
      getStatusesContacts: () => ({ promise: Promise.resolve({ list: [], timeToLeave: 0 }), abort() {} }),
      addressBookAPI: { requesterAddressBook, getAddressBookWithStatuses: ({ groups }) => [...groups] },
    },
    requestInterval: 3_600_000,
  });
  onTestFinished(() => behavior.stop());
  behavior.start();
  await vi.advanceTimersByTimeAsync(0);
  expect(addressBookStore.isFailed).toBe(true);
  await vi.advanceTimersByTimeAsync(seconds * 1000);
  expect([requesterAddressBook.mock.calls.length, addressBookStore.allContacts.length]).toEqual([2, 1]);

  requesterAddressBook.mockRejectedValue(createErrorByStatus(status, { status }));
  behavior.start();
  await vi.advanceTimersByTimeAsync(0);
  behavior.stop();
  await vi.advanceTimersByTimeAsync(3_600_000);
  expect(requesterAddressBook).toHaveBeenCalledTimes(3);
});
