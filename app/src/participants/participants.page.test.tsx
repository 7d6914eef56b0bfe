/*
 * Tries the participants panels in a real browser. The first test mounts the moderator's tab alone
 * over a store that it fills itself, the second works as a moderator in a call whose server
 * refuses her commands, and the third follows a guest's list from the start of a call to its end.
 * Elements are found mostly by role and accessible name, so the wording of the labels is part of
 * what is tested.
 */
import { Profiler } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { TOUR_TEST_IDS } from '../test-ids';
import {
  findAccessibilityFaults,
  hangUp,
  IN_WORKSPACE,
  placeCall,
  practiceProfile,
  startCallPage,
  startQuietPage,
  storeProfiles,
} from '../testing';
import { ModerationParticipantsTab } from './late';
import { GONE, GUEST, listOf, person } from './testRecords';

/**
 * A text has to match the whole name here, while a pattern may match a part.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
/**
 * A part of the name is enough, so "Participate" also finds "Participate in the conference (17)"
 * whatever the count.
 */
const group = (name: string | RegExp) => page.getByRole('group', { name });
const rowsOf = (name: string | RegExp) => group(name).getByRole('listitem');
/**
 * Serves as a display name. It has to appear as these very characters and must not become an
 * image.
 */
const MARKUP = '<img src=x>';

test("the moderator's panel searches, pages and filters, keeps names plain, and draws only for a change", async () => {
  const { root, show } = await startQuietPage();
  const { participantsStore: store, userParticipantsActions: actions } = root;
  // The hand went up 62 minutes ago by the page's clock. The server's clock stands 60 minutes
  // back, so measured by it 2 minutes have passed, which is the time the row must show.
  const hand = { isRequestedWord: true, requestWordTimestampInMilliseconds: Date.now() - 3_720_000 };
  // The server's clock is an hour behind.
  const serverTimestampInMilliseconds = Date.now() - 3_600_000;
  // A function, so that each call gives new objects with equal content, as a poll would.
  const createList = () => ({
    ...listOf(
      person('1', { ...hand, serverTimestampInMilliseconds, displayName: MARKUP }),
      person('2', { isModerator: true, isShared: true, displayName: 'Long '.repeat(60), isMutedMicFromClient: true }),
      person('3', { ...GUEST, isSpectator: true }),
      person('4', { type: 'Surfo', showOnMosaicStatus: 'hidden', isMutedCameraFromServer: true }),
      person('5', GONE),
      person('6', { isOnline: false, isWatchingStream: true }),
      ...Array.from({ length: 17 }, (_, index) => person(`${100 + index}`, { watermark: `TEAM ${index}` })),
    ),
    purgatoryParticipants: [{ number: '9', name: 'Greta Guest' }],
  });
  store.setParticipants(createList());
  const sources = {
    getParticipants: store.getAllParticipants,
    getPurgatoryParticipants: store.getPurgatoryParticipants,
    hasEnabledStream: () => false,
    hasAvailableOpenRemoteBrowser: () => true,
    hasAvailableChangeWatermark: () => true,
    openRemoteBrowser: vi.fn(),
    openChangeWatermark: vi.fn(),
  };
  // Called for each render of anything under the Profiler.
  const onRender = vi.fn();
  show(
    <Profiler id="panel" onRender={onRender}>
      <div data-testid="column" style={{ width: 296, background: 'var(--ui-sys-color-surface)' }}>
        <ModerationParticipantsTab sources={sources} actions={actions} defaultStatusFilter="STATUS_ACTIVE" />
      </div>
    </Profiler>,
  );

  await expect.element(rowsOf('Raised hand (1)')).toHaveTextContent(/<img src=x>.*2 minutes ago/);
  const column = page.getByTestId('column').element();
  const heightOf = (name: string) => rowsOf(name).elements()[0]?.clientHeight;
  // No image came out of the markup, and the content is no wider than the column's 296 pixels, in
  // spite of a name of 300 characters.
  expect([column.querySelector('img'), column.scrollWidth]).toEqual([null, 296]);
  // The moderator has the long name, so equal heights show that it doesn't wrap onto more lines.
  expect(heightOf('Moderators')).toBe(heightOf('Participate'));
  expect(await findAccessibilityFaults(column)).toEqual([]);

  // Forgets the renders of mounting, so that only those after the next list count.
  onRender.mockClear();
  store.setParticipants(createList());
  // A render could still come a little later, and a check that something did not happen can't wait
  // for it by itself.
  await new Promise(requestAnimationFrame);
  expect(onRender).not.toHaveBeenCalled();

  await button('Remote browser').click();
  // Number 4 is the record of type Surfo.
  expect(sources.openRemoteBrowser).toHaveBeenCalledExactlyOnceWith('4');
  await button('Connect to conference').click();
  // Once one answer for the waiting person is given, the opposite one must not be open to a click.
  await expect.element(button('Disconnect from auto attendant')).toBeDisabled();

  const search = page.getByRole('textbox', { name: 'Search participants' });
  // The watermarks read "TEAM 0" and so on, so the search has to look at captions too and ignore
  // case.
  await search.fill('team');
  await expect.element(group('Moderators (0)')).toHaveTextContent('No items matched');
  await button('Show more').click();
  // All 17 match, but the rows come in pages: one click on the button brings them to 15.
  await expect.element(rowsOf('Participate in the conference (17)')).toHaveLength(15);
  await button('Clear').click();
  // Clearing the search also takes the list back to its first 10 rows.
  await expect.element(rowsOf('Participate')).toHaveLength(10);
  // The focus must go back to the field and not be lost with the click on the button.
  await expect.element(search).toHaveFocus();

  // The 22 are numbers 1 to 4, number 6, who is offline but watches the stream, and the 17 others.
  // This is the only status on, so the click must leave it on.
  await button('Active 22').click();
  await expect.element(button('Active 22')).toHaveAttribute('aria-pressed', 'true');
  // This click turns both statuses on, and the next turns active off, which leaves the
  // disconnected alone.
  await button('Disconnected 1').click();
  await button('Active 22').click();
  await expect.element(page.getByRole('heading')).toHaveLength(2);
  await expect.element(rowsOf('Disconnected (1)').getByRole('button', { name: 'Call' })).toBeVisible();
  // Only one person, online, is left, so the filter finds nobody and the panel must say so.
  store.setParticipants(listOf(person('1')));
  await expect.element(page.getByText('Disconnected participants are absent')).toBeVisible();
});

