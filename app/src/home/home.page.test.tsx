/*
 * Runs the home screen in a real browser against a test server, as a user with an account, with
 * another one, or with none. Most tests start the page through one helper, steer the server with
 * commands that fail, hold or release a request, and then wait for what the screen shows. Where
 * the order of answers matters, a request is held, awaited until it is caught, and lifted only
 * after the checks in between.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { loadLateViews } from '../shared';
import {
  actAs,
  findAccessibilityFaults,
  hangUp,
  placeCall,
  startCallPage,
  startQuietPage,
  SELF_SIGNED,
  shownMessages,
  type TestPage,
  type TestPageOptions,
} from '../testing';

const button = (name: string | RegExp) => page.getByRole('button', { name });
/**
 * Locators look for their element at each use, so these constants serve all the tests, also after
 * the page has changed.
 */
const dialog = page.getByRole('dialog');
const conferences = page.getByRole('region', { name: /^My conferences/ });
const history = page.getByRole('region', { name: 'Call history' });
/**
 * A permanent conference of one's own is listed twice under "all", once among the regulars, so the
 * first match is taken.
 */
const row = (text: string) => conferences.getByRole('listitem').filter({ hasText: text }).first();

/**
 * Reads the page at once, without waiting. Where the tiles may still be coming, poll this function
 * instead of calling it once.
 */
const listQuickActions = () =>
  [...page.getByTestId('home-quick-actions').element().querySelectorAll('.button-info__primary-text')].map(
    ({ textContent }) => textContent,
  );
const checkScreen = async () =>
  expect(await findAccessibilityFaults(document.querySelector('.quick-start')!)).toEqual([]);

/**
 * The menu is the last button of a row, whatever stands before it. Its items are sought in the
 * whole page, not inside the row.
 */
async function choose(rowText: string, item: string) {
  await row(rowText).getByRole('button').last().click();
  await page.getByText(item, { exact: true }).click();
}

/**
 * Notifications left from the start are removed before the page is shown, so a test meets only
 * those that it causes.
 */
async function startAs(signedInAs: 'anna' | 'ben', options: TestPageOptions = {}) {
  const started = await startCallPage({ signedInAs, ...options });
  await started.root.application.commands.notifications.removeAll();
  started.show();
  return started;
}

/** A new right makes the list ask at once. */
const pollNow = ({ root }: TestPage, conference: string) =>
  root.profileStore.executableActions.addConferenceModeratePermissions.execute(conference);

/**
 * Both directions are replaced, so a test neither depends on the real clipboard nor overwrites it.
 * The returned function gives all the texts written so far, in order, and is meant to be polled.
 */
function watchClipboard(text = '') {
  const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  const readText = vi.spyOn(navigator.clipboard, 'readText').mockResolvedValue(text);
  onTestFinished(() => [writeText, readText].forEach((spy) => spy.mockRestore()));
  return () => writeText.mock.calls.flat();
}

test('without an account there are two columns; the join dialog reads a link, and gives the keyboard back', async () => {
  await startQuietPage();
  await expect.element(history).toHaveTextContent('No call history');
  expect(listQuickActions()).toEqual(['Join the conference', 'Log in', 'Settings devices']);
  await expect.element(conferences).not.toBeInTheDocument();
  await checkScreen();

  // Set before the dialog opens, because the field is filled from the clipboard on opening.
  watchClipboard('https://meet.example/client?conference=3002&pin=NDcxMQ%3D%3D');
  const join = button(/^Join the conference/);
  // Opened with the keyboard from a focused button, so that the last step can check that Escape
  // returns the focus to that button.
  join.element().focus();
  await userEvent.keyboard('{Enter}');
  // The link comes apart into conference, host and PIN, and the field joins them as
  // number@host#PIN.
  await expect.element(dialog.getByRole('textbox')).toHaveValue('3002@meet.example#4711');
  await expect.element(dialog.getByRole('textbox')).toHaveFocus();
  await expect.element(dialog.getByRole('list')).toHaveTextContent(/meet\.example.*3002.*4711/);
  expect(await findAccessibilityFaults(dialog.element())).toEqual([]);
  // What came from the clipboard gives way to what is typed or pasted.
  await userEvent.keyboard('3002@nowhere');
  await expect.element(dialog.getByRole('textbox')).toHaveValue('3002@nowhere');
  await expect.element(dialog).toHaveTextContent(/server.*(invalid|incorrect)|(invalid|incorrect).*server/i);
  await expect.element(dialog.getByRole('button', { name: 'Connect' })).toBeDisabled();
  await userEvent.keyboard('{Escape}');
  await expect.element(join).toHaveFocus();

  await button(/^Log in/).click();
  await expect.element(page.getByTestId('add-connection-profile-panel')).toBeVisible();
});

