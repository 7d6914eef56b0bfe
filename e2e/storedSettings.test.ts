/*
 * Drives one client through the ways in which it can end, from a reload to a crash or a lost
 * storage folder, and checks that language, theme and column width are still there afterwards. The
 * tests share `server` and `client`; one that restarts the client assigns the new one to `client`,
 * through which the helpers find the page. Their order matters: each normally takes over the open
 * settings, and the full disk is tried with what the test before has chosen.
 */
import { readdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';

import { type PracticeServer, startPracticeServer } from '@pelora/practice-server';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';

import { openInterfaceSettings, reload, type StartedClient, startClient, stopMinimizingOnClose } from './src';

let server: PracticeServer;
let client: StartedClient;
beforeAll(async () => {
  server = await startPracticeServer();
});
/** Each test leaves the interface settings open for the next one, unless it fails. */
beforeEach(async () => {
  // `isVisible` answers at once, without waiting. If the language list isn't there, a new client
  // replaces the old one, whatever state that is in.
  if (client && (await select(0).isVisible())) return;
  await client?.stop();
  client = await startClient(server, { signedInAs: 'anna' });
  await openInterfaceSettings(client.page);
});
afterAll(async () => {
  await client?.stop();
  await server?.close();
});

const WORDS = {
  en: undefined,
  de: { menu: 'Kontomenü', settings: 'Einstellungen', section: 'Weitere Einstellungen', row: 'Oberfläche' },
};

/**
 * Index 0 is the language, 1 the theme. Each call goes through `client`, so after a restart it
 * finds the list of the new page.
 */
const select = (index: number) => client.page.getByRole('complementary').getByRole('combobox').nth(index);

async function choose(locale: string, theme: string) {
  await select(0).selectOption(locale);
  await select(1).selectOption(theme);
}

/** Leaves the interface settings open. */
async function expectChosen(locale: keyof typeof WORDS, theme: string) {
  const { page } = client;
  await openInterfaceSettings(page, WORDS[locale]);
  expect([await select(0).inputValue(), await select(1).inputValue()]).toEqual([locale, theme]);
  expect(await page.locator('html').getAttribute('data-theme')).toBe(theme);
}

/** A crash comes without warning, so the page has to have stored its settings before. */
const waitUntilStored = (theme: string) =>
  client.page.waitForFunction(
    (wanted) => localStorage.getItem('14:appSettingsStore')?.includes(`"themeMode":"${wanted}"`),
    theme,
  );

test('what the user has chosen outlasts a reload, which the page holds until it has cleaned up', async () => {
  await choose('de', 'light');
  await reload(client.page);
  await expectChosen('de', 'light');
});

test('it outlasts a crash', async () => {
  await choose('en', 'system');
  // The test before left `light` in the storage, so only the new choice can end this wait.
  await waitUntilStored('system');
  const protocol = await client.page.context().newCDPSession(client.page);
  const crashed = client.page.waitForEvent('crash');
  protocol.send('Page.crash').catch(() => {}); // nobody is left to answer
  await crashed;
  client = await client.restart();
  await expectChosen('en', 'system');
});

test('it outlasts "Quit"', async () => {
  await choose('de', 'dark');
  await client.quit();
  client = await client.restart();
  await expectChosen('de', 'dark');
});

/** The process of the browser that writes down what pages store. */
function findStorageProcess(): number {
  // The first text tells this process from the browser's others, the second tells this client's
  // browser from another one on the machine. Reading `/proc` ties the test to Linux.
  const isIt = (id: string) => {
    try {
      const command = readFileSync(`/proc/${id}/cmdline`, 'utf8');
      return command.includes('StorageService') && command.includes(client.userData);
    } catch {
      return false; // it has ended meanwhile
    }
  };
  const id = readdirSync('/proc').find((name) => /^\d+$/.test(name) && isIt(name));
  if (!id) throw new Error('The browser has no such process');
  return Number(id);
}

test('it outlasts "Quit" on a disk that needs a second', async () => {
  await choose('de', 'light');
  const storage = findStorageProcess();
  process.kill(storage, 'SIGSTOP');
  // The frozen process writes nothing until SIGCONT, 1000 ms after the page's next navigation. The
  // listener has to be there before `quit()`, which is to bring that navigation about.
  client.page.once('framenavigated', () => void setTimeout(() => process.kill(storage, 'SIGCONT'), 1000));
  await client.quit();
  client = await client.restart();
  await expectChosen('de', 'light');
});

test('it outlasts the end of the session', async () => {
  await choose('en', 'system');
  client = await client.restart();
  await expectChosen('en', 'system');
});

test('it is on the disk within seconds, however often it changes, since a session may end without a word', async () => {
  const storage = join(client.userData, 'browser/Default/Local Storage/leveldb');
  const logs = () => readdirSync(storage).filter((name) => name.endsWith('.log'));
  // LevelDB appends changes to a log and begins a new one now and then, so the files are listed
  // anew at each poll. Latin-1 has a character for every byte, so binary parts don't disturb the
  // search.
  const readThemes = () =>
    logs().flatMap((name) => readFileSync(join(storage, name), 'latin1').match(/(?<="themeMode":")\w+/g) ?? []);
  for (const theme of ['light', 'dark', 'light', 'system']) {
    await choose('en', theme);
    await expect.poll(() => readThemes().at(-1)).toBe(theme);
  }
});

test('it outlasts a full disk, on which the browser throws all of it away', async () => {
  // The browser has to end before its folder is removed. With that gone, `en` and `system` must
  // come from somewhere else.
  await client.quit();
  rmSync(join(client.userData, 'browser/Default/Local Storage'), { recursive: true });
  client = await client.restart();
  await expectChosen('en', 'system');
});

test('it outlasts a window that is closed at once', async () => {
  await stopMinimizingOnClose(client.page);
  await openInterfaceSettings(client.page);
  await choose('en', 'light');
  // With `runBeforeUnload` this call doesn't wait until the page is gone, hence the wait for
  // `ended`.
  await client.page.close({ runBeforeUnload: true });
  expect(await client.ended).toBe(0);
  client = await client.restart();
  await expectChosen('en', 'light');
});

test('the side column is dragged between 296 and 500 pixels, and keeps its width', async () => {
  const column = () => client.page.getByRole('complementary');
  const expectWidth = (width: number) =>
    expect.poll(async () => (await column().locator('.panel').boundingBox())?.width).toBe(width);
  const dragBy = async (distance: number) => {
    const { mouse } = client.page;
    const handle = column().locator('.drag-panel__handle');
    await handle.hover({ position: { x: 2, y: 100 } });
    const { x, y } = (await handle.boundingBox())!;
    await mouse.down();
    await mouse.move(x + 2 + distance, y + 100, { steps: 4 });
    await mouse.up();
  };

  await expectWidth(296);
  // 296 + 400 and 500 - 400 both overshoot and stop at a limit. 296 + 104 = 400 lies between the
  // two, so after the restart it can't be mistaken for either.
  await dragBy(400);
  await expectWidth(500);
  await dragBy(-400);
  await expectWidth(296);
  await dragBy(104);
  await expectWidth(400);

  await client.quit();
  client = await client.restart();
  await openInterfaceSettings(client.page);
  await expectWidth(400);
});
