import { execFile } from 'node:child_process';
import { cpSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';

import { chromium, type BrowserContext, type Locator, type Page } from 'playwright-core';
import { expect, inject, onTestFinished } from 'vitest';

import { serveBrowserPage } from '../../scripts/browserPage.mjs';
import { findChromium } from '../../scripts/chromium.mjs';
import { inventedMedia } from '../../scripts/inventedMedia.mjs';
import { buildEnvironment } from '../globalSetup';
import { chooseFromAccountMenu, openInterfaceSettings } from './frame';
import { declineOffersToInvite, Person } from './people';
import { startServer } from './practice';

const PATIENCE = { timeout: 90_000 };

export const findScript = (name: string) => join(import.meta.dirname, '../../scripts', name);

function createFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'pelora-web-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));
  return folder;
}

/** The first journey of a run that asks builds it, and the others wait for that. */
async function getWebBuild(): Promise<string> {
  const folder = join(inject('clientFolder'), 'for-browsers');
  const outcome = join(folder, 'outcome');
  if (mkdirSync(folder, { recursive: true })) {
    const building = promisify(execFile)(process.execPath, [findScript('buildWeb.mjs')], {
      env: buildEnvironment(folder),
    });
    writeFileSync(outcome, await building.then(() => '', String));
  }
  await expect.poll(() => existsSync(outcome), PATIENCE).toBe(true);
  expect(readFileSync(outcome, 'utf8')).toBe('');
  return join(folder, 'web');
}

/** A practice server with the web page in front of it, on an origin of its own. */
export async function startSite() {
  const server = await startServer();
  const folder = createFolder();
  cpSync(await getWebBuild(), folder, { recursive: true });
  const site = await serveBrowserPage(folder, server);
  onTestFinished(site.close);

  /** Puts another build on the server, and gives its id. */
  const publish = () => {
    const [, current = ''] =
      /name="pelora-build" content="(.+?)"/.exec(readFileSync(join(folder, 'index.html'), 'utf8')) ?? [];
    const next = crypto.randomUUID();
    for (const file of ['index.html', 'application-worker.js'].map((name) => join(folder, name))) {
      writeFileSync(file, readFileSync(file, 'utf8').replaceAll(current, next));
    }
    return next;
  };
  return { server, url: site.url, folder, publish };
}

/** A browser with a profile of its own: only such a one installs pages and shows notifications. */
export async function startBrowser(): Promise<BrowserContext> {
  const browser = await chromium.launchPersistentContext(createFolder(), {
    executablePath: findChromium(),
    args: inventedMedia,
    // People have it, and with it a page that is left counts as one that may come back.
    ignoreDefaultArgs: ['--disable-back-forward-cache'],
    locale: 'en-GB',
  });
  onTestFinished(() => browser.close());
  // The first visit fetches the whole page twice, and the computer may be busy.
  browser.setDefaultTimeout(PATIENCE.timeout);
  return browser;
}

/** Keeps the browser's offer to install from the page, for journeys that are about something else. */
export const withoutInstallOffer = (browser: BrowserContext) =>
  browser.addInitScript(() =>
    window.addEventListener('beforeinstallprompt', (event) => event.stopImmediatePropagation()),
  );

/** Somebody at one tab of the web page. */
export class Tab extends Person<{ page: Page; startBeside(): never }> {
  /** How often the page has been loaded anew. */
  reloads = -1;

  private constructor(page: Page) {
    super({ page, startBeside: () => expect.unreachable('A tab opens no links') });
    page.on('domcontentloaded', () => this.reloads++);
  }

  /** Doesn't wait for the first screen. */
  static async load(browser: BrowserContext, url: string): Promise<Tab> {
    const tab = new Tab(await browser.newPage());
    await tab.page.goto(url);
    return tab;
  }

  static async open(browser: BrowserContext, url: string): Promise<Tab> {
    const tab = await Tab.load(browser, url);
    await tab.hasStarted();
    return tab;
  }

  get loginField(): Locator {
    return this.page.getByRole('complementary').getByLabel(/^Number/);
  }

  async hasStarted(): Promise<void> {
    await this.page.locator('#root.loaded, body > [role=alert]').waitFor();
    expect(await this.page.locator('body > [role=alert]').allTextContents()).toEqual([]);
  }

  async reload(): Promise<void> {
    await this.page.reload();
    await this.hasStarted();
  }

  /** Waits until the page has been loaded anew so many times, and has started. */
  async hasReloaded(times: number): Promise<void> {
    await expect.poll(() => this.reloads, PATIENCE).toBe(times);
    await this.hasStarted();
  }

  readBuild(): Promise<string | null> {
    return this.page.locator('meta[name=pelora-build]').getAttribute('content');
  }

  readTheme(): Promise<string | null> {
    return this.page.locator('html').getAttribute('data-theme');
  }

  /** What the envelope holds. */
  readStored(): Promise<Record<string, unknown>> {
    return this.page.evaluate(() => {
      const envelope = localStorage.getItem('pelora:application-sdk:pelora-web:preferences:envelope');
      return (JSON.parse(envelope ?? '{}') as { data: Record<string, unknown> }).data;
    });
  }

  async hasStored(expected: object): Promise<void> {
    await expect.poll(() => this.readStored(), PATIENCE).toMatchObject(expected);
  }

  async chooses(
    setting: 'language' | 'theme',
    value: string,
    words?: Parameters<typeof openInterfaceSettings>[1],
  ): Promise<void> {
    const select = this.page
      .getByRole('complementary')
      .getByRole('combobox')
      .nth(setting === 'theme' ? 1 : 0);
    if (!(await select.isVisible())) await openInterfaceSettings(this.page, words);
    await select.selectOption(value);
  }

  async isCalled(name: string): Promise<void> {
    await chooseFromAccountMenu(this.page, 'Settings');
    await this.press('User settings');
    const panel = this.page.getByRole('complementary');
    await panel.getByRole('listitem').getByText('Display name', { exact: true }).click();
    await panel.getByRole('textbox').fill(name);
    await this.press('Done');
  }

  async signsInAs(login: string): Promise<void> {
    await this.page.evaluate(declineOffersToInvite);
    await chooseFromAccountMenu(this.page, 'Change profile');
    await this.press(/^Edit: /);
    await this.page.getByRole('complementary').getByText('Authorize').click();
    await this.loginField.fill(login);
    await this.entersPassword();
  }

  async entersPassword(): Promise<void> {
    await this.page.getByLabel('Password', { exact: true }).fill('practice');
    await this.press('Save');
    await this.isRegistered();
  }

  /** From the list of participants, where others read that name too. */
  async invitesByMail(name: string): Promise<void> {
    await this.page.evaluate(() => {
      window.open = (address) => {
        document.title = String(address);
        return null;
      };
    });
    await this.press(/^Participants/);
    const panel = this.page.getByRole('complementary');
    await panel.getByText(name).first().waitFor();
    await panel.getByRole('button').first().click();
    await this.page.getByText('Invite by e-mail').click();
    await this.page.waitForFunction(
      (sender) => document.title.startsWith('mailto:') && document.title.includes(sender),
      name,
    );
  }

  async dismisses(text: string): Promise<void> {
    await this.#findNotice(text).getByRole('button', { name: 'Close' }).click();
    await this.noLongerReads(text);
  }

  async agreesTo(text: string): Promise<void> {
    await this.#findNotice(text).getByRole('button', { name: 'Yes' }).click();
  }

  #findNotice(text: string) {
    return this.page.locator('[role=alert], [role=status]').filter({ hasText: text });
  }
}
