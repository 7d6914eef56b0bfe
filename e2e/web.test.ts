/*
 * Checks the web page in real browsers: signing in, links with a PIN, several tabs, records of an
 * earlier version and installation. The first test runs the start script as a process of its own
 * through `startWeb`, the others that need a site use `startSite`, and each has its own browser,
 * so nothing stored carries over between tests. `Tab` performs the steps of a user, after which
 * the tests compare what is shown with what the browser has stored. The last test turns to the
 * desktop client instead.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';

import { expect, inject, onTestFinished, test } from 'vitest';

import { buildEnvironment } from './globalSetup';
import { startClient, startServer } from './src';
import { asPresenter } from './src/sharing';
import { findScript, startBrowser, startSite, Tab, withoutInstallOffer } from './src/web';

const INSTALL = 'Install as Web App?';

/** `npm start -- --web`, building into a folder of its own, whose site lies on another disk. */
function startWeb(port: string) {
  const folder = mkdtempSync(join(inject('clientFolder'), 'start-'));
  const disk = mkdtempSync('/dev/shm/web-');
  // Vitest runs these callbacks in reverse order, so the process registered below is stopped
  // before its disk is removed.
  onTestFinished(() => rmSync(disk, { recursive: true }));
  symlinkSync(disk, join(folder, 'web'));
  const child = spawn(process.execPath, [findScript('start.mjs'), '--web', '--port', port], {
    env: buildEnvironment(folder),
  });
  // Listening starts right away, so `stop` can be called by a test and once more at its end: the
  // promise is then already settled.
  const ended = once(child, 'close');
  const stop = async () => {
    child.kill();
    await ended;
  };
  onTestFinished(stop);
  let complaints = '';
  child.stderr.on('data', (text) => (complaints += String(text)));
  // Gives the last word of the line that contains `is ready at`. If the output closes without such
  // a line, it gives undefined, so a failed start doesn't leave the test waiting.
  const address = new Promise<string | undefined>((resolve) => {
    const lines = createInterface(child.stdout).once('close', () => resolve(undefined));
    lines.on('line', (line) => line.includes('is ready at') && resolve(line.split(' ').at(-1)));
  });
  // `close` comes after the output streams have ended, so `complaints` is complete by then.
  return { address, stop, outcome: ended.then(([code]) => ({ code: code as number, complaints })) };
}

test('anna signs in and calls; her settings outlast a reload and the server, and her password is stored nowhere', async () => {
  // Port 0 lets the system pick a free one. The second start below then asks for that very port,
  // to find it taken.
  const site = startWeb('0');
  const url = (await site.address) ?? expect.unreachable((await site.outcome).complaints);
  const { port } = new URL(url);
  expect(await startWeb(port).outcome).toEqual({
    code: 1,
    complaints: `Port ${port} is taken: end what uses it, or name another one with --port.\n`,
  });

  const browser = await startBrowser();
  await withoutInstallOffer(browser);
  const anna = await Tab.open(browser, url.replace('127.0.0.1', 'localhost'));
  expect(anna.page.url()).toBe(`${url}/`);
  await anna.signsInAs('anna');
  await anna.joins('3001');
  await anna.seesMovingPicture();
  await anna.hears();
  await anna.invitesByMail('Anna Berg');
  const presenter = await asPresenter(anna);
  await presenter.shares('Window');
  expect(await presenter.listRequests()).toMatchObject([{ video: { displaySurface: 'window' } }]);
  await anna.press('Turn off camera');
  await anna.hangsUp();
  await presenter.capturesNothing();

  await anna.chooses('theme', 'light');
  await anna.page.addInitScript(() => {
    // Modules run later than this: it is the theme of the first frame.
    document.addEventListener('readystatechange', () => (window.name = document.documentElement.dataset.theme ?? ''), {
      once: true,
    });
  });
  await anna.reload();
  expect(await anna.page.evaluate(() => window.name)).toBe('light');
  // The camera was turned off before hanging up, and the button shows that the reload has kept
  // this.
  await anna.button('Turn on camera').waitFor();
  await anna.reads('Enter your password to sign in');
  await anna.press('Authorize');
  expect(await anna.loginField.inputValue()).toBe('anna');
  const passwordField = anna.page.getByLabel('Password', { exact: true });
  expect(await passwordField.inputValue()).toBe('');
  await expect.poll(() => passwordField.evaluate((field) => field === document.activeElement)).toBe(true);
  await anna.entersPassword();
  await anna.chooses('language', 'de');

  // With the server gone, the page can only come from what the browser has kept.
  await site.stop();
  await anna.reload();
  await anna.button('Kontomenü').waitFor();
  await anna.hasStored({ locale: 'de', connectionSettings: { enteredName: 'anna' } });
  // Searches cookies, localStorage and IndexedDB as one text, so the password is found wherever it
  // might lie.
  expect(JSON.stringify(await browser.storageState({ indexedDB: true }))).not.toContain('practice');
});

