// Loaded beforehand: on a busy computer the first test would wait too long for the views to be compiled.
import './late';

import { startOwnServer } from '@pelora/practice-server/page';
import type { ShellApi } from '@pelora/shell-bridge';
import { when } from 'mobx';
import { applyPatch } from 'mobx-state-tree';
import { expect, test } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';

import {
  actAs,
  findAccessibilityFaults,
  hangUp,
  IN_WORKSPACE,
  placeCall,
  practiceProfile,
  shownMessages,
  startQuietPage,
  storeProfiles,
  waitUntilRegistered,
} from '../testing';
import { buildPollMessage } from './messages/content';

/**
 * Locators look for their element at each use, so they can stand here before any page is open.
 */
const panel = page.getByTestId('user-chat-panel');
const rows = panel.getByRole('listitem');
const input = page.getByPlaceholder('Your message...');
/**
 * An exact name, so that "No" doesn't also find longer names that contain it.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Returns the element of this moment; after the panel has been drawn anew it must be asked again.
 */
const findScroller = () => panel.getByRole('list').element().parentElement!;

async function openChat(signedInAs: 'anna' | 'ben', conference: string, shellApi?: Partial<ShellApi>) {
  const started = await startQuietPage({ signedInAs, shellApi });
  const { root, server } = started;
  // Kept apart from the start so that a test can hang up and come back, or enter another
  // conference.
  const enter = async (number: string) => {
    await placeCall(root, number);
    // The chat can't be opened before its route has become available.
    await when(() => root.navigationStore.getRouteById('user-chat')?.available === true);
    root.navigation.toUserChat();
    await expect.element(input).toBeVisible();
  };
  await waitUntilRegistered(root);
  await enter(conference);
  // Clara writes straight to the server, so her messages reach the page as those of another
  // participant.
  const clara = await actAs(server, 'clara');
  const write = (message: string) => clara.ask('POST', 'v1/messages', { conference, message });
  return { ...started, enter, clara, write };
}

test("strangers' text is shown as typed, links only to the web, and doesn't widen the panel", async () => {
  const { clara, root, write } = await openChat('anna', '3001');
  const markup = '<img src="/x"><b>bold</b>';
  await expect.element(panel.getByText('No messages')).toBeVisible();
  // The name is hostile as well: markup, then 90 letters without a place to break.
  await clara.ask('POST', 'v1/messages/display_name', { value: markup + 'N'.repeat(90) });
  // High enough to have all four messages drawn together, as the checks below count on their rows.
  await page.viewport(1280, 1600);
  await write(
    `${markup}\n\u202E https://example.org/a file:///etc/passwd ftp://a.example mailto:a@b.org a@b.org javascript://x/`,
  );
  await write('W'.repeat(100));
  // Begins like a poll but breaks off, so it has to appear as ordinary text.
  await write('[POLL]{\n  "pollId":');
  await write(buildPollMessage({ pollId: 'p', question: markup, options: [markup, 'O'.repeat(90)], mode: 'single' }));

  await expect.element(panel.getByRole('radio', { name: markup })).toBeInTheDocument();
  await expect.element(rows.nth(2)).toHaveTextContent('[POLL]{ "pollId":');
  // `toHaveTextContent` folds white space, so the kept line break is checked through `innerText`.
  expect((rows.nth(2).element() as HTMLElement).innerText).toContain('\n  "pollId":');
  expect(panel.element().querySelector('img, b')).toBeNull();
  expect(rows.nth(1).getByText(/N{90}/).element().clientHeight).toBeLessThan(30); // a single line
  const links = [...panel.element().querySelectorAll('a')].map(({ href, target }) => [href, target]);
  // Of six words that look like addresses, just the one with https becomes a link.
  expect(links).toEqual([['https://example.org/a', '_blank']]);
  // U+202E turns the direction of the text after it and could disguise an address, so it must not
  // reach the page.
  expect(panel.element().textContent).not.toContain('\u202E');
  // Equal widths mean that nothing sticks out sideways, in spite of the long runs of N, W and O.
  expect(findScroller().scrollWidth).toBe(findScroller().clientWidth);
  expect(await findAccessibilityFaults(panel.element())).toEqual([]);

  await button('Add poll').click();
  await expect.element(page.getByLabelText('Poll topic')).toHaveFocus();
  // The form starts with two answers, so index 0 becomes "Option 3". The text is typed without
  // choosing the new field, which must have taken the focus by itself.
  for (const [index, answer] of ['Third', 'Fourth', 'Fifth'].entries()) {
    await page.getByPlaceholder('Add option').click();
    await userEvent.keyboard(answer);
    await expect.element(page.getByPlaceholder(`Option ${index + 3}`)).toHaveValue(answer);
  }
  expect(await findAccessibilityFaults(document.querySelector('.poll-form')!)).toEqual([]);

  await root.setLocale('de');
  // The rows are already on the screen when the language changes, so their dates have to be
  // written anew.
  await expect.element(rows.first()).toHaveTextContent(/\d\.\d{1,2}\.\d{4}, \d\d:\d\d/);
});

