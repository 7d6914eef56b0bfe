/*
 * Draws the modals in a real browser over a call switch whose commands are replaced by stubs that
 * note their names in `done`. A test makes a wish or lets a call ring, acts on the dialog as a
 * user would, and then compares the order of the commands. The later tests deal with timing: a
 * slow command, and keys or clicks that arrive just as the dialog appears. Time is moved by hand
 * where a wait is measured.
 */
import { deferred } from '@pelora/utils';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { Dialog } from '../../shared';
import { findAccessibilityFaults, holdClock, startTestPage } from '../../testing';
import { startCallSwitch } from '../testing/startCallSwitch';
import { CallSwitchModals } from './CallSwitchModals';

const dialog = page.getByRole('dialog');
/**
 * Locators search again at each use, so these stay valid while dialogs come and go. The match is
 * exact because 'End' is also the beginning of other captions.
 */
const button = (name: string) => dialog.getByRole('button', { name, exact: true });

async function showModals(...parameters: Parameters<typeof startCallSwitch>) {
  const { root, show } = await startTestPage();
  const callSwitch = startCallSwitch(...parameters);
  show(<CallSwitchModals store={callSwitch.store} actionsOrchestrator={root.actionsOrchestrator} />);
  return callSwitch;
}

test('the last moderator ends the conference or leaves it, and then gets what was asked for', async () => {
  const { done, wishes, become, stopRinging } = await showModals('outside');
  // Each row holds a wish, a text that the dialog must show, the button to press and the commands
  // in their expected order. Ending the conference is followed by a hang-up too: 'stop, hang up'
  // and then the wish itself.
  for (const [wish, text, choice, expected] of [
    ['hangUp', 'End conference for everyone', 'Leave conference', 'hang up'],
    ['close', 'Leave conference', 'End conference for everyone', 'stop, hang up'],
    ['quit', 'Leave conference', 'End conference for everyone', 'stop, hang up, quit'],
    ['dial', 'Call to number 3001', 'Leave and call', 'hang up, call 3001'],
    ['group', 'Call to participants: Anna, Clara', 'End and call', 'stop, hang up, call 1001+1003'],
    ['stream', 'Move to conference stream 7', 'Leave group call and move to stream', 'hang up, watch 7'],
    ['ring', 'Anna Adler', 'End', 'stop, hang up, answer'],
  ] as const) {
    // Puts the user back into the conference, which the round before has ended or left.
    become('lastModerator');
    // Kept and not awaited here: the dialog has to be answered first.
    const outcome = wishes[wish]();
    await expect.element(dialog).toHaveTextContent(text);
    expect(await findAccessibilityFaults(dialog.element())).toEqual([]);
    await button(choice).click();
    await outcome;
    await expect.poll(() => done.join(', ')).toBe(expected);
    // Emptied in place, because the stubs go on writing to this same array.
    done.length = 0;
    stopRinging();
    await expect.element(dialog).not.toBeInTheDocument();
  }
});

