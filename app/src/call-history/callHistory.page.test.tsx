/*
 * Browser tests that follow calls from their record in `callHistoryStore` to the history panel and
 * the matches of the dial field. Some tests let practice users ring the page through the server
 * and then compare the stored entries, often after a restart. The tests of the panel and the
 * matches start from `startWithHistory`, which writes its calls straight into the store and places
 * none. The entries come newest first, and the expected lists rely on that order.
 */
import { createCamera } from '@pelora/practice-server/visitor';
import { noop } from '@pelora/utils';
import { when } from 'mobx';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { DIALPAD_ROUTE } from '../navigation';
import {
  actAs,
  findAccessibilityFaults,
  IN_WORKSPACE,
  practiceProfile,
  startCallPage,
  startQuietPage,
  startTestPage,
  storeProfiles,
  type TestPage,
  waitForContacts,
  waitUntilRegistered,
} from '../testing';

/**
 * Locators search the page anew at each use, so these can be set up before any page is drawn.
 */
const panel = page.getByRole('complementary');
const rows = panel.getByRole('listitem');
const field = page.getByRole('textbox', { name: 'Number' });

/**
 * Reduces an entry to what a test can foresee. The number is given as seen from the user's own
 * server, so a call there reads `3002#4711`, without a host. Of the duration only its presence
 * counts, since its length differs from run to run.
 */
const listCalls = ({ callHistoryStore, connectionSettingsStore }: TestPage['root']) =>
  callHistoryStore.items.map((item) => [
    item.type,
    item.getNumberToCallWithPin({ serverUrlUser: connectionSettingsStore.sipServerUrl }),
    item.callerId,
    item.duration !== undefined,
  ]);

/** Ben's page after calls to 3001 … 3012, of which the last is the newest and had a PIN. */
async function startWithHistory() {
  const started = await startQuietPage({ signedInAs: 'ben' });
  const { root, server } = started;
  for (let at = 1; at <= 12; at += 1) {
    // Month 2 is March, and `at` is the day: call 12 starts on 3/12/2026 at 2:05 PM, as the panel
    // test expects. The date is built in local time, so this holds in every time zone.
    const startTime = new Date(2026, 2, at, 14, 5).getTime();
    const call = { number: String(3000 + at), serverUrl: server.host, serverIp: '127.0.0.1', startTime };
    root.callHistoryStore.startCall({
      ...call,
      type: 'SUCCESSFUL_OUTGOING_CALL',
      dialedPin: at === 12 ? '4711' : undefined,
    });
    // 999 ms is just too short for a row to show, as it begins at 1000. The 61,400 ms of the
    // newest call read "1 minute 1 second".
    root.callHistoryStore.endCall({ endTime: startTime + (at === 12 ? 61_400 : 999) });
  }
  await waitForContacts(root);
  // The contact comes after its call was recorded, so a row can show this name only by looking it
  // up when it is drawn.
  root.contactsStore.addContact({ name: 'Weekly meeting', number: '3001' });
  await waitUntilRegistered(root);
  return started;
}

test('a call that a crash has cut off is told of once, and gets no duration', async () => {
  // It has a start but no duration, like a call whose end was never recorded.
  const call = { id: '1000', startTime: 1000, number: '3001', serverUrl: 'conf.example', serverIp: '10.0.0.1' };
  const { root, show, restart } = await startTestPage({
    stored: {
      ...IN_WORKSPACE,
      dailerDataStore: { contacts: {}, addressBook: {}, callHistory: { _items: { [call.id]: call } } },
    },
  });
  show();
  const notice = page.getByText('The call was lost');
  await expect.element(notice).toBeVisible();
  // Zero rather than undefined marks the entry as ended, so the restart below finds nothing left
  // to report.
  expect(root.callHistoryStore.items.map(({ duration }) => duration)).toEqual([0]);

  const next = await restart();
  next.show();
  await expect.element(page.getByRole('button', { name: 'Call history' })).toBeVisible();
  // `query()` looks once and doesn't wait. The button awaited above shows that the page is drawn
  // by then; without it, this check could pass too early.
  expect(notice.query()).toBeNull();
});

