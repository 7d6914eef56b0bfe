/*
 * Exercises the history through `DialerData` with real contact stores, from starting calls to
 * titles, grouping, ending and the stored form. `createData` fills the directories and then starts
 * the given calls in order, each as a variation of `CALL`. The expectations read the computed
 * lists, which have the newest call first.
 */
import { autorun } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';

import { formatGroupCallTitle } from '../titles';
import type { StartedCall } from './CallHistoryStore';
import { DialerData } from './DialerData';

/**
 * The start time also becomes the id, so a test with several calls has to give each its own;
 * otherwise the later one replaces the earlier.
 */
const CALL = {
  type: 'SUCCESSFUL_OUTGOING_CALL',
  number: '1234',
  serverUrl: 's',
  serverIp: '10.0.0.1',
  startTime: 1,
} as const;

/**
 * On the own server `s`, 7 is Board with PIN 99 and 8 is Ida from the address book. Far has the
 * same 7, but on `s3` and with PIN 11. The contacts aren't marked as synced here.
 */
function createData(...calls: Partial<StartedCall>[]) {
  const data = new DialerData(() => 's');
  data.contacts.addContact({ name: 'Board', number: '7#99' });
  data.contacts.addContact({ name: 'Far', number: '7@s3#11' });
  data.addressBook.setAvailableWithGroups([
    { uuid: 'all', name: 'All', contacts: [{ uuid: 'ida', name: 'Ida', number: '8' }] },
  ]);
  for (const call of calls) data.callHistory.startCall({ ...CALL, ...call });
  return data;
}

// Each row gives the changes to `CALL`, the title and the text to dial. `S:443` stands for the
// same server as `s` and therefore still finds Board.
test.each<[Partial<StartedCall>, string, string]>([
  [{ dialedPin: '5' }, '1234', '1234#5'],
  [{ dialedPin: '5', serverUrl: 's2' }, '1234@s2', '1234@s2#5'],
  [{ dialedPin: '5', type: 'MISSED_INCOMING_CALL', callerId: 'Anna' }, 'Anna', '1234'],
  [{ dialedPin: '5', number: '7', callerId: 'Anna' }, 'Board', '7#99'],
  [{ number: '7', serverUrl: 's2' }, '7@s2', '7@s2'],
  [{ number: '7', serverUrl: 's3' }, 'Far', '7@s3#11'],
  [{ number: '7', serverUrl: 'S:443' }, 'Board', '7#99'],
  [{ number: '8' }, 'Ida', '8'],
  [{ number: '8', serverUrl: 's2' }, '8@s2', '8@s2'],
  [{ number: 'gateway.example', callerId: 'Desk', type: 'MISSED_INCOMING_CALL' }, 'Desk', 'gateway.example@s'],
  [{ number: 'evil.example!', callerId: 'Desk', type: 'MISSED_INCOMING_CALL' }, 'Desk', 'evil.example!@s'],
  [{ number: 'purgatory' }, 's', 's'],
  [{ number: undefined }, 's', 's'],
])('%o is shown as %s and called as %s', (call, title, number) => {
  const item = createData(call).callHistory.items[0]!;
  expect([item.getTitle({ serverUrlUser: 's' }), item.getNumberToCallWithPin({ serverUrlUser: 's' })]).toEqual([
    title,
    number,
  ]);
});

test('a group call is named after its people once the contacts are known', () => {
  // Board comes from the contacts and Ida from the address book; 9 is in neither and stays a
  // number.
  const { callHistory, contacts } = createData({ groupCallNumbers: ['7#99', '8', '9'] });
  const getTitle = () => callHistory.items[0]!.getTitle({ user: '1', displayName: 'Me', serverUrlUser: 's' });
  expect(getTitle()).toBe('1234');
  contacts.setSyncInProgressContacts();
  contacts.setSyncInProgressGroups();
  contacts.setSyncedContacts();
  contacts.setSyncedGroups();
  expect(getTitle()).toBe('1 - Me, Board, Ida, 9');
});

