/*
 * Drives the interpreter's bar and channel lists in a real browser, with a call placed against a
 * test server. Both tests begin with startInterpreting, then act through roles, titles and keys
 * and check the store as well as the page. Within a test the steps build on the state left by the
 * earlier ones, so their order matters.
 */
import { when } from 'mobx';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { findAccessibilityFaults, placeCall, startCallPage } from '../../testing';

/**
 * Exact matching keeps a short tag such as DE from finding longer names that contain it.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * The bracket syntax holds Alt down while the key is pressed and then lets it go.
 */
const pressAlt = (key: string) => userEvent.keyboard(`{Alt>}${key}{/Alt}`);

async function startInterpreting() {
  const { root, server, show } = await startCallPage({ signedInAs: 'clara' });
  const { data } = root.profileStore.state;
  // Without an effect, when returns a promise that resolves once the condition holds.
  await when(data.hasInterpreter);
  await placeCall(root, '3001');
  const channels = data.channelsSettings;
  await when(() => channels.isAvailable);
  await root.application.commands.notifications.removeAll();
  show();
  // Functions, so that each expectation reads the store at that moment.
  const spoken = () => channels.outputChannels.map(({ id }) => id);
  const heard = () => channels.inputChannels.map(({ id, isQuieter }) => (isQuieter ? `quiet ${id}` : id));
  return { root, server, data, spoken, heard };
}

test('an interpreter sets her directions and works from the bar, which fits into the smallest window', async () => {
  const { root, server, data, spoken, heard } = await startInterpreting();
  root.navigationStore.activateRoute('interpreter');
  await page.getByRole('combobox', { name: 'Translation direction 1' }).selectOptions('DE - Deutsch');
  await page.getByRole('combobox', { name: 'Translation direction 2' }).selectOptions('EN - English');
  // Choosing directions must not start speaking by itself.
  expect(spoken()).toEqual([]);

  await button('PRIVATE').click();
  await page.getByTitle('Quieter', { exact: true }).click();
  expect([data.isUsingPrivateChannel, heard()]).toEqual([true, ['quiet 1']]);
  await button('PRIVATE').click();
  // Leaving the private channel also takes the quieter mark off the channel that remains.
  expect([data.isUsingPrivateChannel, heard()]).toEqual([false, ['1']]);
  // Turns the private channel on again, without which the next click could not switch the floor
  // off.
  await pressAlt('m');
  await expect.element(page.getByText('FLOOR + TM')).toBeVisible();
  await button('FLOOR').click();
  expect(heard()).toEqual([]);

  await button('DE').click();
  // Speaking ends the use of the private channel, and channel 1 is heard again although no step
  // picked it.
  expect([spoken(), data.isUsingPrivateChannel, heard()]).toEqual([['3'], false, ['1']]);
  await pressAlt('l');
  expect(spoken()).toEqual(['2']);

  const isMuted = () => root.mediaDevicesStore.state.systemDevices.getUserMediaSettings().isMutedAudio;
  const hold = page.getByRole('button', { name: 'Mute Space' }).element();
  // Dispatched by hand so that the release can happen on the body, away from the button.
  hold.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  expect(isMuted()).toBe(true);
  document.body.dispatchEvent(new MouseEvent('mouseup', { bubbles: true }));
  expect(isMuted()).toBe(false);
  // The user goes to another window with the key still down.
  hold.dispatchEvent(new KeyboardEvent('keydown', { key: ' ', bubbles: true }));
  expect(isMuted()).toBe(true);
  window.dispatchEvent(new Event('blur'));
  expect(isMuted()).toBe(false);

  const badge = page.getByText('EN', { exact: true }).first();
  const isShownMuted = () => badge.element().parentElement?.textContent?.includes('mic_off');
  expect(isShownMuted()).toBe(false);
  // A mute by the server is a state of its own: the badge shows it, while the user's isMutedAudio
  // stays false.
  await server.command('info/1003', { kind: 'mic', headers: { 'x-webrtc-mic': 'ADMINSTOPMIC', 'x-webrtc-sync': '0' } });
  await expect.poll(isShownMuted).toBe(true);
  expect(isMuted()).toBe(false);

  await page.viewport(800, 480);
  await root.setLocale('ru');
  // The longer Russian label has to fit into the narrow window too.
  await expect.element(page.getByRole('button', { name: 'Выключить микрофон' })).toBeVisible();
  expect(hold.getBoundingClientRect().right).toBeLessThan(800);
});

test('the lists of channels follow the server, and ask which one stays when only one may', async () => {
  const { root, server, heard } = await startInterpreting();
  // The app opens this route by itself; waiting for it keeps that from overriding the route
  // activated next.
  await when(() => root.navigationStore.getRouteById('interpreter')?.active === true);
  root.navigationStore.activateRoute('channels-settings');
  const inputs = page.getByRole('list', { name: 'Channel you hear' });
  // The floor is the single choice here, so its box is locked.
  await expect.element(inputs.getByRole('checkbox', { name: 'Floor' })).toBeDisabled();
  // Input 101 arrives as channel 1 marked quieter, which is why the store later reads quiet 1 and
  // 3.
  const notice = { cmd: 'channels', input: '101,3', output: '2,10' };
  await fetch(`${server.url}/practice/notify/1003`, { method: 'POST', body: JSON.stringify(notice) });
  await expect.element(inputs.getByRole('checkbox', { name: 'Deutsch' })).toBeChecked();
  await expect.element(inputs.getByRole('radio', { name: 'Quieter' }).first()).toBeChecked();
  expect(await findAccessibilityFaults(page.getByRole('complementary').element())).toEqual([]);

  const several = page.getByRole('checkbox', { name: 'Choose several' }).first();
  await several.click();
  await page.getByRole('dialog').getByRole('combobox').selectOptions('English');
  expect(await findAccessibilityFaults(page.getByRole('dialog').element())).toEqual([]);
  await userEvent.keyboard('{Escape}');
  // Escape drops the pick made in the dialog, and both channels stay.
  expect(heard()).toEqual(['quiet 1', '3']);
  await several.click();
  await page.getByRole('dialog').getByRole('combobox').selectOptions('English');
  await button('Enable single channel mode').click();
  expect(heard()).toEqual(['2']);
  await expect.element(inputs.getByRole('radio', { name: 'English' })).toBeChecked();

  // With no output chosen, leaving multiple mode opens the dialog without an initial choice.
  root.profileStore.executableActions.resetOutputChannels.execute();
  await page.getByRole('checkbox', { name: 'Choose several' }).last().click();
  await expect.element(page.getByRole('dialog').getByRole('combobox')).toHaveDisplayValue('Not selected');
});
