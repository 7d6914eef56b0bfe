/*
 * The desktop client is started as a real process, and its window is hidden, shown, reloaded,
 * crashed and ended. Tests watch it from two sides: the page reports visibility and links through
 * `shellApi`, and the process reports its exit code and log. One practice server serves the whole
 * file, while each test starts its own client. Subscriptions in the page must stand before the
 * action that they are to notice.
 */
import { BROWSER_LOST } from '@pelora/desktop';
import { PracticeDesktop } from '@pelora/desktop/fake';
import { type PracticeServer, startPracticeServer } from '@pelora/practice-server';
import type { ShellApi } from '@pelora/shell-bridge';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';

import { hasDisplayServer } from '../scripts/display.mjs';
import { readLog, reload, type StartedClient, startClient } from './src';

/**
 * This exists only for the type checker. The functions that use it are handed to the page and run
 * there.
 */
declare const shellApi: ShellApi;

let server: PracticeServer;
let client: StartedClient | undefined;
beforeAll(async () => {
  server = await startPracticeServer();
});
// This also runs after a failed test. Clearing the variable keeps a later test that starts no
// client from stopping this one again.
afterEach(async () => {
  await client?.stop();
  client = undefined;
});
afterAll(() => server?.close());

/** Resolves once the page has been told so. The subscription stands when the outer promise resolves. */
async function expectVisible(page: Page, isVisible: boolean) {
  // The promise is wrapped in an object because `evaluateHandle` would wait for a bare one. So
  // this returns as soon as the subscription stands, and `told` waits for the event itself.
  const told = await page.evaluateHandle(
    (wanted) => ({
      promise: new Promise<void>((resolve) => {
        shellApi.onChangeVisibility((value) => value === wanted && resolve());
      }),
    }),
    isVisible,
  );
  return { told: () => told.evaluate(({ promise }) => promise) };
}

test('a second start hands its link over and ends', async () => {
  client = await startClient(server);
  const { page, startBeside } = client;
  const link = await page.evaluateHandle(() => ({
    promise: new Promise<string>((resolve) => {
      shellApi.onOpenUrl(resolve);
    }),
  }));
  // The second process ends with 0 while the first receives the link without its scheme. The part
  // after the last `#` must not reach the log.
  expect(await startBeside('pelora://3002@conf.example.org#4711')).toBe(0);
  expect(await link.evaluate(({ promise }) => promise)).toBe('3002@conf.example.org#4711');
  expect(readLog(client)).not.toContain('4711');
});

test.skipIf(!PracticeDesktop.isPossible())(
  'a closed window waits in the tray, which also ends the client',
  async () => {
    const desktop = await PracticeDesktop.start();
    try {
      client = await startClient(server, { environment: desktop.environment });
      const { page, ended } = client;
      const hidden = await expectVisible(page, false);
      // With `runBeforeUnload` the page is asked first, as when a user closes the window, so the
      // client can hide it instead.
      await page.close({ runBeforeUnload: true });
      await hidden.told();

      const shown = await expectVisible(page, true);
      await desktop.clickTray();
      await shown.told();

      const quit = (await desktop.readTrayMenu()).at(-1);
      expect(quit?.label).toBe('Quit');
      await desktop.chooseFromTray(quit?.id ?? 0);
      expect(await ended).toBe(0);
      expect(readLog(client)).not.toContain('forcing application exit');
    } finally {
      // The client uses the desktop's environment, so it is stopped first. `afterEach` stops it
      // once more, which `stop` has to bear.
      await client?.stop();
      await desktop.stop();
    }
  },
);

test('without a tray a closed window is minimised, and the next start brings it back', async () => {
  // A display without a window manager minimises nothing.
  client = await startClient(server, { isHeadless: true });
  const { page, startBeside } = client;
  const hidden = await expectVisible(page, false);
  await page.close({ runBeforeUnload: true });
  await hidden.told();

  const shown = await expectVisible(page, true);
  expect(await startBeside()).toBe(0);
  await shown.told();
  await client.quit();
});

test('a reload that only the browser wants is refused each time, and the page can still reload itself', async () => {
  client = await startClient(server, { isHeadless: true });
  const { page } = client;
  const loaded = vi.fn<() => void>();
  page.on('load', loaded);
  const protocol = await page.context().newCDPSession(page);
  // Two rounds show that refusing one reload doesn't let the next one through.
  for (let times = 0; times < 2; times += 1) {
    const asked = page.waitForEvent('dialog');
    // Looks like a key that was pressed in the browser's search bar.
    await protocol.send('Page.reload');
    await asked;
    // The shell has said its word once it answers.
    await page.evaluate(() => shellApi.getLogFiles());
  }
  await reload(page);
  // The two refused reloads must have caused no load, so the single one counted is the page's own.
  expect(loaded).toHaveBeenCalledOnce();
  await client.quit();
});

test('a client whose browser fails as a whole ends with a code of its own', async () => {
  client = await startClient(server, { isHeadless: true });
  // The crash is meant for the whole browser, so it needs a session with the browser and not with
  // a page.
  const session = await client.page.context().browser()!.newBrowserCDPSession();
  session.send('Browser.crash').catch(() => {}); // nobody is left to answer
  expect(await client.ended).toBe(BROWSER_LOST);
});

test('a client that the system starts stays hidden until the user starts it too, comes back from a reload, and ends although its page hangs', async () => {
  client = await startClient(server, {
    parameters: ['--hidden'],
    isHeadless: true,
    environment: { PELORA_EXIT_TIMEOUT: '1000' },
  });
  const { page, startBeside, ended } = client;
  expect(new URL(page.url()).search).toBe('?isRunnedAuto=1');
  expect(await page.getByTestId('initial-loader').getAttribute('class')).toBe('loader-poster--active');
  const shown = await expectVisible(page, true);
  expect(await startBeside()).toBe(0);
  await shown.told();
  // Its address still says that it was started hidden.
  await reload(page);

  // The handler keeps the page from leaving and, by capturing and stopping the event, keeps later
  // listeners from doing their part. To the client, the page appears to hang.
  await page.evaluate(() => {
    const holdForEver = (event: Event) => {
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    window.addEventListener('beforeunload', holdForEver, { capture: true });
  });
  // `quit` reports the missing clean-up, yet the process still ends with 0 once the 1000 ms set
  // above have passed.
  await expect(client.quit()).rejects.toThrow('did not clean up');
  expect(await ended).toBe(0);
  expect(readLog(client)).toContain('forcing application exit after 1000 ms');
});

test.skipIf(!hasDisplayServer())(
  'a start by the system that the desktop neither hides nor minimises shows its screen',
  async () => {
    client = await startClient(server, { parameters: ['--hidden'] });
    // No second start happens here: the loader must go by itself, although the client was started
    // with `--hidden`.
    await client.page.getByTestId('initial-loader').waitFor({ state: 'detached' });
    expect(await client.page.locator('#root').getAttribute('class')).toBe('loaded');
  },
);
