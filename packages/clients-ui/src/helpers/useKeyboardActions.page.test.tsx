import { expect, test, vi } from 'vitest';

import { mount } from '../testing';
import { type KeyboardActionsOptions, useKeyboardActions } from './useKeyboardActions';

function Dialog(props: KeyboardActionsOptions) {
  useKeyboardActions(props);
  return null;
}

test('keeps one place for Escape while its handler changes, and gives it up with the handler', () => {
  const handlers = new Set<(event: KeyboardEvent) => void>();
  const setEscapeNextAction = vi.fn((handler: (event: KeyboardEvent) => void) => {
    handlers.add(handler);
    return () => handlers.delete(handler);
  });
  const actionsOrchestrator = { setEscapeNextAction, setEnterNextAction: () => () => {} };
  const [first, second] = [vi.fn(), vi.fn()];
  const show = (onPressEscapeButton?: () => void) => (
    <Dialog actionsOrchestrator={actionsOrchestrator} options={{ priority: 1 }} {...{ onPressEscapeButton }} />
  );

  const { update } = mount(show(first));
  update(show(second));
  expect(setEscapeNextAction.mock.calls).toEqual([[expect.any(Function), { priority: 1 }]]);
  for (const handler of handlers) handler(new KeyboardEvent('keydown'));
  expect([first.mock.calls.length, second.mock.calls.length]).toEqual([0, 1]);

  update(show());
  expect(handlers.size).toBe(0);
});