test('a link fills the dial pad, and after a reload its PIN passes the waiting room; with a wrong one the PIN pad does', async () => {
  const { url } = await startSite();
  const browser = await startBrowser();
  await withoutInstallOffer(browser);
  const guest = await Tab.open(browser, `${url}/client?conference=3002&pin=NDcxMQ%3D%3D&displayName=Guest`);
  const pinField = guest.page.getByRole('textbox', { name: 'PIN code' });
  // The PIN has left the address at once, while conference and name are still there.
  expect(guest.page.url()).toBe(`${url}/?conference=3002&displayName=Guest`);
  expect(await guest.dialField.inputValue()).toBe('3002');

  await guest.isCalled('Greta');
  await guest.reload();
  // By now the name is gone too, so the link's `Guest` can't replace the chosen `Greta`.
  expect(guest.page.url()).toBe(`${url}/?conference=3002`);
  await guest.press('Account menu');
  await guest.reads('Greta');
  await guest.page.keyboard.press('Escape');
  await guest.press('Call');
  await guest.isInCallWith('3002');
  await pinField.waitFor({ state: 'detached' });
  await guest.seesMovingPicture();
  await guest.hangsUp();
  // Looks for the PIN as a parameter of an address, as a stored value and in the form that the
  // link had.
  expect(JSON.stringify(await browser.storageState({ indexedDB: true }))).not.toMatch(/pin=|"4711"|NDcx/);

  // Takes effect with the next navigation, before the page's own scripts. The `#` is the last key
  // of a PIN, so the title changes when all of it is on its way. A `function` is needed here,
  // since `this` has to be the socket.
  await guest.page.addInitScript(() => {
    const { send } = WebSocket.prototype;
    WebSocket.prototype.send = function (text) {
      if (typeof text === 'string' && /Signal=\s*#/.test(text)) document.title = 'PIN sent';
      send.call(this, text);
    };
  });
  await guest.page.goto(`${url}/?conference=3002&pin=1234`);
  await guest.hasStarted();
  await guest.press('Call');
  await guest.page.waitForFunction(() => document.title === 'PIN sent');
  // The pad could also show before the PIN was sent. Seen after the title has changed, it means
  // that 1234 didn't open the way.
  await pinField.waitFor();
  for (const key of '4711#') await guest.press(key);
  await guest.isInCallWith('3002');
  await pinField.waitFor({ state: 'detached' });

  // Without parameters the dial pad is empty, so the earlier link has left no number behind.
  await guest.page.goto(url);
  await guest.hasStarted();
  await guest.press('Dial');
  expect(await guest.dialField.inputValue()).toBe('');
});

test('two tabs may be the first ones, what they change is kept of both, and the same change in both keeps nobody from starting', async () => {
  const { url } = await startSite();
  const browser = await startBrowser();
  await withoutInstallOffer(browser);
  const [first, second] = await Promise.all([Tab.open(browser, url), Tab.open(browser, url)]);
  await first.chooses('theme', 'light');
  // Lowers the volume in the second tab, which is closed at once. The stored settings must then
  // hold the volume of this tab and the theme of the other.
  await second.page.keyboard.press('Alt+ArrowDown');
  await second.page.close({ runBeforeUnload: true });
  await expect.poll(() => second.page.isClosed()).toBe(true);
  await first.reload();
  expect(await first.readTheme()).toBe('light');
  await first.hasStored({
    appSettings: { themeMode: 'light', volumeAudio: expect.toSatisfy((volume: number) => volume < 100) },
  });

  const third = await Tab.open(browser, url);
  await first.chooses('theme', 'dark');
  await first.hasStored({ appSettings: { themeMode: 'dark' } });
  await third.chooses('theme', 'system');
  await third.page.close({ runBeforeUnload: true });
  await expect.poll(() => third.page.isClosed()).toBe(true);
  await first.reload();
  // Both tabs have changed the same setting, so either value will do; what counts is that the page
  // starts.
  expect(['dark', 'system']).toContain(await first.readTheme());
});

test('whoever leaves the page in a call hangs up, and finds what was changed last', async () => {
  const { url } = await startSite();
  const signIn = async (login: string) => {
    // A browser for each login keeps their storage apart, as if they sat at two machines.
    const browser = await startBrowser();
    await withoutInstallOffer(browser);
    const tab = await Tab.open(browser, url);
    await tab.signsInAs(login);
    return tab;
  };
  const [anna, ben] = await Promise.all([signIn('anna'), signIn('ben')]);
  await anna.dials('1002');
  await ben.press('Accept');
  await Promise.all([anna, ben].map(({ page }) => page.getByRole('timer').waitFor()));
  await anna.chooses('theme', 'light');
  // Leaves the page without closing the tab, right after the theme was changed, so both hanging up
  // and storing have to happen on the way out.
  await anna.page.goto(`${url}/icon.svg`);
  await ben.isInNoCall();
  // Ben's call must end as if anna had hung up, not as one that broke off.
  expect(await ben.page.getByText('The call was lost').count()).toBe(0);
  await anna.page.goto(url);
  await anna.hasStarted();
  expect(await anna.readTheme()).toBe('light');
});

test('a chosen microphone outlasts a reload, also with another tab open', async () => {
  const { url } = await startSite();
  const browser = await startBrowser();
  await withoutInstallOffer(browser);
  const tab = await Tab.open(browser, url);
  await Tab.open(browser, url);
  // A locator searches anew at each use, so this one also serves after the reload.
  const microphone = tab.page.getByRole('complementary').getByRole('combobox', { name: 'Mic' });
  const openSettings = async () => {
    await tab.press('Audio settings');
    await tab.page.getByText('Audio settings...').click();
  };

  await openSettings();
  await microphone.selectOption({ label: 'Fake Audio Input 2' });
  await tab.reload();
  await openSettings();
  await expect.poll(() => microphone.locator('option:checked').textContent()).toBe('Fake Audio Input 2');
});

test('the records of an earlier version are imported once, and not while a tab of it is open', async () => {
  const { url } = await startSite();
  const browser = await startBrowser();
  const earlier = await browser.newPage();
  // The answer comes from the test itself: the tab gets the site's origin, and with it its
  // localStorage, but runs none of the scripts that would import the records.
  await earlier.route(`${url}/`, (route) => route.fulfill({ contentType: 'text/html', body: 'An earlier version' }));
  await earlier.goto(url);
  const old = {
    lang: 'de',
    pwaState: 'SKIPPING_OFFER_INSTALL',
    '14:appSettingsStore': '{"themeMode":"light","volumeAudio":40}',
    '14:connectionSettingsStore':
      '{"displayName":"Anna Berg","isRegisteredUser":true,"enteredName":"anna","enteredPassword":"practice"}',
  };
  // Assigning to `localStorage` stores each property as an item. `void` keeps the storage object
  // from being returned to the test.
  await earlier.evaluate((records) => void Object.assign(localStorage, records), old);

  const [tab, second] = await Promise.all([Tab.load(browser, url), Tab.load(browser, url)]);
  for (const refused of [tab, second]) {
    await refused.reads('Schließen Sie den anderen Tab und laden Sie diese Seite neu');
    await refused.reads('LEGACY_COLD_IMPORT_REQUIRED');
  }
  // While the import is refused, the old records must stay exactly as they were, or the earlier
  // version would miss them.
  expect(await tab.page.evaluate(() => Object.fromEntries(Object.entries(localStorage)))).toEqual(old);

  // A page that was refused keeps nobody out, and neither does one that shows something else.
  await earlier.goto(`${url}/icon.svg`);
  await tab.reload();
  await tab.button('Kontomenü').getByRole('img', { name: 'Mit dem Server verbunden' }).waitFor();
  expect(await tab.readTheme()).toBe('light');
  await tab.hasStored({ pwaState: 'SKIPPING_OFFER_INSTALL', appSettings: { volumeAudio: 40 } });
  // The import takes over theme and volume, but the password must not remain in the old records.
  expect(await tab.page.evaluate(() => JSON.stringify(localStorage))).not.toContain('practice');

  // The old records say `light`. If they were imported again at the next start, the reload would
  // bring that back in place of `dark`.
  await tab.chooses('theme', 'dark', {
    menu: 'Kontomenü',
    settings: 'Einstellungen',
    section: 'Weitere Einstellungen',
    row: 'Oberfläche',
  });
  await tab.reload();
  expect(await tab.readTheme()).toBe('dark');
});

test('the page starts also from a server that refuses files of rare kinds, and keeps the others', async () => {
  const { url, folder } = await startSite();
  // The site can no longer deliver this file. The icon must still get into the cache, so one
  // refusal may not undo the rest.
  rmSync(join(folder, 'manifest.webmanifest'));
  const { page } = await Tab.open(await startBrowser(), url);
  // `caches.match` gives undefined for a file that isn't there, so the wait goes on until the icon
  // is kept.
  await page.waitForFunction(() => caches.match('/icon.svg'));
});

test('the page can be installed: declined, it never asks again', async () => {
  const { url } = await startSite();
  const browser = await startBrowser();
  await browser.addInitScript(() => window.addEventListener('beforeinstallprompt', () => (document.title = 'Offered')));
  const tab = await Tab.open(browser, url);
  const protocol = await browser.newCDPSession(tab.page);
  expect(await protocol.send('Page.getInstallabilityErrors')).toEqual({ installabilityErrors: [] });
  expect(JSON.parse((await protocol.send('Page.getAppManifest')).data ?? '')).toMatchObject({
    start_url: '/?source=pwa',
    display: 'standalone',
  });

  await tab.dismisses(INSTALL);
  await tab.hasStored({ pwaState: 'SKIPPING_OFFER_INSTALL' });
  await tab.reload();
  // The title shows that the browser has made its offer again after the reload. Before that, a
  // missing question would mean nothing.
  await tab.page.waitForFunction(() => document.title === 'Offered');
  // A question would come right after the state is stored.
  await tab.chooses('theme', 'light');
  await tab.hasStored({ appSettings: { themeMode: 'light' }, pwaState: 'SKIPPING_OFFER_INSTALL' });
  expect(await tab.page.getByText(INSTALL).count()).toBe(0);
});

test('accepted, the page is loaded anew once, and knows that it is installed', async () => {
  const { url } = await startSite();
  const browser = await startBrowser();
  // The browser's own dialog can't be answered, so its offer gives way to one that says yes.
  await browser.addInitScript(() =>
    window.addEventListener('beforeinstallprompt', (event) => event.isTrusted && event.stopImmediatePropagation()),
  );
  const tab = await Tab.open(browser, url);
  await tab.page.evaluate(() => {
    // `userChoice` stays open until the page calls `prompt()`, so the answer `accepted` can't come
    // before the user has agreed.
    const { promise: userChoice, resolve } = Promise.withResolvers();
    window.dispatchEvent(
      Object.assign(new Event('beforeinstallprompt'), { userChoice, prompt: () => resolve({ outcome: 'accepted' }) }),
    );
  });
  await tab.agreesTo(INSTALL);
  await tab.hasReloaded(1);
  await tab.page.evaluate(() => window.dispatchEvent(new Event('appinstalled')));
  await tab.hasStored({ pwaState: 'INSTALLED' });
  // Counted again after `appinstalled`, which must not load the page a second time.
  expect(tab.reloads).toBe(1);
});

test('the desktop has nothing of the web page', async () => {
  const folder = inject('clientFolder');
  const modules = JSON.parse(readFileSync(join(folder, 'page-modules.json'), 'utf8')) as string[];
  // Shows that the list is filled and its paths have the expected form; otherwise the empty result
  // below would prove nothing.
  expect(modules).toContain('kit/sdk/src/page/createApplicationPage.ts');
  expect(modules.filter((path) => /^(kit\/sdk\/src|app\/src\/application)\/web\//.test(path))).toEqual([]);
  expect(existsSync(join(folder, 'web'))).toBe(false);

  const client = await startClient(await startServer());
  onTestFinished(client.stop);
  expect(await client.page.evaluate(() => navigator.serviceWorker.getRegistrations())).toEqual([]);
});
