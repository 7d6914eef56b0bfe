/*
 * Drives the palette by keyboard and mouse in a browser page and judges it by roles, focus and the
 * state of the root. Each test calls start first, which signs in and waits for the trigger button.
 * The locators at the top are shared because they look their element up anew at each use. One
 * dialog locator serves two dialogs: the palette has a combobox as its field, the join dialog a
 * textbox.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { routes } from '../navigation';
import { findAccessibilityFaults, placeCall, shownMessages, startCallPage } from '../testing';

const dialog = page.getByRole('dialog');
const field = dialog.getByRole('combobox');
const trigger = page.getByRole('button', { name: 'All functions' });
const listed = () =>
  page
    .getByRole('gridcell')
    .elements()
    .map(({ ariaLabel }) => ariaLabel);
/**
 * Focus stays in the field while the arrows move through the list, so the active item is found
 * through aria-activedescendant and not through document.activeElement.
 */
const active = () => document.getElementById(field.element().getAttribute('aria-activedescendant') ?? '')?.ariaLabel;

async function open(typed = '') {
  await userEvent.keyboard('{Control>}k{/Control}');
  // Keys go to whatever has focus, so the words may be typed only once the field has it.
  await expect.element(field).toHaveFocus();
  if (typed) await userEvent.keyboard(typed);
}

async function start() {
  const testPage = await startCallPage({ signedInAs: 'anna' });
  testPage.show();
  await expect.element(trigger).toBeVisible();
  return testPage.root;
}

test('it finds a page by one of its settings, in the language of the moment', async () => {
  const root = await start();
  await trigger.click();
  await expect.element(field).toHaveFocus();
  expect(active()).toBe('Join the conference');
  expect(await findAccessibilityFaults(dialog.element())).toEqual([]);
  // Up from the first item wraps to the last. The two presses down then go from the last to the
  // first and on to the second, which is index 1.
  await userEvent.keyboard('{ArrowUp}');
  expect(active()).toBe(listed().at(-1));
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  expect(active()).toBe(listed()[1]);
  await userEvent.keyboard('qqq');
  await expect.element(dialog.getByRole('status')).toHaveTextContent('No items matched');
  // Takes the place of an action that the page behind would run on Enter. It must stay uncalled
  // both when focus is in the dialog but off the field and when nothing has focus.
  const onEnterBehind = vi.fn<() => void>();
  root.actionsOrchestrator.setEnterNextAction(onEnterBehind);
  await dialog.getByText('All functions').click();
  await expect.element(field).not.toHaveFocus();
  await userEvent.keyboard('{Enter}');
  (document.activeElement as HTMLElement).blur(); // as a click on a toast does
  await userEvent.keyboard('{Enter}');
  expect(onEnterBehind).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  await expect.element(trigger).toHaveFocus();

  // The word is part of a setting's name and not of the page's: mirrorView is among the setting
  // labels of camera-settings, so Enter opens the video page.
  await open('mirror{Enter}');
  expect(root.navigationStore.activeRoute?.id).toBe(routes.SETTINGS_DEVICES_VIDEO_ROUTE.id);
  await expect.element(page.getByRole('complementary').getByRole('button', { name: 'Back' })).toHaveFocus();
  await open('devices{Enter}');
  expect(root.navigationStore.activeRoute?.id).toBe(routes.SETTINGS_DEVICES_ROUTE.id);

  // The language changes while the page runs, and the next opening must search and show the German
  // texts.
  await root.setLocale('de');
  await open('kamera');
  expect(active()).toBe('Kamera');
  // The change of mode alone has to close the open palette; no key is pressed.
  await root.appSettingsCommands.setCompactMode();
  await expect.element(dialog).not.toBeInTheDocument();
});

test('the join dialog calls what the clipboard holds, and in the call the commands are others', async () => {
  const root = await start();
  // Must be in place before the join dialog opens, as that is when the clipboard is read.
  const clipboard = vi.spyOn(navigator.clipboard, 'readText').mockResolvedValue('3001');
  // With nothing typed the first command is active, so Enter alone picks "Join the conference".
  await open('{Enter}');
  await expect.element(dialog.getByRole('textbox')).toHaveValue('3001');
  clipboard.mockRestore();
  await userEvent.keyboard('{Enter}');
  await expect.poll(root.hasAnyCallActive).toBe(true);

  await open();
  await expect.poll(listed).toEqual(expect.arrayContaining(['Participants', 'Chat', 'DTMF commands', 'Statistics']));
  expect(listed()).not.toContain('Join the conference');
  await userEvent.keyboard('statistics{Enter}');
  expect(root.navigationStore.activeRoute?.id).toBe(routes.USER_STATISTICS_ROUTE.id);

  await open('chat{Enter}');
  await expect.element(page.getByRole('complementary').getByRole('textbox')).toHaveFocus();

  // Help has no condition on the call, so it is still listed; running it here shows a message.
  await open('help{Enter}');
  await expect.poll(() => shownMessages(root)).toContain('featureTourUnavailable');
});

test('every command opens a screen, and a call that begins closes the join dialog', async () => {
  const root = await start();
  await open();
  // Left out are the command that opens a dialog, the one that starts the tour, and the page from
  // which each round begins.
  const pages = listed().filter((label) => !['Join the conference', 'Help', 'Home'].includes(label ?? ''));
  await userEvent.keyboard('{Escape}');
  for (const label of pages) {
    // Going home first makes sure that the heading found below belongs to the page just opened and
    // not to the previous one.
    root.navigation.toHome();
    await open();
    await page.getByRole('gridcell', { name: label ?? '', exact: true }).click();
    await expect
      .element(page.getByRole('complementary').getByRole('heading').first(), { message: `${label}` })
      .toBeVisible();
  }
  // Without this a nearly empty list would let the loop pass having checked next to nothing.
  expect(pages.length).toBeGreaterThan(15);

  await open('{Enter}');
  await expect.element(dialog.getByRole('textbox')).toBeVisible();
  await placeCall(root, '3001');
  await expect.element(dialog).not.toBeInTheDocument();
});

test('a clipboard that refuses leaves the field empty, and a waiting room offers the PIN pad', async () => {
  const root = await start();
  const clipboard = vi.spyOn(navigator.clipboard, 'readText').mockRejectedValue(new Error('Not allowed'));
  await open('{Enter}');
  await expect.element(dialog.getByRole('textbox')).toHaveFocus();
  // Shows that the field is empty because the read was refused, not because it was never tried.
  expect(clipboard).toHaveBeenCalledOnce();
  clipboard.mockRestore();
  await userEvent.keyboard('3002');
  await expect.element(dialog.getByRole('textbox')).toHaveValue('3002');
  await userEvent.keyboard('{Escape}');

  const pinField = page.getByRole('textbox', { name: 'PIN code' });
  await root.callToServerByNumber(root.connectionSettingsStore.getSipServerUrl() ?? '');
  await expect.element(pinField).toBeVisible();
  // Leaving the page hides the PIN field while the call waits, so the command has something to
  // bring back.
  root.navigation.toHome();
  await expect.element(pinField).not.toBeInTheDocument();
  await open('pin code{Enter}');
  await expect.element(pinField).toBeVisible();
});
