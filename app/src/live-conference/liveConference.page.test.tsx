/*
 * Drives the call page in a browser against a practice server, with anna as the user and other
 * people acting from outside. The first test has the server refuse changes in a running conference
 * and checks that the page keeps the old state. The second makes a temporary conference by a group
 * call, after a refused attempt, and then adds a participant through the dialog. Page elements are
 * checked together with the stores and the server's own list, so the three have to agree.
 */
import { createCamera } from '@pelora/practice-server/visitor';
import { when } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { routes } from '../navigation';
import { actAs, findAccessibilityFaults, hangUp, placeCall, shownMessages, startCallPage } from '../testing';

const button = (name: string | RegExp) => page.getByRole('button', { name });
const recording = button(/^REC/);
const layouts = page.getByTestId('conference-layout-list');
const dialog = page.getByRole('dialog');

/**
 * Notices left from signing in are removed before the page is shown, so they can't cover buttons
 * or be taken for results of a test.
 */
async function startAnna() {
  const started = await startCallPage({ signedInAs: 'anna' });
  await started.root.application.commands.notifications.removeAll();
  started.show();
  return started;
}

test('a refusing room leaves recording, layout and end time as they were, and says what it has to', async () => {
  const { root, server } = await startAnna();
  // Clara changes the conference through the server, so anna's page has to learn of it from there.
  const clara = await actAs(server, 'clara');
  await placeCall(root, '60021');
  root.profileStore.executableActions.refresh.execute();
  // The watermark is awaited here so that its absence after hanging up, checked at the end, means
  // something.
  await when(() => Boolean(root.appSettingsState.watermarkVideo));

  await recording.click();
  await expect.element(page.getByText('Not enough free space to record the conference')).toBeVisible();
  await expect.element(page.getByTestId('conference-start-recording')).toBeEnabled();

  // The notice lies where the menu opens.
  await root.application.commands.notifications.removeAll();
  await button('Open mosaic list').click();
  await expect.element(layouts).toBeVisible();
  expect(document.activeElement).toBe(document.body); // so that Space still talks
  expect(await findAccessibilityFaults(layouts.element())).toEqual([]);
  await layouts.getByText('Autofocus').click();
  await expect.element(dialog).toHaveTextContent('The layout will be changed for all conference participants');
  // A click on the dialog's own text must leave it open, since "Yes" is needed next.
  await dialog.getByText(/^The layout/).click();
  // The spy has no replacement, so requests still reach the server and are merely recorded.
  const requests = vi.spyOn(globalThis, 'fetch');
  onTestFinished(() => requests.mockRestore());
  await button('Yes').click();
  await expect
    .poll(() => requests.mock.calls.map(([url]) => url))
    .toContainEqual(expect.stringContaining('/v1/mosaic'));
  // Waiting for the request first matters: before it is sent, Gallery would be current anyway and
  // the check would prove nothing.
  await expect.element(layouts.getByRole('button', { name: 'Autofocus' })).toBeEnabled();
  await expect.element(layouts.getByRole('button', { name: 'Gallery' })).toHaveAttribute('aria-current', 'true');
  await userEvent.keyboard('{Escape}');
  await expect.element(layouts).not.toBeInTheDocument();

  // Makes copying fail. The link handed over is still checked, and "Copied" must not appear.
  const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValue(new Error('Not focused'));
  onTestFinished(() => writeText.mockRestore());
  await button('Copy conference link').click();
  await expect.poll(() => writeText.mock.calls).toEqual([[`https://${server.host}/client?conference=60021`]]);
  expect(document.activeElement).toBe(document.body);
  await expect.element(page.getByText('Copied')).not.toBeInTheDocument();

  // In whole seconds, five minutes from now, which is near enough for the page to offer an
  // extension.
  const stopTime = Math.floor(Date.now() / 1000) + 300;
  await clara.ask('PATCH', 'v1/conference/60021', { stopTime, shutdown: true });
  // Asks for the settings at once instead of waiting for the next regular reading.
  root.signalizatorChangeConferenceSettings.offerRequest();
  await button('extend by 10 minutes').click();
  await expect.element(page.getByText('Failed to extend conference')).toBeVisible();
  expect(await findAccessibilityFaults(document.querySelector('.moderator-toolbar')!)).toEqual([]);

  await hangUp(root);
  // The stop time is still the one clara set, without the 600 seconds of the refused extension,
  // and it outlasts the call, while the watermark does not.
  expect([root.userConferenceStore.getStopTime(), root.appSettingsState.watermarkVideo]).toEqual([stopTime, undefined]);
});

