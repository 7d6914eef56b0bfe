/*
 * Real browser tabs are driven through the life of a new web build: offered, put off, refused
 * during a call or webcast, taken, or broken off by a killed tab. `openSite` starts a site and a
 * browser; `publish` then puts out a build and returns its name, which tests compare with what a
 * tab reads as its build. Between the two, `lookForUpdate` makes the service worker registration
 * check at once, and the tab's reload counter shows whether a page was replaced. The later tests
 * take the focus away from a tab and read or click system notifications through the service
 * workers.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

import type { BrowserContext } from 'playwright-core';
import { expect, test } from 'vitest';

import { actAs, command } from './src';
import { glance } from './src/senses';
import { startBrowser, startSite, Tab, withoutInstallOffer } from './src/web';

const UPDATE = 'A new version is available. Update now or later?';
const PATIENCE = { timeout: 60_000 };
/**
 * This one text is expected as the title of a notification when the tab has no focus, and inside
 * the page when notifications are denied.
 */
const REMOVED = 'You were disconnected by the moderator';

/**
 * Site and browser start side by side because neither needs the other. The install offer is dealt
 * with before the first tab opens. The site's own fields are spread into the result, so a test
 * picks `url`, `publish`, `folder` or `server` directly.
 */
async function openSite() {
  const [site, browser] = await Promise.all([startSite(), startBrowser()]);
  await withoutInstallOffer(browser);
  return { ...site, browser, first: await Tab.open(browser, site.url) };
}

/** Spares the minute until the page looks by itself. */
const lookForUpdate = ({ page }: Tab) =>
  page.evaluate(async () => (await (await navigator.serviceWorker.ready).update()).scope);

/**
 * `ready` resolves with a registration that has an active worker. `waiting` is set only while a
 * newer worker is installed but not yet in charge, so true means that an update is there to be
 * taken.
 */
const hasWaitingWorker = ({ page }: Tab) =>
  page.evaluate(async () => (await navigator.serviceWorker.ready).waiting !== null);

/** Says yes, and waits until the page has been told that it can't be now. */
async function attemptUpdate(tab: Tab) {
  // The wrapper marks the moment in the page title and still passes the message on, so the page
  // behaves as usual. It has to be in place before the tab agrees, or the message could go by
  // unseen.
  await tab.page.evaluate(() => {
    const { postMessage } = ServiceWorker.prototype;
    ServiceWorker.prototype.postMessage = function (message: { type: string }, transfer) {
      if (message.type === 'resume-owned') document.title = 'Given up';
      postMessage.call(this, message, transfer as StructuredSerializeOptions);
    };
  });
  await expect.poll(() => hasWaitingWorker(tab), PATIENCE).toBe(true);
  await tab.agreesTo(UPDATE);
  // The title alone would be too early: the body must also have lost `inert`, which means that the
  // user can work in the page again.
  await tab.page.waitForFunction(() => document.title === 'Given up' && !document.body.inert);
}

// The first tab's reloads add up to four: two forced through the protocol, one that the page does
// by itself after the second of these, and one for the update. The second tab has just the last
// kind.
test('a new build is offered until it is taken, and then every tab is loaded anew once', async () => {
  const { url, publish, browser, first } = await openSite();
  const old = await first.readBuild();
  // Only this tab looks by itself, and its minute is short.
  await first.page.addInitScript(() => {
    // An init script runs when a document loads, so it takes effect with the reload below. Only a
    // delay of exactly 60,000 ms becomes 500 ms; other timers keep theirs. It is registered on
    // this page and not on the browser, so the second tab keeps its full minute.
    const { setTimeout: wait } = window;
    Object.assign(window, {
      setTimeout: (run: () => void, delay?: number) => wait(run, delay === 60_000 ? 500 : delay),
    });
  });
  // With Shift held, the page comes from the server.
  const protocol = await browser.newCDPSession(first.page);
  await protocol.send('Page.reload', { ignoreCache: true });
  await first.hasReloaded(1);
  await lookForUpdate(first); // the browser's own look, after a load, would find it too
  const next = publish();
  await first.dismisses(UPDATE);
  // While another tab is open, the browser doesn't change to the next build by itself.
  const second = await Tab.open(browser, `${url}/?displayName=Ben&password=c2VjcmV0#end`);
  // Now the server's page is of the next build already, and loads itself anew.
  await protocol.send('Page.reload', { ignoreCache: true });
  await first.hasReloaded(3);
  // The update was dismissed, so the page must come back on the old build although the server has
  // the next one, and must then offer it again.
  expect(await first.readBuild()).toBe(old);
  await first.reads(UPDATE);

  await Tab.load(browser, `${url}/icon.svg`); // it has no say
  // The theme is changed in one tab just before the update, and both must show it afterwards. That
  // covers a setting made at the last moment and its way to the other tab.
  await second.chooses('theme', 'light');
  await first.agreesTo(UPDATE);
  await Promise.all([first.hasReloaded(4), second.hasReloaded(1)]);
  expect([await first.readBuild(), await second.readBuild()]).toEqual([next, next]);
  expect([await first.readTheme(), await second.readTheme()]).toEqual(['light', 'light']);
  // The reload keeps the display name in the address, while the password parameter and the
  // fragment are gone.
  expect(second.page.url()).toBe(`${url}/?displayName=Ben`);
  // Only the cache of the new build may remain. This is polled because the old one may be removed
  // after the pages have loaded.
  await expect.poll(() => first.page.evaluate(() => caches.keys())).toEqual([`pelora-build:${next}`]);
  // `hasReloaded` was satisfied earlier, so the counters are read once more at the end to catch a
  // further reload in the meantime.
  expect([first.reloads, second.reloads]).toEqual([4, 1]);
});

