/*
 * Mounts a media area at widths around the limit of 1200 px and checks what placement its panel
 * reads from the context.
 */
import { useContext } from 'react';
import { expect, test, vi } from 'vitest';

import { mount } from '../../testing';
import { LayoutMediaArea, MediaAreaPlacementContext } from './LayoutMediaArea';

test('the panel moves beside the workspace where there is room for it', async () => {
  const placements: unknown[] = [];
  const onChangeRight = vi.fn();
  // It renders no nodes, so the area skips its early measurement and the first placement comes
  // from the observer.
  function Panel() {
    placements.push(useContext(MediaAreaPlacementContext));
    return null;
  }
  const area = (width: number) => (
    <div style={{ display: 'flex', flexDirection: 'column', width, height: 400 }}>
      <LayoutMediaArea panel={<Panel />} onChangeRight={onChangeRight} />
    </div>
  );
  // The observer reports after layout, so the newest placement has to be polled for.
  const expectPlacement = (placement: unknown) => expect.poll(() => placements.at(-1)).toEqual(placement);

  const { update } = mount(area(1199));
  await expectPlacement({ isRight: false, availableSize: expect.any(Number), enterFrom: undefined });
  update(area(1200));
  await expectPlacement({ isRight: true, availableSize: 1200, enterFrom: 'right' });
  expect(onChangeRight).toHaveBeenLastCalledWith(true);
  // Back below, the shared extent is the height again, not the width.
  update(area(1000));
  await expectPlacement({ isRight: false, availableSize: expect.any(Number), enterFrom: 'bottom' });
});
