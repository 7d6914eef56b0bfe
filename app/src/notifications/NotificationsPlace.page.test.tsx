/*
 * Checks in a real browser how toasts and questions behave together: when they leave, which of
 * them gets a key, and what the answer does. Tests show notifications through the notificator, act
 * with mouse or keyboard, and compare the outcome with the promise of the question or with the
 * store. Two kinds of time are held separately: `holdTime` stops the timers that close toasts, and
 * `holdClock` the clock that says whether somebody has had time to notice.
 */
import { Modal, useKeyboardActions } from '@pelora/clients-ui';
import { hasActionCanceledError } from '@pelora/notifications';
import { createRoot } from 'react-dom/client';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { ACTIONS_PRIORITY, Dialog, withNextActionPriority } from '../shared';
import { findAccessibilityFaults, holdClock, IN_WORKSPACE, startQuietPage, startTestPage } from '../testing';

async function start() {
  const { root } = await startQuietPage();
  return { root, notificator: root.application.commands.notifications.notificator };
}
type Notificator = Awaited<ReturnType<typeof start>>['notificator'];

const toast = (text: string) => page.getByRole('status').filter({ hasText: text });
const dialog = (name: string) => page.getByRole('dialog', { name });
/** Else a toast might leave by itself before a busy computer has clicked it. */
function holdTime() {
  // Only these two are faked. Animation frames go on, and the test of the five seconds relies on
  // them for waiting.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
}
/**
 * Turns a question into a word that can be compared. An error other than the cancellation is
 * passed on as it is, so it fails the comparison and isn't mistaken for a no.
 */
const outcomeOf = (question: Promise<unknown>) =>
  question.then(
    () => 'agreed',
    (error: unknown) => (hasActionCanceledError(error) ? 'declined' : error),
  );

const TOASTS = {
  info: { text: 'microphone', show: (it: Notificator) => it.micIsMuted.notifications.yourMicIsMuted.show() },
  error: { text: 'not responding', show: (it: Notificator) => it.connection.errors.serverIsNotResponding.show() },
  prompt: {
    text: 'Ben',
    show: (it: Notificator, onClick = () => {}) =>
      it.displayWordRequestAlert.notifications.userRaisedHisHand.show({ userName: 'Ben', onClick }),
  },
};
const CLOSERS = {
  click: (text: string) => toast(text).getByText(text).click(),
  button: (text: string) => toast(text).getByRole('button', { name: 'Close' }).click(),
  Escape: () => userEvent.keyboard('{Escape}'),
};

// Information and prompts are read only when clicked, and the close button of a prompt counts as a
// click; Escape leaves them unread. An error is read either way.
test.each([
  ['info', 'click', true],
  ['info', 'Escape', false],
  ['prompt', 'button', true],
  ['prompt', 'Escape', false],
  ['error', 'button', true],
  ['error', 'Escape', true],
] as const)('a toast of the kind %s, closed by %s, stays in the list, read: %s', async (kind, closer, read) => {
  const { root, notificator } = await start();
  const { text, show } = TOASTS[kind];
  holdTime();
  await show(notificator);
  await expect.element(toast(text)).toBeVisible();
  await CLOSERS[closer](text);
  // `shown: false` together with an entry in `listed` means that the toast has left the screen
  // while the notification is kept.
  await expect.poll(() => root.notificationsStore.listed).toMatchObject([{ shown: false, read }]);
  await expect.element(toast(text)).not.toBeInTheDocument();
});

test('whoever has been here before reads at once which devices there are', async () => {
  const { show } = await startTestPage({ stored: IN_WORKSPACE });
  show();
  await expect.element(toast('microphone is currently selected')).toBeVisible();
});

test('an information leaves after five seconds, whatever comes meanwhile, and an error stays', async () => {
  const { notificator } = await start();
  holdTime();
  // Asks for the open state and not for presence, because a closing toast stays in the document
  // for a while. A toast that is gone gives undefined and one without the class null; `!= null`
  // treats both as not open.
  const isOpen = (text: string) => toast(text).query()?.closest('.snackbar--open') != null;
  const until = async (isSo: () => boolean) => {
    // Waits by frames, since `setTimeout` stands still here and would never fire.
    while (!isSo()) await new Promise(requestAnimationFrame);
  };

  await TOASTS.info.show(notificator);
  await until(() => isOpen(TOASTS.info.text));
  // 4900 ms and later 100 ms make the five seconds exactly. The error comes in between, so if a
  // new toast restarted the timer of the first, the information would still be open at the end.
  vi.advanceTimersByTime(4900);
  await TOASTS.error.show(notificator);
  await until(() => isOpen(TOASTS.error.text));
  expect(isOpen(TOASTS.info.text)).toBe(true);
  vi.advanceTimersByTime(100);
  await until(() => !isOpen(TOASTS.info.text));
  // Lets the timers that follow the closing run out, so the information leaves the document. The
  // same ten seconds show that the error doesn't go by itself.
  vi.advanceTimersByTime(10_000);
  await until(() => !toast(TOASTS.info.text).query());
  expect(isOpen(TOASTS.error.text)).toBe(true);
});

