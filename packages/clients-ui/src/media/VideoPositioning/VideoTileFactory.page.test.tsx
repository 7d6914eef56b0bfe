/*
 * Checks that VideoTileFactory carries the store's state into classes and clicks back into the
 * store, and that large tiles fill the workspace without overlap. The first test puts a hand-made
 * handle around MobX boxes: a click runs `nextPosition`, which sets the box, and the observer
 * draws the tile anew. The second measures real rectangles inside Layout.
 */
import { observable, runInAction } from 'mobx';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import { Layout } from '../../layout/Layout/Layout';
import { HelpPopover } from '../../menus/HelpPopover/HelpPopover';
import { mount } from '../../testing';
import { VideoPositioning } from './VideoPositioning';
import { type TilePosition, VideoTileFactory } from './VideoTileFactory';

test('a tile stands where the store puts it, and a click moves it on', async () => {
  const position = observable.box<TilePosition>('secondary-position');
  const disabled = observable.box(false);
  // The getters read the boxes during rendering, which lets the observer track them; plain values
  // would leave the tile at its first place.
  const state = {
    get position() {
      return position.get();
    },
    get disabled() {
      return disabled.get();
    },
    positionIndex: 1,
    positionSize: 2,
    canZoom: true,
    nextPosition: vi.fn(() => runInAction(() => position.set('full-position'))),
  };
  const handle = { state, setHidden: vi.fn(), release: vi.fn() };
  const Tile = VideoTileFactory({ store: { mount: () => handle } });
  const { container, unmount } = mount(
    <Tile
      id="camera"
      positionBase="secondary-position"
      positionAfterCall="secondary-position"
      isFullCycle
      isHidden={false}
      renderVideo={({ model }) => (
        <>
          <p>{model.position}</p>
          <HelpPopover label="Help" description="The best picture" />
        </>
      )}
    />,
  );
  const tile = container.querySelector('.video-positioning')!;
  // The store counts tiles from 0 and the class from 1, so `positionIndex` 1 ends as index 2.
  expect([...tile.classList]).toEqual(
    expect.arrayContaining([
      'video-positioning--position-secondary',
      'video-positioning--position-size-2',
      'video-positioning--position-index-2',
      'video-positioning--zoom',
    ]),
  );
  // The help stands within the tile, yet clicks on its button and its text must not count as
  // clicks on the picture.
  await page.getByRole('button', { name: 'Help' }).click();
  await page.getByText('The best picture').click();
  expect(state.nextPosition).not.toHaveBeenCalled();
  await page.getByText('secondary-position').click();
  await expect.element(page.getByText('full-position')).toBeVisible();
  expect([...tile.classList]).toContain('video-positioning--position-full');

  // Disabling switches `zoom` off too, so the next click leaves the count of calls at one.
  runInAction(() => disabled.set(true));
  await page.getByText('full-position').click();
  expect(state.nextPosition).toHaveBeenCalledOnce();
  unmount();
  expect(handle.release).toHaveBeenCalledOnce();
});

test.each(
  [1, 2, 3, 4].flatMap((size) => [
    { size, width: 400, height: 200 },
    { size, width: 440, height: 400 },
    { size, width: 200, height: 400 },
  ]),
)('$size large pictures leave each other room in $width by $height', ({ size, width, height }) => {
  const nothing = () => null;
  const indexes = Array.from({ length: size }, (_, place) => place + 1);
  const { container } = mount(
    <div style={{ width, height }}>
      <Layout
        renderNav={nothing}
        renderAside={nothing}
        renderWorkspaceTop={nothing}
        renderWorkspaceBottom={nothing}
        renderWorkspaceFloatContent={nothing}
        renderFooter={nothing}
        renderWorkspace={() =>
          indexes.map((index) => (
            <VideoPositioning key={index} position="primary" positionSize={size} positionIndex={index} />
          ))
        }
      />
    </div>,
  );
  const tiles = [...container.querySelectorAll('.video-positioning')].map((tile) => tile.getBoundingClientRect());
  // The comparisons are strict, so tiles that merely share an edge don't cover each other.
  const isCovered = (a: DOMRect) =>
    tiles.some((b) => a !== b && a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom);
  expect(tiles.filter(isCovered)).toEqual([]);
  // A precision of -2 allows a difference below 50 square pixels: in 400 by 200 the sum must be
  // about 80000.
  expect(tiles.reduce((area, tile) => area + tile.width * tile.height, 0)).toBeCloseTo(width * height, -2);
  // In both rooms of this height the tiles must be as wide as the room, and so stand in one
  // column.
  if (height === 400) expect(tiles.map((tile) => tile.width)).toEqual(indexes.map(() => width));
});
