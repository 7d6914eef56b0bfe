/*
 * Takes one new conference through the form in a browser, from the first validation message to the
 * record on the server. The steps build on each other: the name, the schedule and the people
 * chosen early on must survive a failed save and a refused PIN, and are compared with the stored
 * settings at the end. That last look is taken as a different user, among whose moderated
 * conferences the new one must appear.
 */
import type { ConferenceRecord } from '@pelora/vcs-api';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { actAs, findAccessibilityFaults, shownMessages, startTestPage, waitForContacts } from '../testing';
import { CreateConferenceFormHost, createMemberPickerCoreApi } from './late';

/**
 * Matched by its beginning, since the form's accessible name grows with the conference's name.
 */
const form = page.getByRole('dialog', { name: /^(Create|Edit) conference/ });
const picker = page.getByRole('dialog', { name: /^Adding/ });
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const field = (name: string | RegExp) => form.getByRole('textbox', { name });
const box = (name: RegExp) => form.getByRole('region', { name });

test('a new conference: its rules, its pickers, and a refused save that keeps everything', async () => {
  const { root, server, show } = await startTestPage({ signedInAs: 'clara' });
  // The pickers search the contacts, so these have to be loaded first. The notifications are
  // cleared so that messages read later stem from the steps below.
  await waitForContacts(root);
  await root.application.commands.notifications.removeAll();
  const [onClose, onChangeUnsaved] = [vi.fn(), vi.fn()];
  show(
    <CreateConferenceFormHost
      actionsOrchestrator={root.actionsOrchestrator}
      notificator={root.notificator}
      directory={createMemberPickerCoreApi(root)}
      serverApi={root.settingsServerApi}
      statusSynchronization={root.statusSynchronizationApi}
      onClose={onClose}
      onChangeUnsaved={onChangeUnsaved}
    />,
  );

  // Leaving the required field without typing is enough to bring up its message.
  await field(/^Name/).click();
  await userEvent.tab();
  await expect.element(form.getByText('Field is required')).toBeVisible();
  // The "&" is dropped, so the title and the saved description both read "QA".
  await field(/^Name/).fill('Q&A');
  await expect.element(form).toHaveAccessibleName(/Create conference – QA/);
  expect(onChangeUnsaved).toHaveBeenLastCalledWith(true);
  await form.getByText(/^Permanent conference/).click();
  await form.getByText(/^Closed conference/).click();
  await button('Refresh PIN-code').click();
  await expect.poll(() => field(/PIN/).element()).toHaveDisplayValue(/^\d{4}$/);

  await form.getByText('Start by schedule').click();
  for (const name of ['Date', 'Time']) {
    /* oxlint-disable no-await-in-loop -- one keyboard */
    await field(name).click();
    await expect.poll(() => document.querySelector('.react-datepicker')).not.toBeNull();
    // Escape may close just the calendar; the steps that follow need the form to be still open.
    await userEvent.keyboard('{Escape}');
    await expect.poll(() => document.querySelector('.react-datepicker')).toBeNull();
    /* oxlint-enable no-await-in-loop */
  }
  await form.getByRole('combobox', { name: /^Duration/ }).click();
  await button('90 minutes').click();
  await form.getByText('Repeat start').click();
  await form.getByRole('combobox', { name: 'Frequency' }).selectOptions('Weekly');
  // Wednesday is clicked before Monday on purpose: the summary sorts the days to "Mon, Wed", while
  // the saved weekDays keep the order of the clicks, [3, 1].
  await form.getByText('Wednesday').click();
  await form.getByText('Monday').click();
  await expect.element(form.getByText('Repeat on Mon, Wed')).toBeVisible();

  await box(/^Participants/)
    .getByRole('button')
    .first()
    .click();
  await expect.element(picker.getByRole('textbox')).toHaveFocus();
  await userEvent.keyboard('fatima');
  await picker.getByText('Fatima Haddad').last().click();
  await expect.element(picker.getByRole('button', { name: /Fatima/, pressed: true })).toBeInTheDocument();
  await picker.getByRole('textbox').fill('1002');
  await picker.getByText('1002').last().click();
  // An inert ancestor keeps focus and clicks away from the form while the picker is open.
  expect(document.querySelector('.conference-form')!.closest('[inert]')).not.toBeNull();
  await picker.getByRole('textbox').fill('');
  expect(await findAccessibilityFaults(picker.element())).toEqual([]);
  // Enter in the emptied search field confirms both people chosen under different searches, and
  // focus returns to the button that opened the picker.
  await userEvent.keyboard('{Enter}');
  await expect
    .element(
      box(/^Participants \(2\)/)
        .getByRole('button')
        .first(),
    )
    .toHaveFocus();

  const addModerators = () =>
    box(/^Moderators/)
      .getByRole('button')
      .first()
      .click();
  await addModerators();
  await expect.element(picker.getByRole('textbox')).toHaveFocus();
  await expect.element(picker.getByText('Fatima Haddad')).toBeVisible();
  // Escape closes the picker but not the form, from which it is opened again right away.
  await userEvent.keyboard('{Escape}');
  await expect.element(picker).not.toBeInTheDocument();
  await addModerators();
  await picker.getByText('1001').click();
  // Ten rows at first and five with each press: the ninth needs the server's second page.
  for (let rows = 15; rows <= 55; rows += 5) {
    /* oxlint-disable no-await-in-loop -- one press after the other */
    ((await picker.getByRole('button', { name: 'Show more' }).findElement()) as HTMLElement).click();
    // Waiting for the exact count before the next press ties each press to its five rows. From 15
    // to 55 that makes nine presses.
    await expect.poll(() => picker.element().querySelectorAll('li').length).toBe(rows);
    /* oxlint-enable no-await-in-loop */
  }
  await picker.getByRole('textbox').fill('2212');
  await picker.getByText('2212').click();
  await picker.getByRole('button', { name: 'Add', exact: true }).click();
  // 1001 and 2212 are picked above, while 1003 is a moderator without having been clicked there.
  // The pattern also fixes their order.
  await expect.element(box(/^Moderators \(3\)/)).toHaveTextContent(/1003.*1001.*2212/);
  expect(await findAccessibilityFaults(form.element())).toEqual([]);

  // Saving fails with a 500 until the failure is lifted, so the first attempt must show the
  // general message and leave the form open.
  await server.command('fail', { path: '/api/v1/conferences', status: 500 });
  await button('Create conference').click();
  await expect.poll(() => shownMessages(root)).toContain('failedToSaveChanges');
  expect(onClose).not.toHaveBeenCalled();
  await server.command('lift');
  await field(/PIN/).fill('4711');
  await button('Create conference').click();
  await expect.element(form.getByText('Incorrect pin')).toBeVisible();
  await expect.element(field(/PIN/)).toHaveFocus();
  // A refused PIN is reported at its own field, and the general message of the earlier failure
  // must be gone by now.
  expect(shownMessages(root)).not.toContain('failedToSaveChanges');
  await button('Refresh PIN-code').click();
  await expect.element(button('Create conference')).toBeEnabled();
  await button('Create conference').click();
  // Exactly one call in total, so neither of the two failed attempts has closed the form.
  await expect.poll(() => onClose.mock.calls.length).toBe(1);

  const anna = await actAs(server, 'anna');
  const { moderator } = await anna.ask<{ moderator: ConferenceRecord[] }>('GET', 'v2/participation/conferences');
  // The last record is taken as the new one. Its total of 2 matches the two participants chosen,
  // with the three moderators not counted in.
  expect(moderator.at(-1)).toMatchObject({ description: 'QA', temporary: false, participants: { total: 2 } });
  // Shows that the earlier clicks reached the server: the closed conference as openConference
  // false, the 90 minutes as duration, and the moderators in the order shown in the form.
  expect(await anna.ask('GET', `v1/conference/${moderator.at(-1)!.number}`)).toHaveProperty(
    'data.conference.settings',
    expect.objectContaining({
      openConference: false,
      moderators: ['1003', '1001', '2212'],
      schedule: expect.objectContaining({ enabled: true, duration: 90, frequency: 'weekly', weekDays: [3, 1] }),
    }),
  );
});
