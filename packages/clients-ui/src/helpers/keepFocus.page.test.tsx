import { useState } from 'react';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { mount } from '../testing';
import { keepFocus } from './keepFocus';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const focus = (name: string) => (button(name).element() as HTMLElement).focus();

function Screen() {
  const [rows, setRows] = useState(['Ann', 'Bo', 'Cy']);
  const [panel, setPanel] = useState<'closed' | 'loading' | 'open'>('closed');
  const [isSending, setIsSending] = useState(false);
  return (
    <>
      <nav>
        <button onClick={() => setPanel('open')}>Contacts</button>
      </nav>
      <main>
        <button disabled={isSending} onClick={() => setIsSending(true)}>
          Send
        </button>
        <button onClick={() => setIsSending(false)}>Sent</button>
      </main>
      <div className="layout__aside-content" hidden={panel === 'closed'}>
        {panel === 'open' && (
          <>
            <button onClick={() => setPanel('closed')}>Close</button>
            <ul>
              {rows.map((row) => (
                <li key={row}>
                  <button>{`Call ${row}`}</button>
                  <button onClick={() => setRows(rows.filter((other) => other !== row))}>{`Remove ${row}`}</button>
                </li>
              ))}
            </ul>
            <button onClick={() => setPanel('loading')}>Reload</button>
          </>
        )}
      </div>
      <button onClick={() => setPanel('open')}>Loaded</button>
    </>
  );
}

test('by key, the focus moves on when its control goes, and by mouse it does not', async () => {
  onTestFinished(keepFocus());
  mount(<Screen />);
  focus('Contacts');
  await userEvent.keyboard('{Enter}');

  const steps: [press: string, next: string][] = [
    ['Remove Bo', 'Call Cy'],
    ['Remove Cy', 'Remove Ann'],
    ['Close', 'Contacts'],
  ];
  for (const [press, next] of steps) {
    focus(press);
    await userEvent.keyboard('{Enter}');
    await expect.element(button(next)).toHaveFocus();
  }

  await userEvent.keyboard('{Enter}');
  await button('Close').click();
  await expect.element(button('Close')).not.toBeInTheDocument();
  await userEvent.keyboard(' ');
  (button('Loaded').element() as HTMLElement).click();
  await expect.element(button('Close')).toBeVisible();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(document.activeElement).toBe(document.body);
});

function FirstRun() {
  const [isDone, setIsDone] = useState(false);
  return (
    <>
      <nav>{isDone && <button>Home</button>}</nav>
      <main>{isDone && <button>Join</button>}</main>
      {!isDone && (
        <div role="dialog">
          <button onClick={() => setIsDone(true)}>Done</button>
        </div>
      )}
    </>
  );
}

test('where nothing is left of what had the focus, the screen gets it', async () => {
  onTestFinished(keepFocus());
  mount(<FirstRun />);
  focus('Done');
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Join')).toHaveFocus();
});

function Call() {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <main>
        <button>Statistics</button>
      </main>
      <footer>
        <button
          onClick={({ currentTarget }) => {
            currentTarget.blur();
            setIsOpen(true);
          }}
        >
          Share
        </button>
      </footer>
      {isOpen && (
        <div role="dialog">
          <button>Window</button>
          <button onClick={() => setIsOpen(false)}>Start</button>
        </div>
      )}
    </>
  );
}

test('a dialog that was opened by mouse and is finished by key gives the focus to what has opened it', async () => {
  onTestFinished(keepFocus());
  mount(<Call />);
  await button('Share').click();
  await button('Window').click();
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Share')).toHaveFocus();
});

test('the focus waits for what is loaded in place of its control, and a while for a disabled button', async () => {
  onTestFinished(keepFocus());
  mount(<Screen />);
  focus('Contacts');
  await userEvent.keyboard('{Enter}');
  focus('Reload');
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Reload')).not.toBeInTheDocument();
  (button('Loaded').element() as HTMLElement).click();
  await expect.element(button('Reload')).toHaveFocus();

  focus('Send');
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Send')).toBeDisabled();
  (button('Sent').element() as HTMLElement).click();
  await expect.element(button('Send')).toHaveFocus();

  await userEvent.keyboard('{Enter}');
  await expect.element(button('Sent')).toHaveFocus();
});
