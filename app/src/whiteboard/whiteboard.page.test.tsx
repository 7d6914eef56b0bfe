/*
 * Works the whiteboard in a browser as a user would, by buttons, keys and dialogs, and then looks
 * at what is drawn and what is kept. `showBoard` mounts a board and returns the function that
 * closes it. Tests await that function before they read the local scene or open the next board.
 * Storage is emptied before each test, so whatever a later board shows within a test comes from an
 * earlier step of that same test.
 */
import { createTranslator, getDefaultAppState, serializeScene } from '@pelora/whiteboard-editor';
import { createRectangle } from '@pelora/whiteboard-editor/testing';
import { mount } from '@pelora/clients-ui/testing';
import { when } from 'mobx';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { emptyStorage, findAccessibilityFaults, startQuietPage } from '../testing';
import { CollaborativeWhiteboard } from './host/CollaborativeWhiteboard';
import type { CollaborativeWhiteboardProps } from './host/props';
import { WhiteboardErrorBoundary } from './host/WhiteboardErrorBoundary';
import { readLocalScene, writeLocalScene } from './local/localEntries';
import { OpenBoards } from './OpenBoards';
import { getWhiteboardEndpoints } from './panel/endpoints';
import { exportSceneToLink } from './storage/shareLinks';

const PNG =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
const PHOTO = { id: 'photo', mimeType: 'image/png', dataURL: PNG, created: 1 };
const IMAGE = createRectangle('image', { type: 'image', fileId: 'photo', status: 'pending' });

const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * The addresses in document order, and an empty list while nothing is drawn yet; hence the polling
 * where it is used.
 */
const shownPictures = () => Array.from(document.querySelectorAll('svg image'), (image) => image.getAttribute('href'));
/**
 * Reads the stored scene and not the screen, so it tells what the next board would start with.
 */
const keptIds = () => readLocalScene().elements.map(({ id }) => id);

beforeEach(async () => {
  await page.viewport(900, 420);
  await emptyStorage();
});

/**
 * `props` are spread last and so override the defaults. Without them the board has neither room
 * nor link, and works on the local scene.
 */
function showBoard(props: Partial<CollaborativeWhiteboardProps> = {}) {
  const openBoards = new OpenBoards();
  const { unmount } = mount(
    <main style={{ height: 400 }}>
      <CollaborativeWhiteboard
        {...getWhiteboardEndpoints('server')}
        langCode="en"
        isSelfEmbedding={false}
        openBoards={openBoards}
        {...props}
      />
    </main>,
  );
  return async () => {
    unmount();
    // Unmounting doesn't wait for what the board still has to finish. Without this line a test
    // could read the local scene too early.
    await openBoards.finishAll();
  };
}

