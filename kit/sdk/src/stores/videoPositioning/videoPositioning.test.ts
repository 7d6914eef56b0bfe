/*
 * Plays out on a small model of a screen how video tiles share the primary, secondary, full and
 * hidden places. Each test mounts the own picture, lets other tiles join, moves them, and compares
 * the short strings that look() makes of their positions. The last one drives the tiles from
 * observable sources as well, and then tears the module down. Each test builds its own screen, so
 * no tile passes from one to the next.
 */
import { observable, runInAction } from 'mobx';
import { expect, test } from 'vitest';

import { createVideoPositioning } from './createVideoPositioning';
import type { VideoPosition } from './VideoPositionItemModel';

const at = (name: string) => `${name}-position` as VideoPosition;
const fail = (error: unknown) => {
  throw error;
};

/** A screen with the own picture on it, as it is before a call. */
function createScreen() {
  const { view, ...module } = createVideoPositioning();
  const mount = (id: string, positionBase: string, positionAfterCall: string, fullCycle = false) =>
    view.mount({ id, positionBase: at(positionBase), positionAfterCall: at(positionAfterCall), fullCycle });
  const preview = mount('preview', 'primary', 'secondary', true);
  // Until they join, main and content stand in as the preview itself. That keeps each entry a real
  // tile for the types, and look() leaves out an entry that is still the preview.
  const tiles = { preview, main: preview, content: preview };
  const join = (id: 'main' | 'content') => (tiles[id] = mount(id, 'primary', 'primary'));
  const look = () =>
    Object.entries(tiles)
      .filter(([id, tile]) => id === 'preview' || tile !== preview)
      .map(([id, { state }]) => `${id} ${state.position.replace('-position', '')}`)
      .join(', ');
  return { ...module, view, tiles, join, look };
}

test('the own picture makes room for a call and comes back after it', () => {
  const { join, look, tiles, view } = createScreen();
  const views = [look()];
  const main = join('main');
  views.push(look());
  expect([main.state.canZoom, tiles.preview.state.canZoom]).toEqual([false, true]);
  main.release();
  // The second release must change nothing: the preview has to stay mounted, which the size of 1
  // below confirms.
  main.release();
  // look() reads this table and not the view, so a released tile has to be taken out by hand.
  tiles.main = tiles.preview;
  views.push(look());
  expect(views).toEqual(['preview primary', 'preview secondary, main primary', 'preview primary']);
  expect(view.size).toBe(1);
});

test('clicks move the tiles, and the others give way', () => {
  const { join, look, tiles } = createScreen();
  join('main');
  join('content');
  const views = [look()];
  // Main goes from primary to full and pushes the other two to secondary. The preview then takes
  // full from it, and on its second click returns to secondary, while main and content go back to
  // primary.
  for (const id of ['main', 'preview', 'preview', 'content', 'content'] as const) {
    tiles[id].state.nextPosition();
    views.push(`${id}: ${look()}`);
  }
  expect(views).toEqual([
    'preview secondary, main primary, content primary',
    'main: preview secondary, main full, content secondary',
    'preview: preview full, main secondary, content secondary',
    'preview: preview secondary, main primary, content primary',
    'content: preview secondary, main secondary, content full',
    'content: preview secondary, main primary, content primary',
  ]);
});

test('a tile joins beside a full one, and takes its place when that one goes', () => {
  const { join, look, tiles } = createScreen();
  const main = join('main');
  main.state.toFull();
  const content = join('content');
  expect(look()).toBe('preview secondary, main full, content secondary');
  // Preview and content now share the secondary place: two tiles there, with the preview at index
  // 0 and content at index 1.
  expect([content.state.positionIndex, content.state.positionSize, tiles.preview.state.positionIndex]).toEqual([
    1, 2, 0,
  ]);
  main.release();
  expect(content.state.position).toBe('primary-position');
});

test('a hidden tile stays out of sight until it is shown, and then where the others leave it room', () => {
  const { join, look, tiles } = createScreen();
  const main = join('main');
  tiles.preview.setHidden(true);
  // Hiding twice must not need showing twice: the single setHidden(false) below brings the tile
  // back.
  tiles.preview.setHidden(true);
  main.state.toFull();
  // A move asked for while the tile is hidden must not reveal it.
  tiles.preview.state.toSecondary();
  expect(look()).toBe('preview hidden, main full');
  tiles.preview.setHidden(false);
  expect(look()).toBe('preview secondary, main full');
  join('content').state.toSecondary();
  expect(tiles.preview.state.position).not.toBe('hidden-position');
});

test('the call tells where content goes, and the smallest window holds everything still', () => {
  const { join, look, tiles, createObserver, view, destroy } = createScreen();
  join('main');
  join('content');
  const world = observable({ isSuperCompact: false, contentId: undefined as string | undefined });
  // Both fields can change in one action, so observers see them together. The void drops the
  // object that Object.assign returns.
  const change = (now: Partial<typeof world>) => runInAction(() => void Object.assign(world, now));
  const sources = {
    isSuperCompact: () => world.isSuperCompact,
    shouldExpandContent: () => true,
    contentStreamId: () => world.contentId,
    previewTrackId: () => 'preview',
  };
  const observe = createObserver();
  const stop = observe(sources, fail);
  change({ contentId: 'content' });
  expect(look()).toBe('preview secondary, main secondary, content full');

  change({ isSuperCompact: true });
  // This click has to be without effect: main is still secondary in the next check.
  tiles.main.state.nextPosition();
  expect(look()).toBe('preview hidden, main secondary, content full');
  // With the observer stopped, leaving the smallest window goes unnoticed, so main stays disabled.
  // A new observer reads the present values at once and brings the preview back.
  stop();
  change({ isSuperCompact: false });
  expect(tiles.main.state.disabled).toBe(true);
  observe(sources, fail);
  expect(look()).toBe('preview secondary, main secondary, content full');

  destroy();
  expect(view.size).toBe(0);
  expect(() => join('main')).toThrow('Video positioning has stopped');
});
