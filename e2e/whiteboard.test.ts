/*
 * People draw on a shared whiteboard with real mouse movements, and the number of strokes on each
 * screen shows whether the drawings have reached everyone. The first test breaks the connection in
 * two ways while both sides go on drawing. The second leaves the board by closing it, quitting and
 * hanging up, and expects the strokes back each time. Counts build up within a test, so an added
 * stroke shifts the numbers after it.
 */
import { expect, onTestFinished, test } from 'vitest';

import { actAs, command, followLinkAsGuest, meetIn, Person } from './src';

const BOARD = 'Whiteboard sharing';
const PATIENCE = { timeout: 60_000 };

const surface = ({ page }: Person) => page.getByRole('application', { name: 'Drawing area' });
const panelHeight = async ({ page }: Person) => (await page.getByTestId('whiteboard-panel').boundingBox())!.height;

/**
 * One finished stroke is one `path` directly below the drawing, which lets the tests compare
 * counts instead of shapes.
 */
const countStrokes = ({ page }: Person) => page.locator('.whiteboard-canvas__drawing > path').count();
const seesStrokes = (person: Person, count: number) => expect.poll(() => countStrokes(person), PATIENCE).toBe(count);

async function opensBoard(person: Person) {
  await person.press(BOARD);
  await surface(person).waitFor();
  await person.page.getByText('Loading the board…').waitFor({ state: 'detached' });
}

/**
 * The move is split into three steps, so the page gets points between start and end and not a
 * single jump.
 */
async function drags({ page }: Person, x: number, y: number, by: [number, number]) {
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + by[0], y + by[1], { steps: 3 });
  await page.mouse.up();
}

/**
 * The position is measured anew for each stroke, since the panel can change its height. `left`
 * keeps strokes apart: 200 draws from (x+200, y+130) to (x+260, y+200).
 */
async function draws(person: Person, left: number) {
  const { x, y } = (await surface(person).boundingBox())!;
  await drags(person, x + left, y + 130, [60, 70]);
}

test('anna and a guest draw together, also while her connection is down', async () => {
  const { server, anna } = await meetIn('3001', 'anna');
  const greta = await followLinkAsGuest(server, '3001');
  await Promise.all([opensBoard(anna), opensBoard(greta)]);
  await Promise.all([draws(anna, 200), draws(greta, 300)]);
  await Promise.all([seesStrokes(anna, 2), seesStrokes(greta, 2), anna.button(/^Follow Greta/).waitFor()]);

  // Both draw while anna's connection is cut for two seconds, and each side must end up with four
  // strokes.
  await command(server, 'cut/1001', { seconds: 2 });
  await Promise.all([draws(anna, 400), draws(greta, 500)]);
  await Promise.all([seesStrokes(anna, 4), seesStrokes(greta, 4)]);

  // Long enough for the conference's features to fail, which must not close the board.
  await anna.page.context().setOffline(true);
  await anna.page.waitForEvent('requestfailed', (request) => request.url().includes('features'));
  await anna.reads('You are offline');
  // A save that falls due now fails, and the first drag then only closes its dialog, which leaves this side free.
  await expect.poll(() => draws(anna, 950).then(() => countStrokes(anna)), PATIENCE).toBe(5);
  await draws(greta, 1050);
  await anna.page.context().setOffline(false);
  await Promise.all([seesStrokes(anna, 6), seesStrokes(greta, 6), anna.noLongerReads('You are offline')]);
});

test('the last stroke is kept however anna leaves, until a moderator switches the board off', async () => {
  const { server, anna: before } = await meetIn('3001', 'anna');
  await opensBoard(before);
  const low = await panelHeight(before);
  const edge = (await before.page.getByTestId('whiteboard-panel').locator('.drag-panel__handle').boundingBox())!;
  // Dragging the handle 60 pixels up makes the panel 60 pixels higher, which is checked again
  // after the restart.
  await drags(before, edge.x + 40, edge.y + edge.height / 2, [0, -60]);
  await draws(before, 200);
  await before.press(BOARD);
  await opensBoard(before);
  await seesStrokes(before, 1);
  await draws(before, 300);
  // Quitting follows the stroke directly, so nothing gives the board extra time to save it.
  await before.client.quit();

  const anna = new Person(await before.client.restart());
  onTestFinished(anna.client.stop);
  // The listener is attached before the board is opened, so that both of its connections in this
  // run are recorded.
  const sockets: { isClosed(): boolean }[] = [];
  anna.page.on('websocket', (socket) => {
    if (socket.url().includes('/whiteboard/')) sockets.push(socket);
  });
  // It starts with the same link as before.
  await anna.isInCallWith('3001');
  await opensBoard(anna);
  await seesStrokes(anna, 2);
  // A precision of -1 allows a difference of less than 5 pixels.
  expect(await panelHeight(anna)).toBeCloseTo(low + 60, -1);
  await draws(anna, 400);
  await anna.hangsUp();
  await anna.joins('3001');
  await opensBoard(anna);
  await seesStrokes(anna, 3);

  const moderator = await actAs(server, 'anna');
  await moderator('PATCH', 'v1/conference/3001', { allowWhiteboard: false });
  await anna.reads('The white board has been disabled by a moderator');
  await surface(anna).waitFor({ state: 'detached' });
  // The board was opened twice since the restart, hence two sockets. The first must have closed
  // with the hang-up or at the latest now.
  await expect.poll(() => sockets.map((socket) => socket.isClosed()), PATIENCE).toEqual([true, true]);

  await anna.hangsUp();
  await anna.joins('60001');
  await anna.press(BOARD);
  await anna.page.getByTestId('whiteboard-panel').getByText('Sync error').waitFor();
});