test('a long chat opens at its end and draws few rows; all are reached, and what comes back is as it was left', async () => {
  const { write } = await openChat('ben', '90001');
  await expect.element(rows.last()).toHaveTextContent('Tim 39');
  await expect.element(rows.last()).toBeInViewport();
  await write(buildPollMessage({ pollId: 'p', question: 'Lunch?', options: ['Yes', 'No'], mode: 'multiple' }));
  await expect.element(button('Vote')).toBeInViewport();
  // New messages are announced in a separate log, with the author and, for a poll, its question
  // instead of its raw text.
  await expect.element(panel.getByRole('log')).toHaveTextContent(/^Clara.*: Lunch\?$/);
  // Chosen but not voted: this choice exists nowhere but in the page, and is looked for again
  // further down.
  await panel.getByText('No', { exact: true }).click();

  const scroller = findScroller();
  scroller.scrollTop = 0;
  await expect.element(rows.first()).toHaveTextContent(/the quick brown https.*Ada 0/);
  // The list is far longer; rows out of sight are taken out of the document.
  expect(rows.elements().length).toBeLessThan(25);
  await write('Meanwhile');
  await expect.element(panel.getByRole('log')).toHaveTextContent('Meanwhile');

  // Rows above turn out higher than reckoned; the one being read must move only as far as was scrolled.
  const settle = async () => {
    // Heights are known only after drawing, so a few frames are given for measuring and
    // correcting.
    for (let frame = 0; frame < 4; frame += 1) await new Promise(requestAnimationFrame);
  };
  // Jumps into the middle, among rows that haven't been drawn yet.
  scroller.scrollTop = 300_000;
  await settle();
  // Finds the first row that begins below the upper edge, which is the one whose place a reader
  // would notice.
  const isInView = (row: Element) => row.getBoundingClientRect().top > scroller.getBoundingClientRect().top;
  const read = rows.elements().find(isInView)!;
  const before = read.getBoundingClientRect().top;
  scroller.scrollTop -= 250;
  await settle();
  // Scrolling up by 250 must move the row down by as much. The precision of -1 allows a difference
  // of less than 5 pixels.
  expect(read.getBoundingClientRect().top - before).toBeCloseTo(250, -1);

  scroller.scrollTop = scroller.scrollHeight;
  // The row of the poll had left the document in between, and its choice is still there.
  await expect.element(page.getByRole('checkbox', { name: 'No' })).toBeChecked();
  // Rows that come back must not appear with the animation of something new.
  expect(rows.elements().flatMap((row) => row.getAnimations())).toEqual([]);

  // Leaves the end, so that the own message below has to bring the list back there.
  scroller.scrollTop -= 200;
  await settle();
  await write('From somebody else');
  await expect.element(panel.getByRole('log')).toHaveTextContent('From somebody else');
  await input.fill('Mine');
  await userEvent.keyboard('{Enter}');
  await expect.element(rows.last()).toHaveTextContent('Mine');
  await expect.element(rows.last()).toBeInViewport();
  // The list itself must not be live, or rows drawn while scrolling would be read out as news.
  expect(panel.getByRole('list').element().ariaLive).toBeNull();
});