test('a dialog that opens while a toast stands gets Escape first, and can be closed by its button', async () => {
  const { root, show } = await startTestPage({ signedInAs: 'anna' });
  await page.viewport(1100, 700);
  show();
  await root.application.commands.notifications.notificator.chat.errors.failedToClearChat.show();
  await expect.element(toast('clear')).toBeVisible();
  await page.getByRole('button', { name: /Create a conference/ }).click();
  const form = page.getByRole('dialog', { name: /^Create conference/ });
  const close = form.getByRole('button', { name: 'Close', exact: true });
  await expect.element(close).toBeVisible();
  // The position is measured next, and during the animation it would still be changing.
  await expect.poll(() => document.querySelector('.positioning-overlay--animating')).toBeNull();
  const { x, y, width, height } = close.element().getBoundingClientRect();
  // Asks the browser what lies at the middle of the close button. If the toast covered it, the
  // answer would be an element outside the button, though the button would still count as visible.
  expect(close.element().contains(document.elementFromPoint(x + width / 2, y + height / 2))).toBe(true);
  await userEvent.keyboard('{Escape}');
  await expect.element(form).not.toBeInTheDocument();
  await expect.element(toast('clear')).toBeVisible();
});

test('a key reaches only the newest that waits for it, and Enter a toast only after all else', async () => {
  const { notificator } = await start();
  const clock = holdClock();
  const onClick = vi.fn<() => void>();
  // This question isn't marked as unexpected, so it takes Enter at once although the clock is
  // held.
  const older = outcomeOf(notificator.confirms.confirmClearHistory.show());
  await expect.element(dialog('Clear the history?')).toBeVisible();
  await TOASTS.prompt.show(notificator, onClick);
  await expect.element(toast('Ben')).toBeVisible();
  const newer = outcomeOf(
    notificator.uncontrolled.serverCertificate.confirmUntrustedCertificate.show({
      serverUrl: 'example.org',
      fingerprint256: 'AB:CD',
    }),
  );
  await expect.element(dialog('example.org')).toBeVisible();
  expect(dialog('example.org').getByRole('checkbox').query()).toBeNull();

  // Three things wait now, in the order older question, toast, newer question. Escape declines the
  // newer one. The next Enter goes to the older question and not to the toast, although the toast
  // came later, because toasts take Enter last.
  await userEvent.keyboard('{Escape}');
  expect(await newer).toBe('declined');
  await expect.element(page.getByText('example.org')).not.toBeInTheDocument();
  await userEvent.keyboard('{Enter}');
  expect(await older).toBe('agreed');
  await expect.element(page.getByText('Clear the history?')).not.toBeInTheDocument();
  expect(onClick).not.toHaveBeenCalled();

  // It has come while somebody was about to press something else.
  await userEvent.keyboard('{Enter}');
  expect(onClick).not.toHaveBeenCalled();
  // The held clock had not moved since the toast appeared, so the Enter before this was ignored.
  // After a second the same key invokes the action.
  clock.advance(1000);
  await userEvent.keyboard('{Enter}');
  expect(onClick).toHaveBeenCalledOnce();
});

test('a question lies over the dialogs that are open, and its keys answer nobody else', async () => {
  const { root, notificator } = await start();
  const keys = withNextActionPriority(root.actionsOrchestrator);
  const onClose = vi.fn<() => void>();
  function Caption() {
    // Both keys of the lower dialog lead to the same spy, as do the two handlers set below at the
    // priority of modals. One call of it is enough to show that a key went past the question.
    useKeyboardActions({ actionsOrchestrator: keys, onPressEscapeButton: onClose, onPressEnterButton: onClose });
    return (
      <Dialog zIndexHighest>
        <Modal>
          <input aria-label="Caption" />
        </Modal>
      </Dialog>
    );
  }
  root.actionsOrchestrator.setEscapeNextAction(onClose, { priority: ACTIONS_PRIORITY.modals });
  root.actionsOrchestrator.setEnterNextAction(onClose, { priority: ACTIONS_PRIORITY.modals });
  const layer = createRoot(document.createElement('div'));
  onTestFinished(() => layer.unmount());
  layer.render(<Caption />);
  // Puts the focus into the lower dialog, so the question has to take it away before the key is
  // pressed.
  await page.getByRole('textbox', { name: 'Caption' }).click();

  for (const [key, expected] of [
    ['{Escape}', 'declined'],
    ['{Enter}', 'agreed'],
  ] as const) {
    const answer = outcomeOf(notificator.confirms.confirmClearHistory.show());
    const question = dialog('Clear the history?');
    await expect.element(question).toHaveFocus();
    await userEvent.keyboard(key);
    expect(await answer).toBe(expected);
    await expect.element(question).not.toBeInTheDocument();
  }
  expect(onClose).not.toHaveBeenCalled();
});