test('the rows of the list start, cancel, copy, invite and call', async () => {
  const started = await startAs('anna');
  const { root, server } = started;
  const copied = watchClipboard();
  await expect.element(row('(3002)')).toHaveTextContent(/participants.*before the start/);
  await expect.poll(listQuickActions).toContain('Create a conference');
  await checkScreen();

  await choose('(3002)', 'Copy conference link');
  // The link carries the PIN because the row asks for it with withPin.
  await expect.poll(copied).toEqual([`https://${server.host}/client?conference=3002&pin=NDcxMQ%3D%3D`]);
  await expect.element(conferences.getByRole('status')).toHaveTextContent('Copied');
  const openUrl = vi.spyOn(root.shellApi, 'sendOpenExternalUrl');
  await choose('(3002)', 'Invite by Email');
  await expect.poll(() => openUrl.mock.lastCall?.[0]).toMatch(/^mailto:.*3002/s);
  await choose('(3002)', 'Cancel a conference');
  await expect.element(dialog).toHaveTextContent('Delete a conference?');
  // Declining comes first: the second attempt can only open the menu if the row is still there.
  await dialog.getByRole('button', { name: 'No', exact: true }).click();
  await choose('(3002)', 'Cancel a conference');
  await dialog.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect.element(row('(3002)')).not.toBeInTheDocument();

  const anna = await actAs(server, 'anna');
  // Stopped by a request straight to the server, past the page, so the list can learn of it only
  // from a poll. That is asked for at once instead of waiting for the interval.
  await anna.ask('POST', 'v1/stop_conference', { conference: '3001' });
  pollNow(started, '1');
  await expect.element(row('(3001)')).toHaveTextContent('Stopped');
  await row('(3001)').getByRole('button', { name: 'Start a conference' }).click();
  await expect.element(row('(3001)').getByRole('button', { name: 'Call' })).toBeEnabled();

  await conferences.getByRole('button', { name: 'Participant' }).click();
  // A row with a "Call" button is taken for a running conference; the details offer to connect
  // only for those.
  const running = conferences.getByRole('listitem').filter({ has: page.getByRole('button', { name: 'Call' }) });
  await running.filter({ hasText: 'participant' }).first().getByRole('button').last().click();
  await page.getByText('Conference details').click();
  await expect.element(dialog).toHaveTextContent(/Conference information.*Launched/);
  expect(await findAccessibilityFaults(dialog.element())).toEqual([]);
  // Enter stands for the "Connect" button here. The call then closes the dialog and covers the
  // list, which comes back into use only after hanging up.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('timer')).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.element(conferences).not.toBeInTheDocument();
  await hangUp(root);
  await expect.element(history.getByRole('listitem')).toBeVisible();
});

test('a conference is scheduled in a dialog of its own where the server has no editor', async () => {
  const { server, restart } = await startAs('anna');
  // Without an answer about its version the server counts as one that has no conference editor.
  // The client is restarted to find that out.
  await server.command('fail', { path: '/api/v2/version', status: 404 });
  const restarted = await restart();
  restarted.show();
  await button(/^Schedule a conference/).click();
  await expect.element(dialog.getByRole('combobox')).toBeVisible();
  expect(await findAccessibilityFaults(dialog.element())).toEqual([]);
  // Nothing is filled in: the form has to be valid with the values it opens with. The second Enter
  // closes the confirmation.
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog).toHaveTextContent('Conference scheduled');
  expect(await findAccessibilityFaults(dialog.element())).toEqual([]);
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog).not.toBeInTheDocument();
});