test('placed, missed, declined and answered calls are recorded, and are there after a restart', async () => {
  const { root, server, shell, restart } = await startCallPage();
  const { state } = root.userConnectionStateStore;
  const anna = await (await actAs(server, 'anna')).register('Anna');
  // Resolves once the page under test, number 1002, sees the call. The promise of `call` isn't
  // awaited, because it may last as long as the call; its rejection is swallowed, since several of
  // these calls are meant to fail.
  const ring = async () => {
    anna.call('1002', createCamera('red', 440)).catch(noop);
    await when(state.hasIncomingAvailable);
  };
  await waitForContacts(root);
  // The notification below must use this contact's name, while the history keeps the caller's own
  // name, "Anna".
  root.contactsStore.addContact({ name: 'Boss', number: `1001@${server.host}` });

  await root.callToServerByNumber('3002#4711');
  await when(state.hasCallActive);
  await root.hangUpAllCalls();

  await ring();
  anna.session.terminate();
  await when(state.hasIncomingFailed);
  await expect.poll(() => JSON.stringify(shell.sent('sendSystemNotify'))).toMatch(/MissedCall.*"Boss".*"call"/);

  await ring();
  await root.declineIncomingCall();

  await ring();
  // The name has 5 + 2000 characters. The history keeps the first 200, which is why 195 times "a"
  // are expected below.
  const clara = await (await actAs(server, 'clara')).register(`Clara${'a'.repeat(2000)}`);
  clara.call('1002', createCamera('blue', 550)).catch(noop);
  // Anna's call is ringing already, so having an incoming call proves nothing here. Waiting for
  // the number 1003 makes sure that both ring at once before both are ended; each must get its own
  // entry.
  await when(() => state.getIncomingNumber() === '1003');
  for (const { session } of [clara, anna]) session.terminate();
  await when(state.hasIncomingFailed);

  await ring();
  await root.answerIncomingCall();
  await when(state.hasCallActive);

  // The last call is still running when the client ends.
  const next = await restart();
  // The first entry is the call that was never hung up. It has a duration all the same, so the end
  // of the client must have closed it.
  expect(listCalls(next.root)).toEqual([
    ['SUCCESSFUL_INCOMING_CALL', '1001', 'Anna', true],
    ['MISSED_INCOMING_CALL', '1003', `Clara${'a'.repeat(195)}`, true],
    ['MISSED_INCOMING_CALL', '1001', 'Anna', true],
    ['DECLINED_INCOMING_CALL', '1001', 'Anna', true],
    ['MISSED_INCOMING_CALL', '1001', 'Anna', true],
    ['SUCCESSFUL_OUTGOING_CALL', '3002#4711', '', true],
  ]);
  // The PIN belongs in the history, where the last entry above has it, but must not get into the
  // log.
  expect(shell.logText()).not.toMatch(/\b4711\b/);
});

test('a call that rings when the connection breaks, or when the client ends, is recorded as missed', async () => {
  const { root, server, restart } = await startCallPage();
  const { state } = root.userConnectionStateStore;
  const anna = await (await actAs(server, 'anna')).register('Anna');
  const ring = async () => {
    anna.call('1002', createCamera('red', 440)).catch(noop);
    await when(state.hasIncomingAvailable);
  };
  await ring();
  // Breaks the connection of 1002 while Anna's call is still ringing there.
  await server.command('cut/1002');
  await when(state.hasIncomingFailed);
  anna.session.terminate();
  // A second call can reach the page only when it is registered again.
  await waitUntilRegistered(root);

  await ring();
  // Restarts while the second call still rings, with nobody having answered, declined or ended it.
  const next = await restart();
  // Exactly two equal entries: neither call is lost, and neither is recorded twice.
  expect(listCalls(next.root)).toEqual(Array(2).fill(['MISSED_INCOMING_CALL', '1001', 'Anna', true]));
});

test('a PIN is recorded with no other call, neither one that is missed meanwhile nor the next', async () => {
  const { root, server } = await startCallPage({ signedInAs: 'anna' });
  const { state } = root.userConnectionStateStore;
  await root.callToServerByNumber('3002#4711');
  await when(state.hasCallActive);
  // Clara rings and gives up while the call with the PIN is still active, so her entry is made
  // between the start and the end of that one.
  const clara = await (await actAs(server, 'clara')).register();
  clara.call('1001', createCamera('blue', 550)).catch(noop);
  await when(state.hasIncomingAvailable);
  clara.session.terminate();
  await when(state.hasIncomingFailed);
  await root.hangUpAllCalls();
  await root.temporaryConferenceRequester.request({ participants: [] });
  await when(state.hasCallActive);
  // From the newest: the conference, Clara's missed call, and the call to 3002, which alone has
  // the PIN.
  expect(root.callHistoryStore.items.map(({ dialedPin }) => dialedPin)).toEqual([undefined, undefined, '4711']);
});

test('the call of a guest is recorded once, and Tab completes it with its PIN', async () => {
  const { root } = await startQuietPage({
    // A function, because the profile needs the server, which exists only once the page is being
    // started.
    stored: (server) => ({ ...storeProfiles('Gus', practiceProfile(server)), appSettingsStore: { mode: 'WORKSPACE' } }),
  });
  await root.callToServerByNumber('3002#4711');
  await when(root.sessionConnectionStateStore.state.hasCallActive);
  await root.hangUpAllCalls();
  expect(listCalls(root)).toEqual([['SUCCESSFUL_OUTGOING_CALL', '3002#4711', '', true]]);

  root.navigation.toDialpad();
  await field.fill('30');
  // The button holds just the rest of the number: "30" is typed, "02#4711" is offered, and Tab
  // joins them to "3002#4711".
  await expect.element(panel.getByRole('button', { name: '02#4711', exact: true })).toBeVisible();
  await userEvent.keyboard('{Tab}');
  await expect.element(field).toHaveValue('3002#4711');
});

