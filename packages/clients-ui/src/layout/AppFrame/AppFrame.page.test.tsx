import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { mount } from '../../testing';
import { AppFrame } from './AppFrame';

beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
afterEach(() => void vi.useRealTimers());

test('in compact mode the pointer hides while it rests', async () => {
  const { container, update } = mount(<AppFrame isCompact />);
  const expectCursor = (cursor: string) =>
    vi.waitFor(() => expect(getComputedStyle(container.firstElementChild!).cursor).toBe(cursor));
  const move = () => document.dispatchEvent(new MouseEvent('mousemove'));

  move();
  vi.advanceTimersByTime(3_900);
  await expectCursor('auto');
  vi.advanceTimersByTime(100);
  await expectCursor('none');
  move();
  await expectCursor('auto');

  vi.advanceTimersByTime(4_000);
  await expectCursor('none');
  update(<AppFrame />);
  await expectCursor('auto');
  move();
  vi.advanceTimersByTime(4_000);
  await expectCursor('auto');
});