test('whoever is writing goes on after an emoji, a removed answer and a closed poll, and nobody else is led to write', async () => {
  await openChat('ben', '3001');
  await button('Select emoji').click();
  await button('ALIEN').first().click();
  // Typed without a click into the input: choosing an emoji has to give the focus back.
  await userEvent.keyboard(' says ');
  await button('Add poll').click();
  await page.getByPlaceholder('Add option').click();
  await userEvent.keyboard('Thi');
  await expect.element(page.getByPlaceholder('Option 3')).toHaveFocus();
  // Removing the first answer turns "Option 3" into "Option 2" while the user is in it. "Thi" and
  // "rd" must still meet in one field.
  await button('Remove').first().click();
  await userEvent.keyboard('rd');
  await expect.element(page.getByPlaceholder('Option 2')).toHaveValue('Third');
  // Escape closes the poll, and "hi" goes on in the message that was being written before.
  await userEvent.keyboard('{Escape}hi');
  await expect.element(input).toHaveValue('👽 says hi');

  // A click on plain text takes the focus out of the input, so this time nobody is writing.
  await panel.getByText('No messages').click();
  await button('Add poll').click();
  await expect.element(page.getByLabelText('Poll topic')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByLabelText('Poll topic')).not.toBeInTheDocument();
  // The focus returns to where it was, here nowhere, and not into the input.
  expect(document.activeElement).toBe(document.body);
});

test('a word that is composed in the field for a new answer stays one word', async () => {
  await openChat('ben', '3001');
  await button('Add poll').click();
  await page.getByPlaceholder('Add option').click();
  // Sends the steps of an input method through the browser's protocol, with the cursor at the end
  // of each. If the first letter replaced the field by another, the composition would break off.
  for (const text of ['n', 'ni', "ni'h"])
    await cdp().send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
  await cdp().send('Input.insertText', { text: '你好' });
  await expect.element(page.getByPlaceholder('Option 3')).toHaveValue('你好');
  await expect.element(page.getByPlaceholder('Option 3')).toHaveFocus();
});

test('what is half written waits while the user looks elsewhere, and for a call that comes back', async () => {
  const { root, enter } = await openChat('ben', '3001');
  await input.fill('Half a sen');
  await button('Add poll').click();
  await page.getByLabelText('Poll topic').fill('Lunch?');
  root.navigation.toParticipants();
  // The input really has to be gone, or the next check would prove nothing about keeping the text.
  await expect.element(input).not.toBeInTheDocument();

  root.navigation.toUserChat();
  await expect.element(input).toHaveValue('Half a sen');
  await button('Add poll').click();
  await expect.element(page.getByLabelText('Poll topic')).toHaveValue('Lunch?');

  // A new call to the same conference, so the text has to outlive the call and not just the panel.
  await hangUp(root);
  await enter('3001');
  await expect.element(input).toHaveValue('Half a sen');
});

test('a message is told, and listed with the notifications, only while the shell knows the user elsewhere', async () => {
  let isFocused = true;
  const { shell, write } = await openChat('ben', '3001', { hasFocus: () => Promise.resolve(isFocused) });
  await write('Look here');
  // Waits until the first message has asked for the focus; changing the answer earlier could have
  // it told as well.
  await expect.poll(() => shell.sent('hasFocus')).toHaveLength(1);
  isFocused = false;
  window.focus();
  // The document has the focus, yet the shell says otherwise, and the shell is what counts.
  expect(document.hasFocus()).toBe(true);
  await write('Are you there?');
  await expect.poll(() => shell.sent('hasFocus')).toHaveLength(2);
  // Two parts after splitting mean that the notice was sent exactly once, for the second message.
  await expect.poll(() => JSON.stringify(shell.sent('sendSystemNotify')).split('newMessageFrom')).toHaveLength(2);
});