test('a build that is published during the first visit is the one that starts', async () => {
  const [{ url, publish }, browser] = await Promise.all([startSite(), startBrowser()]);
  await withoutInstallOffer(browser);
  const tab = await Tab.load(browser, url);
  // The build must change while the very first worker is still installing; publishing before that
  // would test nothing but an ordinary first visit.
  await tab.page.waitForFunction(async () => (await navigator.serviceWorker.getRegistration())?.installing);
  const next = publish();
  await tab.hasReloaded(1);
  expect(await tab.readBuild()).toBe(next);
});

test('a release that a tab meets half uploaded starts once it is whole, whatever broken file is kept from earlier', async () => {
  const { folder, publish, first } = await openSite();
  const [, script = ''] =
    /<script type="module".* src="(.+?)"/.exec(readFileSync(join(folder, 'index.html'), 'utf8')) ?? [];
  const whole = readFileSync(join(folder, script));
  // HTML is stored under the script's path in each existing cache. An install that trusted such an
  // entry would start the new build with a web page in place of its script.
  await first.page.evaluate(async (path) => {
    for (const name of await caches.keys()) await (await caches.open(name)).put(path, new Response('<!doctype html>'));
  }, script);
  // Triggers one install and reports how it ended. The first state change of an installing worker
  // leads to `installed` or `redundant`, so one event is enough. Without an installing worker the
  // promise stays open and the test runs into its time limit.
  const install = () =>
    first.page.evaluate(async () => {
      const worker = (await (await navigator.serviceWorker.ready).update()).installing;
      await new Promise((resolve) => {
        worker?.addEventListener('statechange', resolve, { once: true });
      });
      return [worker?.state, (await caches.keys()).length];
    });

  // The script is cut to half its bytes before the build is published, so the browser meets the
  // new release while that file is incomplete.
  writeFileSync(join(folder, script), whole.subarray(0, whole.length / 2));
  const next = publish();
  // The two caches are that of the running build and the unfinished one of the next.
  expect(await install()).toEqual(['redundant', 2]); // what it has got is kept
  writeFileSync(join(folder, script), whole);
  // Nothing is published again: the same release is tried a second time with the file restored.
  // The count stays at 2, so the retry leaves no third cache behind.
  expect(await install()).toEqual(['installed', 2]);
  await first.agreesTo(UPDATE);
  await first.hasReloaded(1);
  expect(await first.readBuild()).toBe(next);
});

test('no update cuts a call, of this tab or another, and a tab that was paused for it works on', async () => {
  const { url, publish, browser, first: caller } = await openSite();
  const idle = await Tab.open(browser, url);
  await idle.signsInAs('ben');
  await caller.joins('3001');
  const next = publish();
  await lookForUpdate(idle);
  // The pause may be too short for polling from outside, so an observer inside the page notes what
  // was on show whenever the body was inert. The set keeps each finding once. With an error seen
  // after a clean pause, the name would read "Was paused,Saw an error" and fail the comparison
  // below.
  await idle.page.evaluate(() => {
    const seen = new Set<string>();
    const look = () => {
      if (!document.body.inert) return;
      seen.add(document.body.textContent.includes('Registration error') ? 'Saw an error' : 'Was paused');
      window.name = [...seen].join();
    };
    new MutationObserver(look).observe(document.body, { attributeFilter: ['inert'], childList: true, subtree: true });
  });

  // The idle tab is turned down because of the other tab's call, and then the caller because of
  // its own. Each attempt may pause the other tab too, hence the wait for the idle one after the
  // second.
  await attemptUpdate(idle);
  expect(await idle.page.evaluate(() => window.name)).toBe('Was paused');
  await attemptUpdate(caller);
  await idle.page.waitForFunction(() => !document.body.inert);
  await caller.seesMovingPicture();
  await caller.hears();
  await caller.hangsUp();

  // A tab that was paused must be fully usable again: it stores a setting, is still registered and
  // gets through a whole call without a reload.
  await idle.chooses('theme', 'light');
  await idle.hasStored({ appSettings: { themeMode: 'light' } });
  await idle.isRegistered();
  await idle.joins('3001');
  await idle.seesMovingPicture();
  await idle.hears();
  await idle.hangsUp();
  // Neither tab was reloaded, yet the new worker is still waiting, so the update is postponed and
  // not lost.
  expect([caller.reloads, idle.reloads, await hasWaitingWorker(idle)]).toEqual([0, 0, true]);
  expect(await idle.page.getByText(UPDATE).count()).toBe(0);

  // With the calls over, a reload brings the offer back. One tab's consent is enough to load the
  // idle one anew.
  await caller.reload();
  await caller.agreesTo(UPDATE);
  await idle.hasReloaded(1);
  expect(await idle.readBuild()).toBe(next);
});