test('who starts a quick conference is offered to fill it', async () => {
  const { root } = await startAs('anna');
  // The first test that needs the offer's code may wait longer for it than for the call.
  await loadLateViews();
  // The offer opens by itself only when this setting is on.
  await root.notificator.inviteOrAddParticipants.autoOpenWindows.autoShow.activate();
  const offer = page.getByRole('dialog', { name: 'Invite or add participants' });
  await button(/^Start a quick conference/).click();
  await expect.element(offer.getByRole('listitem').first()).toBeVisible();
  expect(await findAccessibilityFaults(offer.element())).toEqual([]);
  await userEvent.keyboard('{Escape}');
  await expect.element(offer).not.toBeInTheDocument();
});

test('a quick conference that is given up before the server answers is removed, and not called', async () => {
  const { root, server, sip } = await startAs('anna');
  const start = button(/^Start a quick conference/);
  const creation = { path: '/api/v1/temporary_conference' };
  const removal = { path: '/api/v1/stop_conference' };
  // Both requests are held, so the test decides when each is answered. The removal is set up
  // before the start, as it follows the late answer without a further step of the test.
  await server.command('fail', { ...creation, wait: true });
  await server.command('fail', { ...removal, wait: true });
  await start.click();
  await server.command('caught', creation);
  await expect.element(start).toBeDisabled();
  // Given up while the creation is surely under way, since it has been caught. The button must be
  // free again before the server answers.
  root.giveUpNewCalls();
  await expect.element(start).toBeEnabled();
  await server.command('lift', creation);
  // Catching the removal proves that the client cleans up the conference that was created after
  // all. Only then does it make sense to check that no INVITE was sent and no message shown.
  await server.command('caught', removal);
  await server.command('lift', removal);
  expect([sip.sent('INVITE'), shownMessages(root)]).toEqual([[], []]);
});

test('a half-filled form outlasts a failed poll and a lost connection, and the columns come back', async () => {
  const started = await startAs('anna');
  const { server } = started;
  const path = '/api/v2/participation/conferences';
  const subject = dialog.getByRole('textbox').first();
  await expect.poll(listQuickActions).toContain('Create a conference');
  await choose('(3001)', 'Conference settings');
  await expect.element(subject).toHaveValue('Weekly planning');
  // The text differs from what the server gave, so finding it later shows that the form was
  // neither mounted anew nor filled again.
  await subject.fill('Half typed');

  await server.command('fail', { path, status: 500 });
  pollNow(started, '1');
  await expect.element(page.getByText("Couldn't get a list of conferences")).toBeVisible();
  await expect.element(subject).toHaveValue('Half typed');
  await server.command('lift', { path });
  // Cut for far longer than the checks below need, then ended by hand with zero seconds, so the
  // connection can't return between them.
  await server.command('cut/1001', { seconds: 600 });
  await expect.element(page.getByText('There is no connection to the server')).toBeVisible();
  await expect.element(page.getByText('Change connection profile or create a new one')).toBeVisible();
  await expect.element(subject).toHaveValue('Half typed');
  await server.command('cut/1001', { seconds: 0 });
  // The longer limit leaves time for the client to connect again by itself.
  await expect.element(page.getByText('(3001) Weekly planning').first(), { timeout: 30_000 }).toBeVisible();
  await expect.element(subject).toHaveValue('Half typed');
});

