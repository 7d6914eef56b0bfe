/*
 * Serves the built page to a plain Chromium and signs ben in there, without the desktop shell. The
 * same wait for the first screen is used after loading and after reloading, and the dialogs that
 * the page raises meanwhile are collected and must be none.
 */
import { join } from 'node:path';

import { chromium } from 'playwright-core';
import { expect, inject, onTestFinished, test } from 'vitest';

import { serveBrowserPage } from '../scripts/browserPage.mjs';
import { findChromium } from '../scripts/chromium.mjs';
import { startServer } from './src';

test('in an ordinary browser the page signs in through its own address, and reloads without a question', async () => {
  const server = await startServer();
  const site = await serveBrowserPage(join(inject('clientFolder'), 'desktop-client-web-build'), server);
  onTestFinished(() => site.close());
  const browser = await chromium.launch({ executablePath: findChromium(), args: ['--disable-background-networking'] });
  // Vitest runs these hooks in reverse order, so the browser closes before the site that it has
  // open.
  onTestFinished(() => browser.close());

  const page = await browser.newPage();
  const questions: string[] = [];
  // Once there is a listener, Playwright leaves the answering to it, and an unanswered dialog
  // would block the page. Accepting lets the reload go on, and the recorded type then fails the
  // final check.
  page.on('dialog', (dialog) => {
    questions.push(dialog.type());
    void dialog.accept();
  });
  const waitForFirstScreen = async () => {
    await page.getByTestId('initial-loader').waitFor({ state: 'detached' });
    await page.getByRole('button').first().waitFor();
  };

  await page.goto(site.url);
  await waitForFirstScreen();
  await page.getByLabel('Display name').fill('Ben Okafor');
  await page.getByText('Sign in', { exact: true }).click();
  await page.getByLabel('Number / Login').fill('ben');
  await page.getByLabel('Password').fill('practice');
  await page.getByRole('button', { name: 'Done' }).click();
  await page.getByRole('img', { name: 'Connected to the server' }).waitFor();
  await page.reload();
  await waitForFirstScreen();
  expect(questions).toEqual([]);
});