test('a webcast comes through the page’s own address, and no update cuts it', async () => {
  const { publish, first: ben } = await openSite();
  await ben.signsInAs('ben');
  await ben.page.getByTestId('navigation-item-streams').click();
  const card = ben.page.getByRole('button', { name: 'Town hall' });
  // `naturalWidth` is 0 until the image has been decoded, so 320 proves that the preview arrived
  // and not merely that its element exists.
  const readPreviewWidth = () => card.locator('img').evaluate((image: HTMLImageElement) => image.naturalWidth);
  await expect.poll(readPreviewWidth, PATIENCE).toBe(320);
  await card.click();
  const seesWebcast = () =>
    expect.poll(() => ben.page.locator('.hls-video-player video').evaluate(glance), PATIENCE).toBe('a moving picture');
  await seesWebcast();

  publish();
  await lookForUpdate(ben);
  await attemptUpdate(ben);
  await seesWebcast();
  expect(ben.reloads).toBe(0);
});

/** Opens a tab that takes the update, and is killed when it is about to say `step` to the worker. */
async function killAt(browser: BrowserContext, url: string, step: string) {
  const tab = await Tab.open(browser, url);
  await lookForUpdate(tab);
  const protocol = await browser.newCDPSession(tab.page);
  // Messages before `step` go through. From `step` on the title is "Stuck" and nothing more is
  // sent, so the worker waits for a page that has fallen silent.
  await tab.page.evaluate((last) => {
    const { postMessage } = ServiceWorker.prototype;
    ServiceWorker.prototype.postMessage = function (message: { type: string }, transfer) {
      if (message.type === last) document.title = 'Stuck';
      if (document.title !== 'Stuck') postMessage.call(this, message, transfer as StructuredSerializeOptions);
    };
  }, step);
  await tab.agreesTo(UPDATE);
  await tab.page.waitForFunction(() => document.title === 'Stuck');
  // The wait for the crash is set up before the crash is asked for, so that the event can't slip
  // by.
  const crashed = tab.page.waitForEvent('crash');
  protocol.send('Page.crash').catch(() => {}); // nobody is left to answer
  await crashed;
  await tab.page.close();
}

test('a tab that is killed in the middle of an update leaves no other standing still, and keeps none from starting', async () => {
  const { url, publish, browser, first } = await openSite();
  const next = publish();
  // Killed before "activate", the update is dropped: the first tab is released without a reload.
  // Killed before "commit", further down, it goes through: a fresh tab starts the next build and
  // the first follows.
  await killAt(browser, url, 'activate');
  await first.page.waitForFunction(() => !document.body.inert);
  expect(first.reloads).toBe(0);

  await killAt(browser, url, 'commit');
  expect(await (await Tab.open(browser, url)).readBuild()).toBe(next);
  await first.hasReloaded(1);
  expect(await first.readBuild()).toBe(next);
});

/** Takes its turn with the pages: asked while one is being shown, the browser forgets that one. */
const listNotifications = ({ page }: Tab) =>
  page.evaluate(async () => {
    // Each registration has a lock named after its scope, and its list is read while that lock is
    // held. The lists are then joined, so a test needn't know which registration showed a
    // notification.
    const lists = await Promise.all(
      (await navigator.serviceWorker.getRegistrations()).map((known) =>
        navigator.locks.request(`pelora:application-sdk:notifications:${known.scope}`, () => known.getNotifications()),
      ),
    );
    return lists.flat().map(({ title }) => title);
  });

/** As if it had been done on the desktop. */
async function clickNotification(browser: BrowserContext, start: string) {
  // If no such worker runs, nothing is clicked, and the test fails later when the effect of the
  // click doesn't come.
  const worker = browser.serviceWorkers().find((known) => known.url().endsWith('/notification-worker.js'));
  await worker?.evaluate(`registration.getNotifications().then((shown) => {
    const notification = shown.find(({ title }) => title.startsWith('${start}'));
    dispatchEvent(new NotificationEvent('notificationclick', { notification }));
  })`);
}

