/*
 * Tests the autocomplete on dialer data held in memory: a few calls and contacts, and once a large
 * address book. `start` gives each test its own data, an observable text to type into and an
 * autocomplete that is destroyed when the test finishes. Short lists are searched before `type`
 * returns, so their results are checked at once; the large one has to be awaited.
 */
import { observable, runInAction, when } from 'mobx';
import { expect, onTestFinished, test } from 'vitest';

import { DialerData } from '../../call-history';
import { createDialedValueAutocomplete } from './createDialedValueAutocomplete';

function start() {
  const data = new DialerData(() => 'own.example');
  data.contacts.addContacts([
    { name: 'Clara Cole', number: '1003#55' },
    { name: 'Reception', number: '3002999' },
  ]);
  const calls = [
    { number: '3002', serverUrl: 'own.example', dialedPin: '4711' },
    { number: '8800', serverUrl: 'far.test', dialedPin: '12' },
    { number: 'purgatory', serverUrl: 'lobby.invalid' },
    { number: '6161', serverUrl: 'own.example', callerId: 'Dora Dunn' },
  ];
  calls.forEach((call, startTime) =>
    data.callHistory.startCall({ type: 'SUCCESSFUL_OUTGOING_CALL', serverIp: '10.0.0.1', startTime, ...call }),
  );
  const filter = observable.box('');
  const autocomplete = createDialedValueAutocomplete({
    getFilter: () => filter.get(),
    getCallHistory: () => data.callHistory.items,
    getContacts: () => data.contacts.allContacts,
    getAddressBook: () => data.addressBook.allContacts,
    sipServerUrl: 'own.example',
  });
  onTestFinished(() => autocomplete.destroy());
  return { data, autocomplete, type: (text: string) => runInAction(() => filter.set(text)) };
}

// '88' is continued as far as the PIN, whereas '8800@' already matches the address and gets none.
// 'cla' shows that a continuation needs the same case.
test.each([
  ['', '', undefined],
  ['300', '2#4711', '3002#4711'],
  ['88', '00@far.test#12', '8800@far.test#12'],
  ['8800@', 'far.test', '8800@far.test'],
  ['far', '.test', 'far.test'],
  ['purg', 'atory', 'lobby.invalid'],
  ['Dora', ' Dunn', '6161'],
  ['Cla', 'ra Cole', '1003#55'],
  ['cla', '', undefined],
])('"%s" is continued by "%s" and completed to %s', (text, hintText, associatedNumber) => {
  const { autocomplete, type } = start();
  type(text);
  expect(autocomplete.completion).toEqual({ hintText, associatedNumber });
});

test('a large address book gives its best matches, and never those of an older text', async () => {
  const { data, autocomplete, type } = start();
  // With the two entries below, 10,002 contacts make 41 slices of at most 250, so the search may
  // pause between them.
  const contacts = Array.from({ length: 10_000 }, (_, at) => ({
    uuid: `${at}`,
    name: `Person ${at}`,
    number: `7${at}`,
  }));
  const last = [
    { uuid: 'long', name: 'Zacharias', number: '41' },
    { uuid: 'short', name: 'Zach', number: '42' },
  ];
  data.addressBook.setAvailableWithGroups([{ uuid: 'all', name: 'All', contacts: [...contacts, ...last] }]);
  const hasResults = () => autocomplete.filteredContacts.addressBook.length > 0;

  type('Person 9876');
  await when(hasResults);
  expect(autocomplete.filteredContacts.addressBook).toHaveLength(5);
  expect(autocomplete.completion.associatedNumber).toBe('79876');

  // Typed without waiting, so the search for 'Pers' may still be under way when 'Zac' replaces it.
  type('Pers');
  type('Zac');
  // Depends on the machine's speed: undefined while the new search is pausing, '42' if it has
  // already finished. The number of a 'Person' would be left over from the older text.
  expect([undefined, '42']).toContain(autocomplete.completion.associatedNumber);
  await when(hasResults);
  // Both names start with 'Zac' and score the same, so the shorter one comes first although it was
  // added last.
  expect(autocomplete.filteredContacts.addressBook.map(({ uuid }) => uuid)).toEqual(['short', 'long']);
});