test('typing lists the matches in place of the keys, completes a name, and a click on a match calls', async () => {
  const { root } = await startWithHistory();
  root.addressBookStore.setAvailableWithGroups([
    { uuid: 'all', name: 'All', contacts: [{ uuid: 'ida', name: 'Ida Lind', number: '2004' }] },
  ]);
  root.navigation.toDialpad();
  const key = panel.getByRole('button', { name: '@', exact: true });

  await field.fill('301');
  await expect.element(panel.getByRole('button', { name: 'Call history (5)' })).toBeVisible();
  await expect.element(key).not.toBeInTheDocument();
  // A click on the heading of the matches brings the keys back, though the field still holds
  // "301".
  await panel.getByRole('heading').click();
  await expect.element(key).toBeVisible();

  // In lower case the name is found, but Tab leaves the field as typed. With its capital, "Ida" is
  // completed, and the field then takes the number 2004 instead of the name.
  await field.fill('ida');
  await expect.element(panel.getByRole('button', { name: 'Address book (1)' })).toBeVisible();
  await userEvent.keyboard('{Tab}');
  await expect.element(field).toHaveValue('ida');
  await field.fill('Ida');
  await userEvent.keyboard('{End}');
  await expect.element(field).toHaveValue('2004');

  await field.fill('Week');
  // The name and the number stand in adjoining elements, so the row's text has no space between
  // them.
  await rows.filter({ hasText: 'Weekly meeting3001' }).click();
  await when(() => root.userConnectionStateStore.state.getRoom() === '3001');
});

test('the panel pages, searches by name, and calls again after asking', async () => {
  const { root } = await startWithHistory();
  await page.getByRole('button', { name: 'Call history' }).click();
  // `\s` also matches the no-break space that the row puts between date and time.
  await expect.element(rows.first()).toHaveTextContent(/3012\s?3\/12\/2026\s2:05\sPM\s1 minute 1 second/);
  await expect.element(rows.nth(1)).not.toHaveTextContent('second');
  // Ten of the twelve calls are shown at first. "Show more" adds up to five, which brings the last
  // two, and the oldest is the call to 3001.
  expect(rows.elements()).toHaveLength(10);
  expect(await findAccessibilityFaults(panel.element())).toEqual([]);
  await panel.getByRole('button', { name: 'Show more' }).click();
  await expect.element(rows.last()).toHaveTextContent('Weekly meeting');

  const search = panel.getByPlaceholder('Search the call history');
  await search.fill('nobody');
  await expect.element(panel.getByText('No items matched your search criteria')).toBeVisible();
  // The leading space must not spoil the search. The click below also needs a single match, as a
  // locator refuses to click when it finds several rows.
  await search.fill(' weekly');
  await rows.click();
  await expect.element(page.getByRole('dialog')).toHaveTextContent('Weekly meeting');
  await userEvent.keyboard('{Enter}');
  await when(() => root.userConnectionStateStore.state.getRoom() === '3001');
});

test('a call is added to the contacts with its PIN, and then has their name', async () => {
  await startWithHistory();
  const history = page.getByRole('button', { name: 'Call history' });
  await history.click();
  await rows.first().getByRole('button', { name: 'Add to Contacts' }).click();
  // The form must take over the PIN too, or the new contact couldn't be called the way the entry
  // can.
  await expect.element(field).toHaveValue('3012#4711');
  await page.getByRole('textbox', { name: 'Name' }).fill('Retrospective');
  await panel.getByRole('button', { name: 'Done' }).click();
  await history.click();
  await expect.element(rows.first()).toHaveTextContent('Retrospective');
});

test('an entry is removed and the history cleared only after a yes', async () => {
  const { root } = await startWithHistory();
  // Waits for the dialog before pressing the key, which would otherwise go to the page, and for
  // its end, so that the next click isn't caught by it.
  const answer = async (key: string) => {
    await expect.element(page.getByRole('dialog')).toBeVisible();
    await userEvent.keyboard(key);
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  };
  await page.getByRole('button', { name: 'Call history' }).click();
  for (const [number, key] of [
    ['3012', '{Escape}'],
    ['3011', '{Enter}'],
  ] as const) {
    await rows.filter({ hasText: number }).getByRole('button', { name: 'Remove' }).click();
    await answer(key);
  }
  // 3010 moves up to second place only when 3011 is gone, so this waits for the removal. After
  // that, 3012 in first place shows that Escape has kept it.
  await expect.element(rows.nth(1)).toHaveTextContent('3010');
  await expect.element(rows.first()).toHaveTextContent('3012');

  await panel.getByRole('button', { name: 'Actions' }).click();
  await page.getByText('Clear history').click();
  await answer('{Enter}');
  await when(() => root.callHistoryStore.isEmptyHistory);
  // With nothing left to list, the panel gives way to the dialpad.
  expect(root.navigationStore.activeRoute?.id).toBe(DIALPAD_ROUTE.id);
});
