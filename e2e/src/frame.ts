import { readFileSync } from 'node:fs';
import { join } from 'node:path';

import type { Page } from 'playwright-core';

import type { StartedClient } from './startClient';

const ENGLISH = { menu: 'Account menu', settings: 'Settings', section: 'Other settings', row: 'Interface' };

const row = (page: Page, text: string) => page.getByRole('listitem').getByText(text, { exact: true });

export const readLog = ({ userData }: StartedClient) => readFileSync(join(userData, 'logs/main.log'), 'utf8');

export async function chooseFromAccountMenu(page: Page, entry: string, menu = ENGLISH.menu): Promise<void> {
  await page.getByRole('button', { name: menu }).click();
  await row(page, entry).click();
}

export async function openInterfaceSettings(page: Page, words = ENGLISH): Promise<void> {
  await chooseFromAccountMenu(page, words.settings, words.menu);
  await page.getByRole('button', { name: words.section }).click();
  await row(page, words.row).click();
}

/** Resolves once the new page shows its first screen. */
export async function reload(page: Page): Promise<void> {
  const loaded = page.waitForEvent('load');
  await page.evaluate(() => location.reload()); // refused at first: the shell does it once the page has cleaned up
  await loaded;
  await page.getByTestId('initial-loader').waitFor({ state: 'detached' });
}

/** From then on, closing the window ends the client. */
export async function stopMinimizingOnClose(page: Page): Promise<void> {
  await page.addInitScript(() => {
    const key = '14:appSettingsStore';
    localStorage.setItem(key, JSON.stringify({ ...JSON.parse(localStorage.getItem(key)!), isMinimizeOnClose: false }));
  });
  await reload(page);
}