test('a group call makes a temporary conference, unless a number is refused; a fast call adds to it', async () => {
  const { root, server } = await startAnna();
  const anna = await actAs(server, 'anna');
  // Asks the server rather than the page, so a conference left behind unnoticed would show up.
  const listConferences = async () => {
    const { moderator } = await anna.ask<{ moderator: { number: string }[] }>('GET', 'v2/participation/conferences');
    return moderator.map(({ number }) => number);
  };
  const ben = await (await actAs(server, 'ben')).register();
  const clara = await (await actAs(server, 'clara')).register();
  const before = await listConferences();

  // One bad number refuses the whole call, although 1002 is a valid one. The list must return to
  // what it was, and polling allows for the removal to arrive late.
  await expect(root.createTemporaryConferenceAndCall(['1002', 'no$good'])).rejects.toThrow('Wrong number');
  await expect.element(page.getByText(/^Wrong number no\$good/)).toBeVisible();
  expect(shownMessages(root)).toEqual(['wrongParticipantFormat']);
  await expect.poll(listConferences).toEqual(before);

  // Both have to run together: the call rings ben while it is in progress, so awaiting either
  // first could block the other.
  await Promise.all([ben.pickUp(createCamera('red', 440)), root.createTemporaryConferenceAndCall(['1002'])]);
  await when(() => root.participantsStore.hasOnline('1002') && root.participantsStore.hasOnline('1001'));
  // Exactly one conference is added, and it is the room the user is in.
  expect(await listConferences()).toEqual([...before, root.getUserRoom()]);
  expect([root.participantsStore.hasModerator('1001'), root.userConferenceStore.hasTemporaryConference()]).toEqual([
    true,
    true,
  ]);

  root.navigationStore.activateRoute(routes.PARTICIPANTS_ROUTE.id);
  // The route for adding participants opens up some time after the call begins, and the menu entry
  // is looked for after that.
  await when(() => root.navigationStore.getRouteById(routes.ADD_PARTICIPANTS_ROUTE.id)!.available);
  await page.getByRole('complementary').getByRole('button', { name: 'Actions' }).first().click();
  await page.getByText('Add participant', { exact: true }).click();
  const field = dialog.getByRole('textbox', { name: 'Number' });
  await expect.element(field).toHaveFocus();
  await expect.element(field).toHaveAccessibleDescription('Field is required');
  await expect.element(dialog.getByRole('button', { name: 'Add participant' })).toBeDisabled();

  // Three attempts follow in the same dialog: an unknown number, a person who declines, and one
  // who answers. The first two must keep it open with the reason at the field.
  await userEvent.keyboard('777{Enter}');
  await expect.element(field).toHaveAccessibleDescription("The participant doesn't exist or can't be reached");
  expect(await findAccessibilityFaults(dialog.element())).toEqual([]);

  // Ends the session one timer turn later, after the event's other listeners have run. As it
  // listens once, clara's next call is left alone and can be picked up.
  clara.ua.once('newRTCSession', ({ session }) => setTimeout(() => session.terminate()));
  await field.fill('1003');
  await userEvent.keyboard('{Enter}');
  await expect.element(field).toHaveAccessibleDescription("The participant didn't answer");

  await Promise.all([
    clara.pickUp(createCamera('blue', 660)),
    dialog.getByRole('button', { name: 'Add participant' }).click(),
  ]);
  await expect.element(dialog).not.toBeInTheDocument();
  await when(() => root.participantsStore.hasOnline('1003'));
});
