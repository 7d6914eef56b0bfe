/*
 * Mounts small screens, presses their buttons by key or mouse, and checks where the focus is
 * afterwards and what the next key does. Every test starts keepFocus before it mounts anything and
 * ends it through onTestFinished, as its listeners are on the document and would otherwise act in
 * the next test. Buttons such as "Loaded", "Saved" and "Sent" play the answer of a server: they
 * are clicked by script, which sends neither a key nor a mouse press, so keepFocus notices only
 * that the page has changed.
 */
import { type ReactNode, useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { mount, pressByScreenReader } from '../testing';
import { keepFocus } from './keepFocus';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const focus = (name: string) => (button(name).element() as HTMLElement).focus();

function Screen() {
  const [rows, setRows] = useState(['Ann', 'Bo', 'Cy']);
  const [panel, setPanel] = useState<'closed' | 'loading' | 'open'>('closed');
  // While this is true "Send" is disabled but stays in the page, unlike the rows and the panel's
  // content, which are removed.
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

const pressByKey = async (name: string) => {
  focus(name);
  await userEvent.keyboard('{Enter}');
};

test.each<[string, (name: string) => unknown]>([
  ['key', pressByKey],
  ['screen reader', (name) => pressByScreenReader(button(name))],
])('by %s, the focus moves on when its control goes, and by mouse it does not', async (_, press) => {
  onTestFinished(keepFocus());
  mount(<Screen />);
  await press('Contacts');

  // The names differ from row to row, so no namesake is found. After "Remove Bo" the first usable
  // control of the next row follows. "Cy" is the last row, so the last control of the row before
  // it follows. "Close" takes all of the panel along, which leaves only the button that was
  // pressed to open it.
  const steps: [pressed: string, next: string][] = [
    ['Remove Bo', 'Call Cy'],
    ['Remove Cy', 'Remove Ann'],
    ['Close', 'Contacts'],
  ];
  for (const [pressed, next] of steps) {
    await press(pressed);
    await expect.element(button(next)).toHaveFocus();
  }

  await userEvent.keyboard('{Enter}');
  await button('Close').click();
  await expect.element(button('Close')).not.toBeInTheDocument();
  // The click has left the focus with nobody. A key other than Tab doesn't count as a return to
  // the keyboard then, so the panel that opens next must not draw the focus.
  await userEvent.keyboard(' ');
  (button('Loaded').element() as HTMLElement).click();
  await expect.element(button('Close')).toBeVisible();
  // The focus would be moved by a timer without delay, so 50 ms are enough to see that it isn't.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(document.activeElement).toBe(document.body);
});

test('after a click on what is disabled, Space no longer presses what was pressed by key before', async () => {
  onTestFinished(keepFocus());
  const raiseHand = vi.fn();
  mount(
    <>
      <button onClick={raiseHand}>Raise hand</button>
      <button disabled>Previews</button>
    </>,
  );
  await pressByKey('Raise hand');
  // Without force the click would wait for the button to become enabled, which it never does here.
  await button('Previews').click({ force: true });
  await userEvent.keyboard(' ');
  expect(raiseHand).toHaveBeenCalledOnce();
});

/**
 * Every "Remove" has the same name, so the one in the next row is preferred to that row's "Call".
 * All of them are disabled from the removal until "Saved".
 */
function CallHistory() {
  const [rows, setRows] = useState(['Ann', 'Bo', 'Cy']);
  const [isSaving, setIsSaving] = useState(false);
  const remove = (row: string) => {
    setRows(rows.filter((other) => other !== row));
    setIsSaving(true);
  };
  return (
    <>
      {rows.map((row) => (
        <li key={row}>
          <button>{`Call ${row}`}</button>
          <button aria-label="Remove" disabled={isSaving} onClick={() => remove(row)} />
        </li>
      ))}
      <button onClick={() => setIsSaving(false)}>Saved</button>
    </>
  );
}

test('whoever removes several entries of a list by key calls nobody, also while it is being saved', async () => {
  onTestFinished(keepFocus());
  mount(<CallHistory />);
  // Starts at Bo. Its heir is Cy's "Remove", which is disabled at first, so the focus waits for it
  // instead of going to "Call Cy". Cy has no next row, and Ann's "Remove" inherits.
  (button('Remove').nth(1).element() as HTMLElement).focus();
  for (const next of ['Call Cy', 'Call Ann']) {
    await userEvent.keyboard('{Enter}');
    (button('Saved').element() as HTMLElement).click();
    // The buttons with the focus are all called "Remove", so the row is told by the "Call" button
    // before it.
    await expect.poll(() => document.activeElement?.previousElementSibling?.textContent).toBe(next);
  }
});

/** Once the focus has been left with nobody, which is told by the place from which Tab goes on. */
const untilNobodyHasIt = (place: Element) =>
  new Promise<void>((resolve) => place.addEventListener('blur', () => resolve(), { once: true }));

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

test('where nothing is left of what had the focus, the next key presses nothing, and Tab leads into the screen', async () => {
  onTestFinished(keepFocus());
  mount(<FirstRun />);
  focus('Done');
  // Has to listen before the key is pressed, as the focus is on the main element only for a
  // moment. A blur doesn't bubble, so those of buttons inside don't count.
  const isLeft = untilNobodyHasIt(page.getByRole('main').element());
  await userEvent.keyboard('{Enter}');
  await isLeft;
  expect(document.activeElement).toBe(document.body);
  await userEvent.tab();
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
            // Gives up the focus before the dialog opens, so that only the remembered mouse press
            // can lead back here.
            currentTarget.blur();
            setIsOpen(true);
          }}
        >
          Share
        </button>
        <button>Leave</button>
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

test('after a dialog that was opened by mouse and is finished by key, Tab goes on from what has opened it', async () => {
  onTestFinished(keepFocus());
  mount(<Call />);
  await button('Share').click();
  // A press inside a dialog doesn't replace "Share" as the last one by mouse. The Tab after it
  // switches to the keyboard and leads to "Start".
  await button('Window').click();
  await userEvent.tab();
  const isLeft = untilNobodyHasIt(button('Share').element());
  await userEvent.keyboard('{Enter}');
  await isLeft;
  expect(document.activeElement).toBe(document.body);
  await userEvent.tab();
  await expect.element(button('Leave')).toHaveFocus();
});

const InHeader = ({ children }: { children: ReactNode }) => (
  <main>
    <section>{children}</section>
  </main>
);

test.each(['footer', InHeader])(
  'where a button leaves a bar, the one beside it is not pressed instead (%o)',
  async (Bar) => {
    onTestFinished(keepFocus());
    const onLeave = vi.fn<() => void>();
    // The div stays when "Mute" goes. It is empty then, and the search must not climb from it to
    // "Leave" next to it.
    const show = (isSpectator: boolean) => (
      <Bar>
        <button>Raise hand</button>
        <div>{!isSpectator && <button>Mute</button>}</div>
        <button onClick={onLeave}>Leave</button>
        <button>Full screen</button>
      </Bar>
    );
    const { update } = mount(show(false));
    focus('Raise hand');
    await userEvent.keyboard('{Enter}{Tab}');
    await expect.element(button('Mute')).toHaveFocus();
    await userEvent.keyboard(' ');
    update(show(true));
    // In the footer nobody has the focus now; in the header it is back at "Raise hand", which was
    // pressed before. Neither lets Space reach "Leave".
    await userEvent.keyboard(' ');
    expect(onLeave).not.toHaveBeenCalled();
    await userEvent.tab();
    await expect.element(button('Leave')).toHaveFocus();
  },
);

test('while a button beside others stays disabled, the next key presses none that was chosen before it', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  onTestFinished(keepFocus());
  const show = (isStarting: boolean) => (
    <>
      <InHeader>
        <button disabled={isStarting}>Record</button>
        <button>Layout</button>
      </InHeader>
      <footer>
        <button>Mute</button>
      </footer>
    </>
  );
  const { update } = mount(show(false));
  // "Mute" comes first so that it is remembered as chosen, and would get the focus if the wait for
  // "Record" ended in a search through earlier places.
  for (const name of ['Mute', 'Record']) {
    focus(name);
    await userEvent.keyboard('{Enter}');
  }
  update(show(true));
  await expect.element(button('Record')).not.toHaveFocus();
  // Covers both the timer without delay that starts the wait and the 2000 ms after which the wait
  // is given up.
  await vi.advanceTimersByTimeAsync(5000);
  expect(document.activeElement).toBe(document.body);
  await userEvent.tab();
  await expect.element(button('Layout')).toHaveFocus();
});

function Phone() {
  const [isOpen, setIsOpen] = useState(false);
  const [isInCall, setIsInCall] = useState(false);
  const call = () => {
    setIsInCall(true);
    setIsOpen(false);
  };
  // The key on "Join" makes React replace the element. Otherwise the same one would turn into
  // "End", and the screen would seem not to have changed.
  return (
    <>
      <nav>
        <button onClick={() => setIsOpen(true)}>Contacts</button>
        <button>Account</button>
      </nav>
      <div className="layout__aside-content" hidden={!isOpen}>
        {isOpen && (
          <>
            <button onClick={() => setIsOpen(false)}>Close</button>
            <button onClick={call}>Call Ann</button>
          </>
        )}
      </div>
      <main>
        <section>{isInCall ? <button>End</button> : <button key="home">Join</button>}</section>
      </main>
    </>
  );
}

test('the way back leads to what has opened a panel, past buttons that were only passed by, but not into a call', async () => {
  onTestFinished(keepFocus());
  mount(<Phone />);
  focus('Contacts');
  // The two Tabs lead over "Account" to "Close". "Account" was pressed by no key but Tab, so it is
  // forgotten as soon as the focus moves on.
  await userEvent.keyboard('{Enter}{Tab}{Tab}');
  await expect.element(button('Close')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Contacts')).toHaveFocus();

  await userEvent.keyboard('{Enter}{Tab}{Tab}{Tab}');
  await expect.element(button('Call Ann')).toHaveFocus();
  // "Contacts" is still there and was chosen, but it is in a bar and the "Join" by which its
  // screen was known has gone. So the way back ends, and Tab goes on from the main element.
  const isLeft = untilNobodyHasIt(page.getByRole('main').element());
  await userEvent.keyboard('{Enter}');
  await isLeft;
  expect(document.activeElement).toBe(document.body);
  await userEvent.tab();
  await expect.element(button('End')).toHaveFocus();
});

function Ringing() {
  const [isInCall, setIsInCall] = useState(true);
  return (
    <>
      <main>
        <section>{!isInCall && <button onClick={() => setIsInCall(true)}>Join</button>}</section>
      </main>
      <footer>
        {isInCall ? <button onClick={() => setIsInCall(false)}>End</button> : <button key="home">Sound</button>}
      </footer>
    </>
  );
}

test('whoever has ended a call by key is not led to the end of the next one', async () => {
  onTestFinished(keepFocus());
  mount(<Ringing />);
  focus('End');
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Sound')).toBeVisible();

  // Enter on "Join" remembers it ahead of the old "End", which is no longer the latest place. When
  // "Join" goes too, the search stops at that "End" and Tab starts from the main element.
  focus('Join');
  const isLeft = untilNobodyHasIt(page.getByRole('main').element());
  await userEvent.keyboard('{Enter}');
  await isLeft;
  expect(document.activeElement).toBe(document.body);
});

test('the focus waits for what is loaded in place of its control, and a while for a disabled button', async () => {
  onTestFinished(keepFocus());
  mount(<Screen />);
  focus('Contacts');
  await userEvent.keyboard('{Enter}');
  // The column is empty but visible while loading, so the focus waits. The new "Reload" is another
  // element, and is found by its text.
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

  // Nobody clicks "Sent" this time, so "Send" loses its claim after 2000 ms. These buttons are in
  // no bar or section, so the neighbour may have the focus.
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Sent')).toHaveFocus();
});