// The first title has 3 + 117 = 120 characters and just fits. The other two have 122, which leaves
// 117 beside the dots: in the second a separator starts exactly there, in the third the last whole
// name before it is bob.
test.each([
  [['a'.repeat(117)], `u, ${'a'.repeat(117)}`],
  [['a'.repeat(114), 'bob'], `u, ${'a'.repeat(114)}...`],
  [['bob', 'a'.repeat(114)], 'u, bob...'],
])('a title has at most 120 characters, and whole names (%#)', (participants, title) => {
  expect(formatGroupCallTitle({ creator: { user: 'u' }, participants })).toBe(title);
});

test('somebody who is called back keeps their name, and the end goes to the newest running call', () => {
  const { callHistory } = createData(
    { callerId: 'Anna' },
    { startTime: 2, callerId: '' },
    { startTime: 3, serverUrl: 's2' },
  );
  // Three calls are running, and the one started at 3 is the newest, so it alone ends and lasts 10
  // - 3 = 7. It gets no name because Anna called from another server.
  callHistory.endCall({ endTime: 10 });
  expect(callHistory.items.map(({ callerId, duration }) => [callerId, duration])).toEqual([
    [undefined, 7],
    ['Anna', undefined],
    ['Anna', undefined],
  ]);
});

test('calls are grouped by day, also where the digits of two days are the same', () => {
  // Months count from 0, so these are 1 November (1 and 10) and 11 January (11 and 0). Joined
  // without a separator both would read 110.
  const days = [new Date(2026, 10, 1, 9), new Date(2026, 10, 1, 17), new Date(2026, 0, 11)].map(Number);
  const { callHistory } = createData(...days.map((startTime) => ({ startTime })));
  const listGroups = () => callHistory.groupedItems.map(({ size, lastCallItem }) => [size, lastCallItem.startTime]);
  expect(listGroups()).toEqual([
    [2, days[1]],
    [1, days[2]],
  ]);
  // The id is that of the older of the two calls, and the newer one goes with it.
  callHistory.removeGroupHistory(String(days[0]));
  expect(listGroups()).toEqual([[1, days[2]]]);
  callHistory.removeFromHistory(String(days[2]));
  expect([callHistory.isEmptyHistory, callHistory.groupedItems]).toEqual([true, []]);
});

test('after a journey to another time zone each call still stands in one group', () => {
  onTestFinished(() => void vi.unstubAllEnvs());
  vi.stubEnv('TZ', 'Europe/Berlin');
  const [evening, night, next] = ['2026-06-10T23:00+02:00', '2026-06-11T01:00+02:00', '2026-06-11T14:00+02:00'];
  const { callHistory } = createData({ startTime: Date.parse(evening) }, { startTime: Date.parse(night) });
  const listSizes = () => callHistory.groupedItems.map(({ size }) => size);
  // The autorun keeps the grouping observed and so cached. A change of time zone isn't observable
  // and doesn't regroup by itself; the next call does.
  onTestFinished(autorun(listSizes));
  expect(listSizes()).toEqual([1, 1]);
  vi.stubEnv('TZ', 'America/New_York');
  callHistory.startCall({ ...CALL, startTime: Date.parse(next) });
  // In New York the first two calls fall at 17:00 and 19:00 on 10 June and now share a group,
  // while the new one is at 8:00 on 11 June.
  expect(listSizes()).toEqual([1, 2]);
});

test('the 200 newest calls are stored, and no contact', () => {
  // The start times run from 0 to 200, and the one at 0 is left out.
  const stored = createData(...Array.from({ length: 201 }, (_, startTime) => ({ startTime }))).getSnapshot();
  const { callHistory } = new DialerData(() => 's', stored);
  expect(stored.contacts).toEqual({});
  expect(callHistory.groupedItems.map(({ size }) => size)).toEqual([200]);
  expect(callHistory.items.at(-1)?.startTime).toBe(1);
});
