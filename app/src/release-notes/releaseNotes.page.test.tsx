/*
 * Tests of the release notes dialog on a page whose stored app version is 4.32.0, so that the
 * start counts as the first after an update. Each test supplies the shell's answers. They cover
 * the opening by itself and the tour step after it, the request from the menu with a failing
 * shell, and notes that must stay closed.
 */
import type { ShellApi } from '@pelora/shell-bridge';
import { when } from 'mobx';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { findAccessibilityFaults, IN_WORKSPACE, startTestPage } from '../testing';

const notes = page.getByRole('dialog', { name: 'Release notes' });
/**
 * The major version is fixed, so `version(33, 1)` stands for 4.33.1.
 */
const version = (minor: number, revision: number) => ({ major: 4, minor, revision });

const startUpdated = (shellApi: Partial<ShellApi>) =>
  startTestPage({
    stored: { ...IN_WORKSPACE, appSettingsStore: { mode: 'WORKSPACE', appVersion: '4.32.0' } },
    shellApi,
  });

/**
 * Opening the palette serves as the waiting time, since absence can't be awaited. The last Escape
 * leaves the palette, so that the check can be repeated.
 */
async function expectNoNotes() {
  // They would lie over the page by the time that the palette has opened.
  await userEvent.keyboard('{Control>}k{/Control}');
  await expect.element(page.getByRole('combobox')).toHaveFocus();
  expect(notes.query()).toBeNull();
  await userEvent.keyboard('{Escape}');
}

test('after an update the notes open, follow the language, and are followed by the steps that they name', async () => {
  const getReleaseNotes = vi.fn(async () => '## What is new\n\n- A *dial pad*');
  const { root, show } = await startUpdated({ getReleaseNotes, getFeatureTourReleases: async () => ['dialpad'] });
  show();
  await expect.element(notes.getByRole('heading', { name: 'What is new' })).toBeVisible();
  expect(await findAccessibilityFaults(notes.element())).toEqual([]);
  // The new answer is set before the locale, because the change of language itself triggers the
  // next request.
  getReleaseNotes.mockResolvedValue('## Was neu ist');
  await root.setLocale('de');
  await expect.element(page.getByRole('heading', { name: 'Was neu ist' })).toBeVisible();
  expect(getReleaseNotes).toHaveBeenLastCalledWith(
    expect.objectContaining({ from: version(32, 0), to: version(33, 1) }),
  );

  // The tour step may show only after the notes are closed. The shell names a single release, so
  // its step offers Done right away and has no Back.
  await root.setLocale('en');
  await notes.getByRole('button', { name: 'Close' }).click();
  const step = page.getByRole('dialog', { name: 'Dial pad' });
  await expect.element(step.getByRole('button', { name: 'Done' }), { timeout: 40_000 }).toBeVisible();
  expect(step.getByRole('button', { name: 'Back' }).query()).toBeNull();
});

test('notes that are switched off open only from the menu, and a failure can be closed', async () => {
  const { root, shell, show } = await startUpdated({ getReleaseNotes: () => Promise.reject(new Error('no folder')) });
  await when(() => root.appState.isLoaded);
  // The notes are switched off before the page is shown, so their first render already finds
  // `hasNews` false.
  await root.application.commands.notifications.toggleGroup('GROUP_NOTIFICATIONS_RELEASE_NOTES');
  await root.application.commands.notifications.removeAll();
  show();
  await expect.element(page.getByRole('button', { name: 'All functions' })).toBeVisible();

  await expectNoNotes();

  shell.raise('onShowReleaseNotes');
  await expect.element(notes).toHaveTextContent("Couldn't load the release notes");
  // The list has one element, so the disabled notes have asked for nothing, and the menu's request
  // carried no `from`.
  expect(shell.sent('getReleaseNotes').map(([range]) => range?.from)).toEqual([undefined]);
  await userEvent.keyboard('{Escape}');
  await expect.element(notes).not.toBeInTheDocument();
});

test('notes that were closed stay closed when their switch is turned off and on', async () => {
  const { root, show } = await startUpdated({ getReleaseNotes: async () => '' });
  show();
  await notes.getByRole('button', { name: 'Close' }).click();
  await expect.element(notes).not.toBeInTheDocument();
  // Closing has dropped the range, so `hasNews` stays false even when the switch is on again in
  // the second round.
  for (const isOn of [false, true]) {
    await root.application.commands.notifications.toggleGroup('GROUP_NOTIFICATIONS_RELEASE_NOTES');
    expect(root.notificationsStore.hasActiveGroup('GROUP_NOTIFICATIONS_RELEASE_NOTES')).toBe(isOn);
    await expectNoNotes();
  }
});