test.each([
  ['an editor', true],
  ['no editor', false],
])('whoever is picking people on a server with %s goes on after a failed poll', async (_, hasEditor) => {
  // Restarting gives another page, and the polls below have to go through that one.
  let started: TestPage = await startAs('anna');
  const { server } = started;
  if (!hasEditor) {
    await server.command('fail', { path: '/api/v2/version', status: 404 });
    started = await started.restart();
    started.show();
  }
  await choose('(3001)', 'Conference settings');
  // The button is named differently with and without an editor, so the pattern accepts both names.
  await dialog
    .getByRole('button', { name: /^Add( from contacts)?$/ })
    .first()
    .click();
  const picker = page.getByRole('dialog', { name: 'Adding participants' });
  await expect.element(picker).toBeVisible();

  await server.command('fail', { path: '/api/v2/participation/conferences', status: 503 });
  pollNow(started, '1');
  await expect.element(page.getByText("Couldn't get a list of conferences")).toBeVisible();
  await expect.element(picker).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(picker).not.toBeInTheDocument();
  // The right to "1" was granted above, so another number serves as the new one. The failure
  // hasn't been lifted and nothing was typed: with the picker gone, no dialog is expected to
  // remain after this poll.
  pollNow(started, '2');
  await expect.element(dialog).not.toBeInTheDocument();
});

test('no error is told while the server is still asked who the user is', async () => {
  const { server, restart } = await startAs('anna');
  const path = '/api/v1/profile';
  await server.command('fail', { path, wait: true });
  const restarted = await restart();
  restarted.show();
  // Once the request is caught the client is surely waiting for its answer, so the texts below are
  // checked in that state and not before it.
  await server.command('caught', { path });
  await expect.element(page.getByText('Change connection profile or create a new one')).toBeVisible();
  await expect.element(page.getByText('Connecting to server')).toBeVisible();
  await server.command('lift', { path });
  await expect.element(row('(3001)')).toBeVisible();
});

test('whoever waits for a server with an unknown certificate reads that, before any connection was lost', async () => {
  const { server, restart } = await startAs('anna', { shellApi: SELF_SIGNED });
  const path = '/api/v1/profile';
  // Holding the profile keeps the page in the state of connecting, where the reason about the
  // certificate has to be readable already.
  await server.command('fail', { path, wait: true });
  (await restart()).show();
  await expect.element(page.getByText('Connecting to server')).toBeVisible();
  await expect.element(page.getByText("The server's certificate was not confirmed")).toBeVisible();
  await checkScreen();
  await server.command('lift', { path });
  await expect.element(row('(3001)')).toBeVisible();
});

test('"Retry" registers with the password that the server has meanwhile given the account', async () => {
  const { server } = await startAs('anna');
  await expect.element(row('(3001)')).toBeVisible();
  // The client would ask for it by itself, but as late as possible.
  vi.spyOn(Math, 'random').mockReturnValue(0.999);
  // Math.random is shared by the whole page, so it is restored even if the test fails midway.
  onTestFinished(() => void vi.restoreAllMocks());
  // The password is renewed before the cut: the client then tries to register with the old one,
  // which is what brings up the error.
  await server.command('renew/1001');
  await server.command('cut/1001');
  await expect.element(page.getByText('Registration error in telephony'), { timeout: 50_000 }).toBeVisible();
  await checkScreen();
  await button('Set up connection').click();
  await expect.element(page.getByTestId('edit-connection-profile-panel')).toBeVisible();

  await button('Retry').click();
  await expect.element(row('(3001)')).toBeVisible();
});

