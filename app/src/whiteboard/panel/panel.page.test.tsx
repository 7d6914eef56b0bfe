/*
 * Checks in a browser that the board panel holds out against trouble around it. The first test
 * opens the board from a call and draws a dot after each disturbance: the same DOM element and a
 * growing number of strokes show that the board was neither replaced nor emptied. The second shows
 * the panel alone and changes the window's height.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { actAs, IN_WORKSPACE, placeCall, startCallPage, startTestPage } from '../../testing';
import { WhiteboardPanelContainer } from './WhiteboardPanelContainer';

const surface = page.getByRole('application');
const countStrokes = () => document.querySelectorAll('.whiteboard-canvas__drawing > path').length;

/**
 * Waits for a visible surface and for the loading text to go, so that the click falls on a loaded
 * board.
 */
async function drawDot(x: number) {
  await expect.element(surface).toBeVisible();
  await expect.element(page.getByText('Loading the board…')).not.toBeInTheDocument();
  await userEvent.click(surface, { position: { x, y: 130 } });
}

test('a drawing outlasts features that cannot be read, and a renewed token', async () => {
  // Tests run in a frame of their own origin, where the board refuses to show.
  const referrer = vi.spyOn(document, 'referrer', 'get').mockReturnValue('');
  onTestFinished(() => referrer.mockRestore());
  const { root, server, show } = await startCallPage({ signedInAs: 'ben' });
  await placeCall(root, '3001');
  show();
  await page.getByRole('button', { name: 'Whiteboard sharing' }).click();
  await drawDot(200);

  // Kept for comparison: isConnected would turn false if React put another element in its place.
  const board = surface.element();
  const features = { path: '/api/v2/conferences/3001/features' };
  // From here on the features request is to fail with 503, while the dot drawn before must remain.
  await server.command('fail', { ...features, status: 503 });
  await server.command('caught', features);
  await drawDot(300);
  expect([board.isConnected, countStrokes()]).toEqual([true, 2]);

  const { ask } = await actAs(server, 'ben');
  const { token } = await ask<{ token: string }>('POST', 'v1/auth/jwt', { username: 'ben', password: 'practice' });
  const { user: ports } = root.roomChannelPorts;
  // A replaced method tells MobX nothing, so the panel keeps the old token until something it
  // observes changes, here the locale.
  vi.spyOn(ports, 'getActiveAccessToken').mockReturnValue(token);
  // Has the panel read the token again.
  await root.setLocale('de');
  // The German name shows that the new locale has reached the board.
  await expect.element(surface).toHaveAccessibleName('Zeichenfläche');
  const [room, uid, serverUrl] = [ports.getRoom(), ports.getAuthorizationUser(), ports.getServerUrl()];
  if (!room || !uid || !serverUrl) throw new Error('Ben is not in the room');
  // The test joins the renewed token's channel to learn when it is available, and gives its
  // listener back before the last dot.
  const { serviceChannel: renewed, listenerId } = ports.getServiceChannel({ room, uid, serverUrl, token });
  await expect.poll(() => renewed.isAvailable).toBe(true);
  renewed.removeListener(listenerId);
  await drawDot(400);
  expect([board.isConnected, countStrokes()]).toEqual([true, 3]);
});

test('a window that is low for a moment takes nothing from the height that the user chose', async () => {
  const appSettingsStore = { ...IN_WORKSPACE.appSettingsStore, heightWhiteboard: 600 };
  const { root, show } = await startTestPage({ stored: { ...IN_WORKSPACE, appSettingsStore } });
  const { openWhiteboards: openBoards, roomChannelPorts } = root;
  show(
    <WhiteboardPanelContainer stores={root} kind="session" ports={roomChannelPorts.session} openBoards={openBoards} />,
  );
  // Polls, because the layout follows a change of the viewport with a delay.
  const expectHeight = (height: number) =>
    expect.poll(() => document.querySelector('.resize-panel__content')?.clientHeight).toBe(height);

  await expectHeight(600);
  // 80 percent of 500 is 400, which cuts the chosen 600. At 800 the limit is 640, so the 600 fit
  // again.
  await page.viewport(1280, 500);
  await expectHeight(400);
  await page.viewport(1280, 800);
  await expectHeight(600);
  // The stored setting must not have taken on the 400 in between.
  expect(root.appSettingsState.heightWhiteboard).toBe(600);
});
