/*
 * Drives the settings panels in a browser page, flipping switches by their labels and checking
 * what reaches the app's state, the shell and the notifications. Each test starts a page of its
 * own, opens a section through the navigation store and waits for its heading. Where storage
 * matters, the page is restarted and the state is read again.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { routes } from '../navigation';
import { findAccessibilityFaults, shownMessages, startQuietPage, type TestPage } from '../testing';

type Root = TestPage['root'];

const panel = page.getByRole('complementary');
/**
 * Without exact, a name would also match longer labels that contain it.
 */
const toggle = (name: string, within = panel) => within.getByRole('checkbox', { name, exact: true });

/**
 * Clicks the label's text, then polls the box until it shows the new state. isOn is the expected
 * result and not a command: a switch that already stands at isOn would be turned the other way,
 * and the poll would fail. So each flip also proves the state before it.
 */
async function flip(name: string, isOn: boolean, within = panel) {
  await within.getByText(name, { exact: true }).first().click();
  await expect.poll(() => (toggle(name, within).element() as HTMLInputElement).checked).toBe(isOn);
}

async function open({ navigationStore }: Root, route: { id: string }, name: string) {
  navigationStore.activateRoute(route.id);
  // Without this wait, the queries that follow could run against the section shown before.
  await expect.element(panel.getByRole('heading', { name })).toBeVisible();
}
const openCalls = (root: Root) => open(root, routes.SETTINGS_ADDITIONAL_CALL_SETTINGS_ROUTE, 'Calls');
const openActions = (root: Root) => open(root, routes.SETTINGS_ADDITIONAL_AUTO_OPEN_WINDOWS_ROUTE, 'Actions');
const openLaunch = (root: Root) => open(root, routes.SETTINGS_ADDITIONAL_LAUNCH_AND_UPDATE_ROUTE, 'Launch and update');
const isAccessible = async () => expect(await findAccessibilityFaults(panel.element())).toEqual([]);

test('a browser tab has no switches for what only a window does', async () => {
  const { root } = await startQuietPage({ shellApi: { isMocked: true } });
  await openActions(root);
  // The wait for a switch that is present gives the null checks their meaning: query() looks once,
  // and would find nothing in a panel not yet drawn either.
  await expect.element(toggle('Invite or add participants')).toBeVisible();
  expect([toggle('Minimize instead of closing').query(), toggle('Release notes').query()]).toEqual([null, null]);
  await openCalls(root);
  await expect.element(toggle('Open the chat automatically')).toBeVisible();
  expect(toggle('Maximize presentations').query()).toBeNull();
});

test('the switches of calls and permissions are stored, and what the platform lacks is not offered', async () => {
  const { root, restart } = await startQuietPage();
  await openCalls(root);
  await isAccessible();
  expect(toggle('Always keep the window on top').query()).toBeNull();
  await expect.element(toggle('Enable hardware notification')).toBeDisabled();
  await expect.element(panel.getByText('No serial ports available')).toBeVisible();

  // Muting depends on automatic answering: until that is on, the switch is disabled and unchecked.
  // The flip to false below works only because the box has become checked by then.
  await expect.element(toggle('Answer with the microphone muted')).toBeDisabled();
  await expect.element(toggle('Answer with the microphone muted')).not.toBeChecked();
  await flip('Answer calls automatically', true);
  await flip('Answer with the microphone muted', false);
  await flip('Answer in full screen', true);
  await flip('Open the chat automatically', true);
  // Opening the participant list takes the place of opening the chat: after the restart
  // isAutoOpenChat is false, although it was switched on just before.
  await flip('Open the participant list automatically', true);
  await flip('Maximize presentations', true);
  await flip('Ringtone on call', false);
  // The role alone is enough while the panel holds a single combobox. The choice comes back as
  // pictureInPictureMode 'never'.
  await panel.getByRole('combobox').selectOptions('Never');

  await userEvent.keyboard('{Shift>}{Alt>}G{/Alt}{/Shift}');
  await flip('Optimize the resolution', false);
  await open(root, routes.REMOTE_CONTROL_ROUTE, 'Permissions');
  // The flip shows in isEnabledOptimizationResolution. isOptimizedResolution is another field, and
  // is still true after the restart.
  expect(root.appSettingsState.isEnabledOptimizationResolution).toBe(false);
  await flip('Let moderators turn my camera on and off', true);
  await flip('Let moderators turn my microphone on and off', false);
  await isAccessible();

  await openLaunch(root);
  // A locator is resolved anew at each use, so this one serves the Actions section below as well.
  const reason = panel.getByText("On this system, the application can't start by itself.");
  await expect.element(reason).toBeVisible();
  // Nothing there can be opened or closed.
  expect(panel.getByRole('button', { name: 'Launch settings' }).query()).toBeNull();
  await flip('Minimize instead of closing', false);
  await openActions(root);
  await expect.element(toggle('Start with the system')).toBeDisabled();
  await expect.element(reason).toBeVisible();

  // The fields are read from the restarted page, so they match only if the flips were stored.
  expect((await restart()).root.appSettingsState).toMatchObject({
    isAutoAnswer: true,
    isAutoMute: false,
    isAutoFullscreenMode: true,
    isAutoOpenChat: false,
    isAutoOpenParticipants: true,
    isMoveContentVideoToFullPosition: true,
    isPlayRingtoneOnIncomingCall: false,
    pictureInPictureMode: 'never',
    isOptimizedResolution: true,
    isEnabledRemoteControlCamera: true,
    isEnabledRemoteControlMicrophone: false,
    isMinimizeOnClose: false,
  });
});

