/*
 * Follows the tour through anna's first start, while ben calls her to get in its way. His call
 * hides the open step, declining brings the same step back, and Escape ends the tour even beyond a
 * reload. The last part opens it from the menu, where a call that is going on prevents it.
 */
import { expect, test } from 'vitest';

import { chooseFromAccountMenu, reload, signIn, startServer } from './src';

test('the first start shows the tour, which waits for a caller, stays away afterwards, and comes back as help', async () => {
  const server = await startServer();
  const [anna, ben] = await Promise.all([signIn(server, 'anna', { isFirstStart: true }), signIn(server, 'ben')]);
  const { page } = anna;
  const step = (title: string) => page.getByRole('dialog', { name: title });

  await step('Quick actions').getByRole('button', { name: 'Next' }).click();
  await step('Device settings').waitFor();
  await page.keyboard.press('Enter');
  await step('Camera settings').waitFor();

  await ben.dials('1001');
  await step('Camera settings').waitFor({ state: 'detached' });
  await anna.press('Decline');
  await step('Camera settings').waitFor();
  await page.keyboard.press('Escape');
  await step('Camera settings').waitFor({ state: 'detached' });

  await reload(page);
  await page.getByRole('button', { name: 'All functions' }).click();
  await page.getByRole('combobox').fill('mirror');
  await page.keyboard.press('Enter');
  await page
    .getByRole('complementary')
    .getByText(/Mirror/)
    .waitFor();
  // `count()` doesn't wait. By now the search has been used, so a tour shown at the start would be
  // there.
  expect(await step('Quick actions').count()).toBe(0);

  await chooseFromAccountMenu(page, 'Help');
  await step('Quick actions').waitFor();
  await ben.dials('1001');
  await anna.press('Accept');
  await chooseFromAccountMenu(page, 'Help');
  await anna.reads('Help is unavailable on the current screen.');
});
