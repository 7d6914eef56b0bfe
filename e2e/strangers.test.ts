/*
 * Checks what foreign markup, links and answers of the server can do to the page, in the client's
 * window and partly in a plain browser that loads it from `site`. Server, client, site and browser
 * are started once and shared, so whatever a test leaves in a page is still there for the next.
 * The tests that load the client's page anew or crash it come after those that need only its
 * document.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';

import { type PracticeServer, startPracticeServer } from '@pelora/practice-server';
import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, inject, test } from 'vitest';

import { serveBrowserPage } from '../scripts/browserPage.mjs';
import { findChromium } from '../scripts/chromium.mjs';
import { type StartedClient, startClient } from './src';

let server: PracticeServer;
let client: StartedClient;
let site: Awaited<ReturnType<typeof serveBrowserPage>>;
let browser: Browser;
let browserPage: Page;

beforeAll(async () => {
  server = await startPracticeServer();
  client = await startClient(server);
  site = await serveBrowserPage(join(inject('clientFolder'), 'desktop-client-web-build'), server);
  browser = await chromium.launch({ executablePath: findChromium(), args: ['--disable-background-networking'] });
  browserPage = await browser.newPage();
  await browserPage.goto(site.url);
});
afterAll(async () => {
  // Whatever uses a server ends before it. A failed `beforeAll` may have left some of these
  // undefined.
  await browser?.close();
  site?.close();
  await client?.stop();
  await server?.close();
});

// Page and host are given as functions because the table is built while tests are collected,
// before `beforeAll` has set the variables.
describe.each([
  ['in its window', () => client.page, () => server.host],
  ['in a browser', () => browserPage, () => new URL(site.url).host],
])('the page %s', (_place, getPage, getHost) => {
  test.each([
    ['a handler', '<img src="data:," onerror="window.isRun = true">'],
    ['a script', '<script>window.isRun = true</script>'],
    ['a script from elsewhere', '<script src="data:text/javascript,window.isRun = true"></script>'],
    ['a frame', '<iframe srcdoc="<script>parent.isRun = true</script>"></iframe>'],
  ])('does not run %s that a stranger got in', async (_name, markup) => {
    const outcome = await getPage().evaluate(
      (text) =>
        new Promise((resolve) => {
          // The setter reports the moment at which the markup's code runs. `configurable` lets the
          // next case define the property again on the same window, with its own `resolve`;
          // otherwise that would throw.
          Object.defineProperty(window, 'isRun', {
            set() {
              resolve('run');
            },
            configurable: true,
          });
          addEventListener('securitypolicyviolation', () => resolve('refused'));
          // Scripts made by `createContextualFragment` run once they are inserted, which those set
          // through `innerHTML` don't. Without this the script cases would prove nothing.
          const piece = document.createRange().createContextualFragment(text);
          // A frame keeps its refusals to itself.
          piece.querySelector('iframe')?.addEventListener('load', () => resolve('refused'));
          // The frame's script would run before the frame's `load` event, so a run settles the
          // promise first, and the later `refused` changes nothing.
          document.body.append(piece);
        }),
      markup,
    );
    expect(outcome).toBe('refused');
  });

  test('still runs its own scripts, workers and WebAssembly, shows what it makes and reaches its server', async () => {
    const facts = await getPage().evaluate(async (host) => {
      await WebAssembly.compile(Uint8Array.of(0, 0x61, 0x73, 0x6d, 1, 0, 0, 0));
      // A worker that is refused reports an `error`, which rejects and fails the test instead of
      // leaving it waiting for a message.
      const worker = new Worker(URL.createObjectURL(new Blob(['postMessage("works")'])));
      const fromWorker = await new Promise((resolve, reject) => {
        worker.addEventListener('message', ({ data }) => resolve(data));
        worker.addEventListener('error', reject);
      });
      const picture = await new OffscreenCanvas(1, 1).getContext('2d')!.canvas.convertToBlob();
      // `decode()` rejects if the picture can't be loaded, so this tries both a `blob:` and a
      // `data:` address.
      for (const src of [URL.createObjectURL(picture), document.createElement('canvas').toDataURL()])
        await Object.assign(new Image(), { src }).decode();
      const stream = new MediaSource();
      const video = Object.assign(document.createElement('video'), { src: URL.createObjectURL(stream) });
      await new Promise((resolve, reject) => {
        stream.addEventListener('sourceopen', resolve);
        video.addEventListener('error', reject);
      });
      // The computed `order` is 7 only if the style attribute is applied; by default it would be
      // 0.
      document.body.insertAdjacentHTML('beforeend', '<i style="order: 7"></i>');
      return {
        theme: document.documentElement.dataset.theme,
        fromWorker,
        order: getComputedStyle(document.body.lastElementChild!).order,
        status: (await fetch(`https://${host}/api/v1/address`)).status,
      };
    }, getHost());
    expect(facts).toEqual({ theme: 'dark', fromWorker: 'works', order: '7', status: 200 });
  });
});

test('in a browser, nothing that the server answers runs under the page’s origin', async () => {
  const url = `${site.url}/api/v1/address`;
  const asScript = browserPage.waitForResponse(url);
  await browserPage.evaluate(
    (src) => document.head.append(Object.assign(document.createElement('script'), { src })),
    url,
  );
  expect((await asScript).status()).toBe(403);
  const page = await browser.newPage();
  // Opened as a page of its own, the answer is shown, but in an opaque origin, which reads as
  // `null`. It has no access to what the page has stored under the site's origin.
  await page.goto(url);
  expect(await page.evaluate(() => origin)).toBe('null');
});

test('a link without its scheme leaves the page where it is', async () => {
  const { page } = client;
  // Each document has its own `timeOrigin`, so an equal value at the end means that the page
  // wasn't loaded anew.
  const before = await page.evaluate(() => performance.timeOrigin);
  await page.evaluate(() => Object.assign(document.createElement('a'), { href: 'www.example.org/x' }).click());
  const readLog = () => readFileSync(join(client.userData, 'logs/main.log'), 'utf8');
  // The entry shows that the navigation was tried and stopped. Comparing before it appears could
  // be too early to notice a change.
  await expect.poll(readLog, { timeout: 30_000 }).toContain('blocked navigation');
  expect(await page.evaluate(() => performance.timeOrigin)).toBe(before);
});

test('an empty link does nothing, and a page that goes to its own address comes back', async () => {
  const { page } = client;
  // `dispatchEvent` returns false if a listener has called `preventDefault()`, so the page itself
  // stops the link. Followed, an empty `href` would load the document anew.
  const isFollowed = await page.evaluate(() =>
    document.body
      .appendChild(Object.assign(document.createElement('a'), { href: '' }))
      .dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true })),
  );
  expect(isFollowed).toBe(false);

  const loaded = page.waitForEvent('load');
  await page.evaluate(() => location.assign(location.href));
  await loaded;
  await page.getByRole('dialog', { name: 'Connection setup' }).waitFor();
});

test('a crashed page comes back by itself, and when it crashes again by the link on the browser’s notice', async () => {
  // Playwright refuses to work with a page once it has crashed, so the steps below go through this
  // session.
  const session = await client.page.context().newCDPSession(client.page);
  await session.send('Page.enable');
  await session.send('Inspector.enable');
  const crash = async () => {
    const crashed = new Promise((resolve) => session.once('Inspector.targetCrashed', resolve));
    session.send('Page.crash').catch(() => {}); // nobody is left to answer
    await crashed;
  };
  const watchLoading = () => new Promise((resolve) => session.once('Page.domContentEventFired', resolve));
  const readPlace = async () => {
    const expression = '`${location.pathname} ${typeof shellApi}`';
    return (await session.send('Runtime.evaluate', { expression })).result.value as unknown;
  };

  // The page returns without being asked, so the watch starts before the crash, or the event could
  // be missed.
  let loaded = watchLoading();
  await crash();
  await loaded;
  expect(await readPlace()).toBe('/index.html object');

  await crash();
  // This time nothing loads until the navigation below, so the watch can start after the crash.
  // The address of the link leads back to the client's own page.
  loaded = watchLoading();
  await session.send('Page.navigate', { url: 'https://help.example/crash' });
  await loaded;
  expect(await readPlace()).toBe('/index.html object');
});