/** The driver pretends the focus unless it is told not to, and another tab is in front. */
async function lookAway(browser: BrowserContext, { page }: Tab) {
  const protocol = await browser.newCDPSession(page);
  await page.bringToFront(); // only what is in front can lose the focus
  await protocol.send('Emulation.setFocusEmulationEnabled', { enabled: false });
  await (await browser.newPage()).bringToFront();
  await expect.poll(() => page.evaluate(() => document.hasFocus())).toBe(false);
  // The caller gets the way back: the returned function makes the tab count as focused again,
  // through the same protocol session.
  return () => protocol.send('Emulation.setFocusEmulationEnabled', { enabled: true });
}

test('a tab without the focus tells through the system why its call ended, acts on a click only, and can still be updated', async () => {
  const { server, url, publish, browser, first: anna } = await openSite();
  await browser.grantPermissions(['notifications', 'camera', 'microphone'], { origin: url });
  await anna.signsInAs('anna');
  await anna.joins('3001');
  // The tab still has the focus here, so the reason is expected in the page. The same kind of end
  // is repeated below without the focus.
  await command(server, 'end/1001', { cause: 1004 });
  await anna.reads('The conference has ended');
  await anna.isInNoCall();

  await anna.joins('3001');
  const lookBack = await lookAway(browser, anna);
  const ask = await actAs(server, 'anna');
  const stopTime = Math.floor(Date.now() / 1000) + 500;
  // The number is searched for in the JSON text, so its depth in the answer doesn't matter.
  // Without a match the result is NaN, which equals no stop time.
  const readStopTime = async () =>
    Number(/"stopTime":(\d+)/.exec(JSON.stringify(await ask('GET', 'v1/conference/3001')))?.[1]);
  await ask('PATCH', 'v1/conference/3001', { stopTime, shutdown: true });
  await expect
    .poll(() => listNotifications(anna), PATIENCE)
    .toEqual([expect.stringMatching(/^The conference will end in \d+ minutes/)]);
  // Reading the time before the click shows that the notice alone changes nothing. The click then
  // adds 600 seconds: a stop time of 10,500 would become 11,100.
  expect(await readStopTime()).toBe(stopTime);
  await clickNotification(browser, 'The conference will end');
  await expect.poll(readStopTime, PATIENCE).toBe(stopTime + 600);

  await command(server, 'end/1001', { cause: 1003 });
  // The list must hold this one title exactly, so the earlier notice about the end must be gone by
  // now.
  await expect.poll(() => listNotifications(anna), PATIENCE).toEqual([REMOVED]);

  await lookBack();
  const next = publish();
  await lookForUpdate(anna);
  await anna.agreesTo(UPDATE);
  await anna.hasReloaded(1);
  expect(await anna.readBuild()).toBe(next);
});

test('a call for a tab without the focus shows through the system, and a click on the notice of a missed one calls back', async () => {
  const { url, browser, first: anna } = await openSite();
  await browser.grantPermissions(['notifications', 'camera', 'microphone'], { origin: url });
  const ben = await Tab.open(browser, url);
  // The stub grants at once and leaves a mark in `window.name`, which shows that signing in is
  // what asks for the permission.
  await anna.page.evaluate(() => {
    Notification.requestPermission = async () => {
      window.name = 'Was asked';
      return 'granted';
    };
  });
  await anna.signsInAs('anna');
  expect(await anna.page.evaluate(() => window.name)).toBe('Was asked');
  await ben.signsInAs('ben');

  await lookAway(browser, anna);
  await ben.dials('1001');
  await expect.poll(() => listNotifications(anna), PATIENCE).toEqual(['Incoming call from Ben Okafor']);
  await ben.hangsUp();
  // The notice of the missed call takes the place of the incoming one; both together would fail
  // the comparison.
  await expect.poll(() => listNotifications(anna), PATIENCE).toEqual(['Missed call from Ben Okafor']);
  await clickNotification(browser, 'Missed call');
  await ben.page.getByRole('dialog', { name: 'Incoming call' }).getByText('Anna Berg').waitFor();
});

test('with the permission refused, the message still shows in the page', async () => {
  const { server, url, browser, first: anna } = await openSite();
  // Notifications are left out of the granted list, and the next line makes sure that this amounts
  // to a refusal.
  await browser.grantPermissions(['camera', 'microphone'], { origin: url });
  expect(await anna.page.evaluate(() => Notification.permission)).toBe('denied');
  await anna.signsInAs('anna');
  await anna.joins('3001');
  await lookAway(browser, anna);
  await command(server, 'end/1001', { cause: 1003 });
  await anna.reads(REMOVED);
  expect(await listNotifications(anna)).toEqual([]);
});
