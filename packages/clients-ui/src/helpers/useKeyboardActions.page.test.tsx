import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { mount } from '../testing';
import { type KeyboardActionsOptions, useKeyboardActions } from './useKeyboardActions';

function Dialog(props: KeyboardActionsOptions) {
  useKeyboardActions(props);
  return null;
}

test('keeps one place for Escape while its handler changes, and goes with the handler', () => {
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
  // One registration for two renders: `options` is a new object each time, but the effect depends
  // on the priority inside it and on whether there is a handler, not on which one. Registering
  // again could cost the dialog its place among others.
  expect(setEscapeNextAction.mock.calls).toEqual([[expect.any(Function), { priority: 1 }]]);
  // The handler registered in the first render reaches `second`, as it looks up the current props
  // only when called.
  for (const handler of handlers) handler(new KeyboardEvent('keydown'));
  expect([first.mock.calls.length, second.mock.calls.length]).toEqual([0, 1]);

  // Without `onPressEscapeButton` the effect runs its cleanup and registers nothing new, so the
  // set is left empty.
  update(show());
  expect(handlers.size).toBe(0);
});

test('Enter confirms a dialog, but on its focused buttons and in what takes Enter itself it does only their work', async () => {
  const actionsOrchestrator = {
    setEscapeNextAction: () => () => {},
    setEnterNextAction(handler: (event: KeyboardEvent) => void) {
      // React listens on its root, below the document, so an `onKeyDown` in the page has run
      // before this handler and its `preventDefault` can be seen here.
      document.addEventListener('keydown', handler);
      return () => document.removeEventListener('keydown', handler);
    },
  };
  const log: string[] = [];
  const [name, opener] = [page.getByLabelText('Name'), page.getByText('Opener')];
  mount(
    <>
      <Dialog
        actionsOrchestrator={actionsOrchestrator}
        onPressEnterButton={() => {
          log.push('confirmed');
          // As a dialog does that closes.
          if (document.activeElement === name.element()) (opener.element() as HTMLElement).focus();
        }}
      />
      <input aria-label="Name" />
      <button onClick={() => log.push('opened again')}>Opener</button>
      <div role="dialog">
        <button onClick={() => log.push('cancelled')}>Cancel</button>
      </div>
      <button onClick={() => log.push('pressed')}>Behind</button>
      <textarea
        aria-label="Message"
        onKeyDown={(event) => {
          event.preventDefault();
          log.push('sent');
        }}
      />
    </>,
  );
  const fields = ['Name', 'Message'].map((name) => page.getByLabelText(name));
  fields.push(page.getByText('Cancel'), page.getByText('Behind'));
  // Focus is set by script, since a click on "Cancel" or "Behind" would write to the log by
  // itself.
  for (const field of fields) {
    (field.element() as HTMLElement).focus();
    await userEvent.keyboard('{Enter}');
  }
  // "opened again" must not appear. The confirmation moves the focus to "Opener" within the same
  // press, and only the `preventDefault` before it keeps the browser from clicking that button.
  expect(log).toEqual(['confirmed', 'sent', 'cancelled', 'pressed']);
});

test('whoever has Escape withholds Enter too, and without a use for it leaves it to the browser alone', async () => {
  const log: string[] = [];
  const handlers: ((event: KeyboardEvent) => void)[] = [];
  const actionsOrchestrator = {
    setEscapeNextAction: () => () => {},
    setEnterNextAction(handler: (event: KeyboardEvent) => void) {
      handlers.push(handler);
      // Removes by identity, so dialogs can go in any order.
      return () => void handlers.splice(handlers.indexOf(handler), 1);
    },
  };
  // The handler registered last gets Enter alone. It has to be mounted after the one behind, which
  // is why `show()` is first rendered without `above`.
  const takeKey = (event: KeyboardEvent) => event.key === 'Enter' && handlers.at(-1)?.(event);
  document.addEventListener('keydown', takeKey);
  onTestFinished(() => document.removeEventListener('keydown', takeKey));
  const show = (above?: Partial<KeyboardActionsOptions>) => (
    <>
      <Dialog actionsOrchestrator={actionsOrchestrator} onPressEnterButton={() => log.push('behind')} />
      {above && (
        <Dialog key="above" actionsOrchestrator={actionsOrchestrator} onPressEscapeButton={() => {}} {...above} />
      )}
      <form
        onSubmit={(event) => {
          event.preventDefault();
          log.push('sent');
        }}
      >
        <input aria-label="Name" />
      </form>
    </>
  );
  const { update } = mount(show());
  const name = page.getByLabelText('Name').element() as HTMLElement;

  // The cases run on one mount, in this order. With Escape only, the upper dialog holds Enter but
  // lets the form submit. With a handler of its own it confirms and stops the form. With
  // `passesEnterOn` it gives up its registration, so the lower dialog is last again, just as when
  // the upper one is gone.
  for (const [above, expected] of [
    [{}, ['sent']],
    [{ onPressEnterButton: () => log.push('above') }, ['above']],
    [{ options: { passesEnterOn: true } }, ['behind']],
    [undefined, ['behind']],
  ] as const) {
    update(show(above));
    name.focus();
    await userEvent.keyboard('{Enter}');
    expect(log.splice(0)).toEqual(expected);
  }
});