test('a call closes the dialogs that would lie over it, and gives back what was typed into a form', async () => {
  const { root } = await startAs('anna');
  // Neither dialog holds any input here, so both simply have to be gone during the call. The form
  // with text in it is tried separately below.
  for (const action of [/^Create a conference/, /^Join the conference/]) {
    /* oxlint-disable no-await-in-loop -- one call after the other */
    await button(action).click();
    await expect.element(dialog.getByRole('textbox').first()).toBeVisible();
    await placeCall(root, '3025');
    await expect.element(dialog).not.toBeInTheDocument();
    await hangUp(root);
    /* oxlint-enable no-await-in-loop */
  }

  await button(/^Create a conference/).click();
  // The keys go to whatever has the focus, so the test waits for the field before typing.
  await expect.element(dialog.getByRole('textbox', { name: /^Name/ })).toHaveFocus();
  await userEvent.keyboard('Half typed');
  await placeCall(root, '3025');
  await expect.element(dialog).not.toBeInTheDocument();
  // Pressed during the call, when the form is out of sight: it must not discard the text that is
  // expected back after hanging up.
  await userEvent.keyboard('{Escape}');
  await hangUp(root);
  await expect.element(dialog.getByRole('textbox', { name: /^Name/ })).toHaveValue('Half typed');

  await dialog.getByRole('button', { name: 'Create conference' }).click();
  // Being in the document wouldn't be enough: the new conference has to be scrolled into view.
  await expect.element(row('Half typed')).toBeInViewport();
});

test('the default window shows whole names beside a panel, and a long link leaves the history in sight', async () => {
  const { root, server } = await startAs('anna');
  await page.viewport(1410, 850);
  // The panel takes width from the columns, which makes this the tight case for the names.
  root.navigation.toDialpad();
  await expect.element(row('(3022)')).toBeVisible();
  const names = [...conferences.element().querySelectorAll('.conferences-list__name')];
  // Content wider than its box is a name that has been cut off. Comparing with an empty list makes
  // a failure show the elements concerned.
  expect(names.filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth)).toEqual([]);

  // A number of 5000 characters without a space can't be wrapped at words, and its card still has
  // to stay below a third of the column.
  const call = { number: 'a'.repeat(5000), serverUrl: server.host, serverIp: '127.0.0.1', startTime: Date.now() };
  root.callHistoryStore.startCall({ ...call, type: 'SUCCESSFUL_OUTGOING_CALL' });
  const [card, whole] = [history.getByRole('listitem'), history];
  await expect.element(card).toBeVisible();
  const heightOf = (place: typeof card) => place.element().getBoundingClientRect().height;
  expect(heightOf(card)).toBeLessThan(heightOf(whole) / 3);
});

test('ben has two quick actions, and a history that groups a day, copies a number and grows as it scrolls', async () => {
  const { root, server } = await startAs('ben');
  const copied = watchClipboard();
  const cards = history.getByRole('listitem');
  await expect.element(history).toBeVisible();
  expect(listQuickActions()).toEqual(['Join the conference', 'Settings devices']);
  await page.viewport(1410, 850);
  const [tile, column] = [button(/^Join the conference/), history].map((place) => place.element().clientHeight);
  expect(tile).toBeLessThan(column! / 4);
  // Eight calls over seven days: the last two share day 7 and the number 4007, so they form one
  // group and seven cards are expected. The index serves as the minute, so their times differ.
  for (const [index, day] of [1, 2, 3, 4, 5, 6, 7, 7].entries()) {
    const startTime = new Date(2026, 2, day, 14, index).getTime();
    const call = { number: String(4000 + day), serverUrl: server.host, serverIp: '127.0.0.1', startTime };
    root.callHistoryStore.startCall({ ...call, type: 'SUCCESSFUL_OUTGOING_CALL' });
    root.callHistoryStore.endCall({ endTime: startTime + 5000 });
  }
  await expect.element(cards.first()).toHaveTextContent(/2\s*4007/);
  await expect.element(cards.first().getByTitle('Number of calls: 2')).toBeVisible();
  // Five of the seven groups are drawn at first; scrolling to the last card brings the other two.
  expect(cards.all()).toHaveLength(5);
  await checkScreen();
  await cards.first().getByRole('button', { name: /4007@/ }).click();
  // The number is copied with its server, although it was stored without one.
  await expect.poll(copied).toEqual([`4007@${server.host}`]);

  cards.last().element().scrollIntoView();
  await expect.poll(() => cards.all().length).toBe(7);
  // The newest day comes first, so the last card is that of day 1 and asks about calling 4001.
  await cards.last().getByRole('button', { name: 'Call' }).click();
  await expect.element(dialog).toHaveTextContent('4001');
});