// The other dialog asks for the highest layer as well and stands later in the tree, so neither of
// these puts the question on top. Focus shows which one does: it moves to the question, and Escape
// gives it back to the text field.
test('a question about the call lies over the dialogs that are open', async () => {
  const { root, show } = await startTestPage();
  const { store, wishes } = startCallSwitch('lastModerator');
  show(
    <>
      <CallSwitchModals store={store} actionsOrchestrator={root.actionsOrchestrator} />
      <Dialog zIndexHighest>
        <input />
      </Dialog>
    </>,
  );
  await page.getByRole('textbox').click();
  // Stays open until the question is settled, so it can't be awaited before Escape.
  void wishes.close();
  await expect.element(dialog.filter({ hasText: 'Leave conference' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('textbox')).toHaveFocus();
});

test('while the conference is being ended nothing can be pressed; after a failure the choice is back, and Escape drops it', async () => {
  // Holds the command open, so that the busy state lasts long enough to be looked at.
  const stopping = deferred();
  const { done, wishes } = await showModals('lastModerator', { stopConference: () => stopping.promise });
  const outcome = wishes.hangUp();
  await expect.element(button('End conference for everyone')).toHaveClass('button--color-red');
  await expect.element(button('Leave conference')).not.toHaveClass('button--color-red');
  await button('End conference for everyone').click();
  await expect.element(dialog.getByRole('progressbar')).toBeInTheDocument();
  await expect.element(button('Leave conference')).toBeDisabled();
  stopping.reject(new Error('refused'));
  // The one who made the wish gets the command's own error, while the dialog stays open for
  // another try.
  await expect(outcome).rejects.toThrow('refused');
  await expect.element(button('End conference for everyone')).toBeEnabled();
  expect(await findAccessibilityFaults(dialog.element())).toEqual([]);
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  // The failed attempt must not go on to a hang-up, and Escape must not cause one.
  expect(done).toEqual([]);
});

test("an incoming call is accepted only with a picture, also by Enter; the contact's name goes first", async () => {
  const { done, ring } = await showModals('outside');
  const clock = holdClock();
  ring({ isAvailableAnswerIncomingCall: false });
  await expect.element(button('Accept')).toBeDisabled();
  // Lets the time to notice run out, so that the missing picture is the one reason left for Enter
  // to do nothing.
  clock.advance(1000);
  await userEvent.keyboard('{Enter}');
  expect(done).toEqual([]);
  // A number without a break could stretch the dialog; its line has to stay below 60 pixels.
  ring({ incomingNumber: '7'.repeat(1500) });
  await expect.poll(() => dialog.getByText(/^7{1500}@/).query()?.clientHeight).toBeLessThan(60);
  ring({ contactName: 'The boss' });
  await expect.element(dialog).toHaveTextContent('The boss1001@conf.example.org');
  expect(await findAccessibilityFaults(dialog.element())).toEqual([]);
  // The number has changed twice since the clock was last moved, so the wait has started again.
  clock.advance(1000);
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => done).toEqual(['answer']);
});

test('whoever is typing when a call comes, or when another caller takes its place, accepts nobody with Enter', async () => {
  const { done, ring } = await showModals('inCall');
  const clock = holdClock();
  for (const displayName of ['Anna Adler', 'Clara Cole']) {
    ring({ displayName, incomingNumber: displayName });
    await expect.element(dialog).toHaveTextContent(displayName);
    // One millisecond short for each caller. By Clara's turn 1998 ms have passed in all, but only
    // 999 of them since her number appeared, so Enter still does nothing; the single millisecond
    // after the loop makes it 1000.
    clock.advance(999);
    await userEvent.keyboard('{Enter}');
    expect(done).toEqual([]);
  }
  clock.advance(1);
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => done).toEqual(['hang up', 'answer']);
});

test('a click that was on its way when a call came, or when another caller took its place, accepts nobody', async () => {
  const { done, ring } = await showModals('outside');
  const standstill = new CSSStyleSheet();
  document.adoptedStyleSheets.push(standstill);
  onTestFinished(() => void document.adoptedStyleSheets.pop());
  for (const displayName of ['Anna Adler', 'Clara Cole']) {
    // Pausing all animations freezes the buttons in the state they have when a caller appears,
    // however slow the browser is.
    standstill.replaceSync('* { animation-play-state: paused !important }');
    ring({ displayName, incomingNumber: displayName });
    await expect.element(dialog).toHaveTextContent(displayName);
    // `force` skips the check that the button can be hit, so the click is sent at once, like one
    // already under way.
    await button('Accept').click({ force: true });
    expect(done).toEqual([]);
    standstill.replaceSync('');
    // Without `force` this waits until the button can take the pointer. The first caller's buttons
    // are thus ready before the second one comes.
    await button('Accept').hover();
  }
  await button('Accept').click();
  await expect.poll(() => done).toEqual(['answer']);
});