test('a shell that offers more gets its switches, and a port that has gone is not replaced', async () => {
  const ports = [{ path: 'COM1' }, { path: 'COM2' }];
  const { root, shell } = await startQuietPage({
    shellApi: {
      isAvailableAlwaysOnTopInCall: true,
      isAvailableAutoRun: true,
      isWindows7: true,
      getSerialPorts: async () => ports,
    },
  });
  await openCalls(root);
  // No combobox is expected yet; the one for ports is looked for once hardware notification is on.
  expect(panel.getByRole('combobox').query()).toBeNull();
  await flip('Always keep the window on top', true);
  expect(root.appSettingsState.isAlwaysOnTopInCall).toBe(true);

  const port = panel.getByRole('combobox', { name: 'Port' });
  await flip('Enable hardware notification', true);
  // The first port is chosen by itself.
  await expect.element(port).toHaveValue('COM1');
  await port.selectOptions('COM2');
  // The new list lacks COM2, the chosen port. The panel names the lost port and shows 'Not
  // selected' instead of falling back to COM1, which is still there.
  shell.raise('onChangeSerialPorts', [ports[0]!]);
  await expect.element(panel.getByText('Serial port COM2 is not available')).toBeVisible();
  await expect.element(port).toHaveDisplayValue('Not selected');

  await openActions(root);
  await flip('Start with the system', true);
  await openLaunch(root);
  await flip('Start with the system', false);
  // Both sections work on one setting: switched on in Actions, it is found on in the other. The
  // first false was sent before either flip, hence false, true, false.
  expect(shell.sent('sendAutorunChanged').flat()).toEqual([false, true, false]);
});

test('a question that is switched off is not asked, and one can be taken back', async () => {
  const { root } = await startQuietPage();
  const { confirms, releaseNotes, inviteOrAddParticipants } = root.notificator;
  await openActions(root);
  await isAccessible();
  // Counts the checkboxes of the whole panel, so adding or removing a switch changes this sum.
  expect(panel.getByRole('checkbox').elements()).toHaveLength(2 + 2 + 13);

  await flip('Release notes', false);
  const windows = [releaseNotes, inviteOrAddParticipants].map(({ autoOpenWindows }) => autoOpenWindows.groupId);
  // Just the group of the release notes has gone inactive; the one for inviting keeps its state.
  expect(windows.map((id) => root.notificationsStore.hasActiveGroup(id))).toEqual([false, true]);

  await flip('Clear chat', false);
  // With the question off, show() settles without a dialog. If one were drawn, this await would
  // hang, as nobody answers it.
  await confirms.confirmClearChat.show();
  await flip('Clear chat', true);
  // Not awaited yet: the promise waits for the answer given in the dialog below.
  const answer = confirms.confirmClearChat.show();
  await page
    .getByRole('dialog')
    .getByText(/show again/)
    .click();
  await page.getByRole('dialog').getByRole('button', { name: 'Yes' }).click();
  await answer;
  // The choice made in the dialog reaches the open panel, and touches this one question and not
  // its neighbour.
  await expect.element(toggle('Clear chat')).not.toBeChecked();
  await expect.element(toggle('Clear history')).toBeChecked();
});

test('a list of notifications goes off and on as a whole, whatever its groups were', async () => {
  const { root } = await startQuietPage();
  const { notifications, errors } = root.notificator.settings;
  // Gives the number of groups with something active, in the order notifications, errors.
  const countActive = () => [notifications, errors].map(({ items }) => items.filter((item) => item.hasActive()).length);
  const list = (name: string) => panel.getByRole('region', { name });
  await open(root, routes.SETTINGS_ADDITIONAL_NOTIFICATION, 'Notifications');
  await isAccessible();

  await flip('Other', false, list('Errors'));
  // One of the 17 error groups went off, which leaves 16; the 13 of the other list are untouched.
  expect(countActive()).toEqual([13, 16]);
  await root.notificator.others.errors.errorSizeRestrictions.show({ size: '5 mb' });
  // A message that is switched off isn't shown, yet it is still listed once.
  expect([shownMessages(root), root.notificationsStore.listed.length]).toEqual([[], 1]);

  await flip('Errors', false, list('Errors'));
  expect(countActive()).toEqual([13, 0]);
  await flip('Errors', true, list('Errors'));
  // The switch of the list turns on all 17 groups, including 'Other', which was off before the
  // whole list went off.
  await expect.poll(countActive).toEqual([13, 17]);

  await list('Errors').getByRole('button', { name: 'Devices', exact: true }).click();
  await expect.element(page.getByText(/^Show camera and microphone/)).toBeVisible();
});