test('without a room the board opens a scene file after asking, and keeps scene, library and theme', async () => {
  // The link hides a zero-width space in its scheme, so a plain comparison with `javascript:`
  // would miss it. The board has to refuse it all the same.
  writeLocalScene(
    [createRectangle('mine', { x: 200, y: 150, link: 'java\u200Bscript:alert(1)' })],
    getDefaultAppState(),
  );
  let close = showBoard({ externalUrl: 'file:///etc/passwd' });
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('No board could be read from this address.');
  // Closes the first dialog, so that the next expectation can't meet its text.
  await userEvent.keyboard('{Escape}');
  await page.getByRole('button', { name: /^Open java/ }).click();
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('Only http and https links');
  await close();
  // Neither the unreadable address nor the refused link may cost the user the drawing.
  expect(keptIds()).toEqual(['mine']);

  // Every call would get this same `Response`, whose body can be read only once: it serves a
  // single load.
  const file = vi
    .spyOn(window, 'fetch')
    .mockResolvedValue(new Response(serializeScene([IMAGE], getDefaultAppState(), { photo: PHOTO })));
  onTestFinished(() => file.mockRestore());
  close = showBoard({ externalUrl: 'https://example.org/scene.json' });
  // The drawing called `mine` is still kept, so the board asks before the file takes its place.
  await button('Replace my drawing').click();
  await expect.poll(shownPictures).toEqual([PNG]);
  // The first shortcut turns the theme dark, which is checked after reopening. The second selects
  // everything, so that the library has a selection to keep.
  await userEvent.keyboard('{Alt>}{Shift>}D{/Shift}{/Alt}{Control>}a{/Control}');
  await button('Whiteboard menu').click();
  await button('Library').click();
  await button('Keep the selection').click();
  await expect.element(button('Insert item 1')).toBeVisible();
  await close();
  // The file has replaced the drawing and was not merged with it: `mine` is gone.
  expect(keptIds()).toEqual(['image']);

  vi.stubEnv('VITE_WHITEBOARD_VERSION', '2026-01-02T03:04:05Z-abc1234');
  onTestFinished(() => void vi.unstubAllEnvs());
  // Opened without an address, so picture, theme and library item can only come from what the last
  // board kept.
  close = showBoard();
  await expect.poll(shownPictures).toEqual([PNG]);
  expect(document.querySelector('.whiteboard-editor--theme-dark')).not.toBeNull();
  await button('Whiteboard menu').click();
  await button('Statistics').click();
  const version = page.getByTitle('Copy the version');
  // The time is cut to the minute, and what follows the `Z-` gets a line of its own.
  expect(version.element().textContent).toBe('2026-01-02 03:04\nabc1234');
  await version.click();
  await expect.element(page.getByText('Copied')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await button('Whiteboard menu').click();
  await button('Library').click();
  await expect.element(button('Insert item 1')).toBeVisible();
  await close();
});

test('a share link opens with its pictures', async () => {
  const { root, server } = await startQuietPage({ signedInAs: 'anna' });
  const ports = root.roomChannelPorts.user;
  // The token appears only some time after the page has started. The `!` in the next statement
  // relies on this wait.
  await expect.poll(() => ports.getActiveAccessToken(server.host)).toBeDefined();
  const auth = { token: ports.getActiveAccessToken(server.host)!, room: '3001', serverUrl: server.host, uid: '1001' };
  const { serviceChannel } = ports.getServiceChannel(auth, 'test');
  // The session id from the channel's access keys is the token for storage, so the channel must be
  // ready before `access` is built.
  await when(() => serviceChannel.isAvailable);
  const access = { ...getWhiteboardEndpoints(server.host), token: serviceChannel.accessKeys?.sessionId };
  // Gives up the channel under the name it was asked for with, once the session id has been read.
  serviceChannel.removeListener('test');
  const { url = '' } = await exportSceneToLink(
    { elements: [IMAGE], appState: getDefaultAppState(), files: { photo: PHOTO } },
    { ...access, pageAddress: location.href, text: createTranslator() },
  );
  // Takes `#json=id,key` apart again, into the two props that the board expects.
  const [jsonId, jsonPrivateKey] = new URL(url).hash.replace('#json=', '').split(',');

  // The board is given no files, only id and key. The picture has to come from the server and open
  // with the link's key.
  const close = showBoard({ ...access, jsonId, jsonPrivateKey });
  await expect.poll(shownPictures).toEqual([PNG]);
  await close();
});

test("the splash shows and clears only the board's own entries, and restarts only the board", async () => {
  // React logs errors that a boundary catches, and here they are intended.
  const complaints = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => complaints.mockRestore());
  // An entry that isn't the board's: it must neither show up on the splash nor be cleared.
  localStorage.setItem('profiles', 'private');
  writeLocalScene([createRectangle('poison')], getDefaultAppState());
  // Throws for as long as a scene is kept. A mere restart therefore ends at the splash again, and
  // only clearing lets the board be drawn.
  const Board = () => {
    if (keptIds().length > 0) throw new Error('Cannot be drawn');
    return <p>A fresh board</p>;
  };
  const { container } = mount(
    <div style={{ height: 340, background: 'var(--ui-sys-color-background)' }}>
      <WhiteboardErrorBoundary langCode="en">
        <Board />
      </WhiteboardErrorBoundary>
    </div>,
  );
  await button('Restart the whiteboard').click();
  const { value } = page.getByRole('textbox', { name: 'Kept on this computer' }).element() as HTMLTextAreaElement;
  // The splash lists the stored scene, so that the user can save it before clearing, but not the
  // foreign entry.
  expect([value.includes('poison'), value.includes('private')]).toEqual([true, false]);
  expect(await findAccessibilityFaults(container)).toEqual([]);
  await button('Clear and restart').click();
  await expect.element(page.getByText('A fresh board')).toBeVisible();
  expect(localStorage.getItem('profiles')).toBe('private');
});