test("a toast doesn't take Enter from whoever is filling in a form", async () => {
  const { notificator } = await start();
  const onClick = vi.fn<() => void>();
  await TOASTS.prompt.show(notificator, onClick);
  await expect.element(toast('Ben')).toBeVisible();
  const form = document.createElement('form');
  // Without `preventDefault` the submission would load another page and end the test.
  const onSubmit = vi.fn((event: Event) => event.preventDefault());
  form.addEventListener('submit', onSubmit);
  form.innerHTML = '<input><input type="checkbox">';
  document.body.append(form);
  onTestFinished(() => form.remove());

  // Enter is pressed in the text field and in the checkbox. Together they must submit the form
  // once, and the toast must get neither key, whichever kind of field has the focus.
  for (const field of form.querySelectorAll('input')) {
    field.focus();
    await userEvent.keyboard('{Enter}');
  }
  expect([onSubmit.mock.calls.length, onClick.mock.calls.length]).toEqual([1, 0]);
});

test('a question that comes unasked takes no Enter in its first second, and then the answer that it suggests', async () => {
  const { notificator } = await start();
  const clock = holdClock();
  const { confirmUntrustedCertificate, confirmChangedCertificate } = notificator.uncontrolled.serverCertificate;
  const { confirmEndCall } = notificator.confirms;
  const certificate = { serverUrl: 'example.org', fingerprint256: 'AB:CD' };
  // A changed certificate is the case where no is suggested, so Enter declines it. The other two
  // suggest yes. `isUnexpected` is passed by hand for ending the call, which otherwise is a
  // question that the user has asked for.
  for (const [ask, suggested] of [
    [() => confirmUntrustedCertificate.show(certificate), 'agreed'],
    [() => confirmChangedCertificate.show(certificate), 'declined'],
    [() => confirmEndCall.show({ isUnexpected: true }), 'agreed'],
  ] as const) {
    let end = 'open';
    // Writes the outcome into `end` when it comes, so the test can see that the question is still
    // open without waiting for a promise that isn't settled.
    const answer = outcomeOf(ask()).then((outcome) => (end = String(outcome)));
    await expect.element(page.getByRole('dialog')).toBeVisible();
    await userEvent.keyboard('{Enter}');
    await expect.element(page.getByRole('dialog')).toBeVisible();
    expect(end).toBe('open');
    clock.advance(1000);
    await userEvent.keyboard('{Enter}');
    expect(await answer).toBe(suggested);
    // The next round looks for a dialog without naming it, so the old one has to be gone first.
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  }
});

// The third row guards the odd case: ticked but answered with no, the question must be asked
// again, because the tick counts only with a yes.
test.each([
  { button: 'Yes', isTicked: false, outcome: 'agreed', isAskedAgain: true },
  { button: 'Yes', isTicked: true, outcome: 'agreed', isAskedAgain: false },
  { button: 'No', isTicked: true, outcome: 'declined', isAskedAgain: true },
])('$button, "don\'t show again" $isTicked: $outcome', async ({ button, isTicked, outcome, isAskedAgain }) => {
  const { confirmClearHistory } = (await start()).notificator.confirms;
  const answer = outcomeOf(confirmClearHistory.show());
  await expect.element(dialog('Clear the history?')).toBeVisible();
  expect(await findAccessibilityFaults(dialog('Clear the history?').element())).toEqual([]);
  if (isTicked) await page.getByRole('dialog').getByText("Don't show again").click();
  await page.getByRole('button', { name: button, exact: true }).click();
  expect(await answer).toBe(outcome);
  // After a ticked yes this is false, so the question would not come up again.
  expect(confirmClearHistory.hasActive()).toBe(isAskedAgain);
});

// The second link has its scheme in capitals and also contains the very character used to mark the
// place of a link, so the mark must grow to two. The last two schemes are shown as text but must
// not become clickable.
test.each([
  ['https://example.org/room', true],
  ['HTTP://example.org/\uFFFC', true],
  ['javascript:alert(1)', false],
  ['file:///etc/passwd', false],
])('%s in an error is a link: %s', async (link, isLink) => {
  const { notificator } = await start();
  await notificator.others.errors.protocolNotHTTPS.show({ link });
  await expect.element(toast('media devices')).toHaveTextContent(`Follow ${link} using HTTPS`);
  expect(await findAccessibilityFaults(toast('media devices').element())).toEqual([]);
  const targets = toast('media devices').getByRole('link').elements();
  // The address has to arrive unchanged, capitals and odd character included. For the other
  // schemes the empty list shows that no link was made at all.
  expect(targets.map((element) => element.getAttribute('href'))).toEqual(isLink ? [link] : []);
});