test('what is half written is not for the next account or another server, and a guest finds it again', async () => {
  const { root } = await startQuietPage({
    stored: (server) => ({
      ...IN_WORKSPACE,
      ...storeProfiles('Kim', ...(['anna', 'ben', undefined] as const).map((who) => practiceProfile(server, who))),
    }),
  });
  const signInAs = async (uuid: string, number: string) => {
    root.connectionSettingsStore.setCurrentConnectionProfile({ uuid });
    // Waits for the new account's number, so that the call isn't placed as the user before.
    await when(() => root.userConnectionStateStore.state.getUser() === number);
    await placeCall(root, '3001');
    await when(() => root.navigationStore.getRouteById('user-chat')?.available === true);
    root.navigation.toUserChat();
    await expect.element(input).toBeVisible();
  };
  await signInAs('anna', '1001');
  await input.fill("Anna's");
  await hangUp(root);
  await signInAs('ben', '1002');
  await expect.element(input).toHaveValue('');
  await hangUp(root);

  root.connectionSettingsStore.setCurrentConnectionProfile({ uuid: 'guest' });
  // A guest gets the chat under another route than a signed-in user, hence the separate helper.
  const callAsGuest = async (number: string) => {
    await root.callToServerByNumber(number);
    await when(() => root.navigationStore.getRouteById('session-chat')?.available === true);
    root.navigation.toSessionChat();
    await expect.element(input).toBeVisible();
  };
  const leave = async () => {
    await root.hangUpAllCalls();
    // The next call must not begin before the last one has ended.
    await when(() => !root.hasAnyCallActive());
  };
  await callAsGuest('3001');
  await input.fill("A guest's");
  await leave();
  await callAsGuest('3001');
  // A guest has no account number to be recognised by, and still finds the text after a new call.
  await expect.element(input).toHaveValue("A guest's");
  await leave();
  const elsewhere = await startOwnServer();
  // The same number on another server is another conference, so the number alone must not bring
  // the text back.
  await callAsGuest(`3001@${elsewhere.host}`);
  await expect.element(input).toHaveValue('');
});

test('a refused message comes back into the input, but not in the next conference; no token is logged', async () => {
  const { root, server, shell, enter } = await openChat('ben', '60001');
  await input.fill('Keep me');
  // Holds the element itself, since the locator would find its successor.
  const form = input.element();
  await userEvent.keyboard('{Enter}');
  // The failed sending makes the chat begin anew, which replaces the input. Without waiting for
  // that, the old input could be the one checked.
  await expect.poll(() => form.isConnected).toBe(false);
  await expect.element(input).toHaveValue('Keep me');

  await hangUp(root);
  expect(root.userChatFeature.chatService.isStarted).toBe(false);
  await enter('3001');
  await expect.element(input).toHaveValue('');
  // Shows that the log did record the failure; otherwise the missing token below would say little.
  expect(shell.logText()).toContain('chat error');
  expect(shell.logText()).not.toContain(root.getActiveAccessToken(server.host));
});

test("a moderator's command that fails says so, and a question that is declined does nothing", async () => {
  const { root, server, write } = await openChat('anna', '3001');
  const choose = async (entry: string) => {
    // The menu is opened only if the entry isn't on the screen already.
    if (!page.getByText(entry, { exact: true }).query()) await panel.getByRole('button', { name: 'Actions' }).click();
    await page.getByText(entry, { exact: true }).click();
  };
  await write('Stays');
  // Makes the server refuse the change of the conference, so that disabling fails with a status of
  // 500.
  await server.command('fail', { path: '/api/v1/webcast/:conference', method: 'PATCH', status: 500 });
  await choose('Disable chat');
  await expect.poll(() => shownMessages(root)).toEqual(['failedToDisableChat']);

  await choose('Clear chat');
  await button('No').click();
  await expect.element(rows).toHaveTextContent('Stays');
  // A "no" is turned into a quiet success by `clearChat`, so no message may appear, and the
  // earlier one is gone too.
  await expect.poll(() => shownMessages(root)).toEqual([]);
});

test('Quillo is offered in a preview build, for as long as the user is signed in', async () => {
  const { root } = await startQuietPage({ signedInAs: 'ben' });
  const { quilloStore, navigation, appState } = root;
  await when(quilloStore.hasAvailable);
  // The store is available, but that alone isn't enough: without the preview flag there is no
  // route.
  expect(navigation.hasAvailableQuilloRoute()).toBe(false);

  // Sets the flag in the running state tree, as the page was started without it.
  applyPatch(appState.componentsManager, { op: 'replace', path: '/isPreviewVersion', value: true });
  quilloStore.logout();
  await quilloStore.login({ accessToken: 'token', serverUrl: 'server' });
  await button('Quillo').click();
  await expect.element(page.getByText('No messages')).toBeVisible();
  quilloStore.receiveMessage({ id: '1', text: 'Hello' });
  await expect.element(page.getByText('Hello')).toBeVisible();

  quilloStore.logout();
  // The entry disappears with the logout although the flag is still set.
  await expect.element(button('Quillo')).not.toBeInTheDocument();
});