test('what the server refuses changes nothing and says why; the caption form ends with the call', async () => {
  const { root, show } = await startCallPage({
    signedInAs: 'anna',
    stored: { appSettingsStore: { mode: 'WORKSPACE', isAutoOpenParticipants: true } },
  });
  show();
  await placeCall(root, '60021');
  // Her rights came into being with the room, so at first she has the plain list.
  await expect.element(page.getByTestId(TOUR_TEST_IDS.participants.panel.user)).toHaveTextContent('Anna Berg');
  root.profileStore.executableActions.refresh.execute();
  await page.getByTestId('navigation-item-user-participants').click();
  const own = page.getByTestId(TOUR_TEST_IDS.participants.panel.moderation).getByRole('group', { name: 'Moderators' });
  const row = own.getByRole('listitem');
  // The same text may stand on the page more than once, so the first is enough.
  const reads = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible();

  await row.getByRole('button', { name: 'Microphone on' }).click();
  await reads(/something went wrong.Nobody can be muted in this room/);
  // The button still offers the old state, because a refused command must not change the list.
  await expect.element(row.getByRole('button', { name: 'Microphone on' })).toBeVisible();

  await row.getByRole('button', { name: 'Actions' }).click();
  await page.getByText('Hide from layout').click();
  await reads('The server setting does not allow the participant to be hidden in the layout');

  await page.getByText('Edit participant caption').click();
  const dialog = page.getByRole('dialog', { name: 'Edit participant caption' });
  const field = dialog.getByRole('textbox');
  await expect.element(field).toHaveFocus();
  await expect.element(field).toHaveValue('Anna Berg');
  // Nothing has been changed yet, so there is nothing to save.
  await expect.element(button('Save')).toBeDisabled();
  await field.fill('a=b');
  await reads('Invalid characters or spaces');
  await expect.element(button('Save')).toBeDisabled();
  expect(await findAccessibilityFaults(dialog.element())).toEqual([]);
  await field.fill('Chair');
  await button('Save').click();
  await reads(/something went wrong.The captions of this room are fixed/);
  // After a refusal the typed text stays and can be sent again.
  await expect.element(field).toHaveValue('Chair');
  await expect.element(button('Save')).toBeEnabled();
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();

  // By keyboard, there and back.
  const menuButton = row.getByRole('button', { name: 'Actions' });
  // Expects the focus on the menu button. The first Enter opens the menu with the focus on the
  // caption entry, and the second opens the form.
  const openByKeyboard = async () => {
    await userEvent.keyboard('{Enter}');
    await expect.element(button('Edit participant caption')).toHaveFocus();
    await userEvent.keyboard('{Enter}');
    await expect.element(field).toHaveValue('Anna Berg');
  };
  // Sets the focus without a click, so that everything after it goes by keys alone.
  menuButton.element().focus();
  await openByKeyboard();
  await userEvent.keyboard('{Escape}');
  // The next round depends on this too, since its first Enter goes to whatever has the focus.
  await expect.element(menuButton).toHaveFocus();
  await openByKeyboard();
  // The form is still open here, and it has to go together with the call.
  await hangUp(root);
  await expect.element(dialog).not.toBeInTheDocument();
  expect(root.participantsStore.isEmpty).toBe(true);
});

test("a guest's list opens by itself, as the settings say, and goes with the call", async () => {
  const { root } = await startQuietPage({
    stored: (server) => ({
      ...IN_WORKSPACE,
      ...storeProfiles('Gus', practiceProfile(server)),
      appSettingsStore: { mode: 'WORKSPACE', isAutoOpenParticipants: true },
    }),
  });
  const list = page.getByTestId(TOUR_TEST_IDS.participants.panel.session);
  // Nothing is clicked to open the list; the stored setting has to do it.
  await root.callToServerByNumber('3001');
  await expect.element(list.getByRole('group', { name: /^Participate/ })).toHaveTextContent('Gus');
  expect(await findAccessibilityFaults(list.element())).toEqual([]);
  await hangUp(root);
  await expect.element(list).not.toBeInTheDocument();
});
