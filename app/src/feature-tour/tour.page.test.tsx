/*
 * Runs the tour in a browser page with the client around it and checks which steps appear, in
 * which order, and where key presses go. A step is known by its title, read from the label of the
 * tour's dialog, and is awaited by polling, as it comes only after its element. `walk` goes to the
 * end and returns the titles on the way. Steps of a call need the second tour that
 * `startWithCallSteps` mounts, while the last test exercises the countdown alone.
 */
import { when } from 'mobx';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { routes } from '../navigation';
import { onFullTourRequested, startFullTour } from '../shared';
import { TOUR_TEST_IDS } from '../test-ids';
import {
  findAccessibilityFaults,
  hangUp,
  IN_WORKSPACE,
  placeCall,
  practiceProfile,
  startCallPage,
  startTestPage,
  storeProfiles,
} from '../testing';
import { beforeCallStepDefinitions, blockingContentTestIds, FeatureTour, inCallStepDefinitions } from '.';
import { startCountdown } from './runner/frames';

/**
 * Other dialogs, such as the connection setup, can be on the page too; the tour's is told apart by
 * the `article` in it.
 */
const tooltip = page.getByRole('dialog').filter({ has: page.getByRole('article') });
const press = (name: string) => tooltip.getByRole('button', { name, exact: true }).last().click();
/**
 * Gives `undefined` when no step is shown, as `query` returns `null` then and doesn't throw.
 */
const title = () => tooltip.query()?.ariaLabel;
/**
 * A step whose element is missing uses up its whole wait before the next one comes, and the limit
 * has to cover several such waits in a row.
 */
const shows = (expected: string) => expect.poll(title, { timeout: 25_000 }).toBe(expected);

/**
 * Dispatches the event synchronously, so it lands in the very moment in which no step is shown. An
 * awaited `userEvent.keyboard` could come too late for that.
 */
const pressEnterAtOnce = () =>
  document.body.dispatchEvent(new KeyboardEvent('keydown', { code: 'Enter', key: 'Enter', bubbles: true }));

/** Presses Enter up to the end, impatiently, and gives the titles that were shown. */
async function walk(): Promise<string[]> {
  const titles: string[] = [];
  // Both asks and acts: a poll that finds no step between two others presses Enter again. Before
  // the first title it doesn't, since the tour hasn't begun and the key would go to the page.
  const isOn = () => {
    const isThere = tooltip.query() !== null;
    if (!isThere && titles.length > 0) pressEnterAtOnce();
    return isThere;
  };
  await expect.poll(isOn, { timeout: 25_000 }).toBe(true);
  for (;;) {
    titles.push(title() ?? '');
    // Read before the key is pressed, because Enter takes the step and its buttons away.
    const isLast = tooltip.getByRole('button', { name: 'Done' }).query() !== null;
    await userEvent.keyboard('{Enter}');
    if (isLast) {
      await expect.poll(title).toBeUndefined();
      // The tour has just gone, and even this press must not set off the action behind it, which
      // the first test checks with `onEnterBehind`.
      pressEnterAtOnce();
      return titles;
    }
    // With the titles so far as its message, a tour that gets stuck tells after which step it did.
    await expect.poll(isOn, { message: titles.join() }).toBe(true);
  }
}

test('anna is shown what she has, once, and nothing of the tour is left', async () => {
  const { root, show } = await startCallPage({ signedInAs: 'anna', isFirstStart: true });
  const onEnterBehind = vi.fn<() => void>();
  show();
  await shows('Quick actions');
  // Registered while the tour is on, so each Enter that `walk` presses would call it if the tour
  // let one through.
  root.actionsOrchestrator.setEnterNextAction(onEnterBehind);
  expect(tooltip.getByRole('button', { name: 'Back' }).query()).toBeNull();
  expect(await findAccessibilityFaults(tooltip.element())).toEqual([]);
  await press('Next');
  await shows('Device settings');
  await press('Back');
  await shows('Quick actions');
  expect(await walk()).toEqual([
    'Quick actions',
    'Device settings',
    'Camera settings',
    'Microphone and speakers',
    'Account menu',
    'Connection profiles',
    'Join the conference',
    'Start a quick conference',
    'Create a conference',
    'Call history',
    'My conferences',
    'Dial pad',
  ]);
  expect(onEnterBehind).not.toHaveBeenCalled();

  // Bound before the spy is set, so the two frames that the test itself waits for are not
  // recorded. They give a loop left over from the tour time to ask for another frame, and an empty
  // list of calls shows that there is none.
  const nextFrame = requestAnimationFrame.bind(window);
  const frames = vi.spyOn(window, 'requestAnimationFrame');
  await new Promise((resolve) => nextFrame(() => nextFrame(resolve)));
  expect([title(), frames.mock.calls]).toEqual([undefined, []]);
  frames.mockRestore();
});

test('help that is chosen by key has the focus, so that Enter leads on and opens nothing behind', async () => {
  const { show } = await startCallPage({ signedInAs: 'anna', isFirstStart: true });
  show();
  // Once loaded, the tour comes while the menu still closes.
  await shows('Quick actions');
  // Ends the tour of the first start, so the step that appears later can only come from the choice
  // in the menu.
  await userEvent.keyboard('{Escape}');
  await expect.poll(title).toBeUndefined();
  const opener = page.getByRole('button', { name: 'Account menu' });
  (opener.element() as HTMLElement).focus();
  await userEvent.keyboard(' ');
  await expect.element(opener).not.toHaveFocus(); // the menu takes it in the next frame
  await userEvent.keyboard('{End} ');
  await shows('Quick actions');
  await expect.element(tooltip.getByRole('button', { name: 'Next' })).toHaveFocus();
});

test('a guest who clicks "Log in" is led to the form, and Escape ends the tour under an open menu too', async () => {
  const { show } = await startTestPage({
    stored: IN_WORKSPACE,
    shellApi: { getFeatureTourReleases: async () => ['authorizeButton', 'accountMenu'] },
  });
  show();
  await shows('Log in');
  await page.getByRole('button', { name: /^Log in/ }).click();
  // The step of the form is also titled "Log in", so the title can't show that the click led on.
  // The Back button can, as a first step has none.
  await expect.element(tooltip.getByRole('button', { name: 'Back' })).toBeVisible();
  const address = page.getByRole('complementary').getByLabelText('Server address');
  // The form's step doesn't set `blockTargetInteraction`, so the field has to take clicks and
  // typing while the tour is on.
  await address.click();
  await userEvent.keyboard('{Control>}a{/Control}example.org');
  await expect.element(address).toHaveValue('example.org');
  await press('Next');
  await shows('Account menu');
  await userEvent.keyboard('{Escape}');
  await expect.poll(title).toBeUndefined();
  // The releases above name two steps only; a full tour starts with the first step of the table
  // regardless of them.
  startFullTour();
  await shows('Quick actions');
});

test('the tour waits for the first setup and a name, and then shows what a guest has', async () => {
  const { root, show } = await startTestPage({ isFirstStart: true });
  show();
  const setup = page.getByRole('dialog', { name: 'Connection setup' });
  await expect.element(setup).toBeVisible();
  expect(title()).toBeUndefined();
  await root.appSettingsCommands.setWorkspaceMode();
  await expect.element(setup).not.toBeInTheDocument();
  await page.getByRole('dialog').getByRole('textbox').fill('Gus');
  // The name is typed but not confirmed yet, and the setup alone being over doesn't start the
  // tour.
  expect(title()).toBeUndefined();
  await page.getByRole('button', { name: 'Next', exact: true }).click();
  await shows('Quick actions');
  const titles = await walk();
  expect(titles).toEqual(expect.arrayContaining(['Camera settings', 'Log in', 'Account menu', 'Dial pad']));
  // Anna gets this step in the first test. A guest has no such element, so the step is passed over
  // without ending the tour.
  expect(titles).not.toContain('My conferences');
});

test('news of the devices waits until the setup and the tour are over', async () => {
  const { root, show } = await startTestPage({ isFirstStart: true });
  // Both notices are in the store before the page is shown. Their absence later on therefore means
  // that they are held back, not that they are late.
  await when(() => root.notificationsStore.shownByType.info.length === 2);
  const news = page.getByRole('status').filter({ hasText: 'is currently selected' });
  show();
  await expect.element(page.getByRole('dialog', { name: 'Connection setup' })).toBeVisible();
  expect(news.query()).toBeNull();
  root.connectionSettingsStore.setDisplayName('Gus');
  await root.appSettingsCommands.setWorkspaceMode();
  await shows('Quick actions');
  expect(news.query()).toBeNull();
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => news.elements().length).toBe(2);
});

test('the tour loses no step while a sign-in stands in the place of the home screen', async () => {
  const { show } = await startTestPage({
    isFirstStart: true,
    // The wrong password makes the stored sign-in fail, so the page starts with a sign-in where
    // the home screen would be.
    stored: (server) => ({
      ...IN_WORKSPACE,
      ...storeProfiles('Anna', { ...practiceProfile(server, 'anna'), enteredPassword: 'mistyped' }),
    }),
  });
  show();
  await page.getByRole('button', { name: 'Authorize', exact: true }).click();
  await page.getByLabelText('Password', { exact: true }).fill('practice');
  // The elements of the first steps are missing here. Were their time to run on, the tour would
  // later begin with some step other than "Quick actions".
  expect(title()).toBeUndefined();
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await shows('Quick actions');
});

/** The client's own tour has the steps of a call switched off, so a second one stands beside it. */
async function startWithCallSteps(signedInAs: 'anna' | 'ben') {
  const testPage = await startCallPage({ signedInAs });
  const { root, show } = testPage;
  // No release names a step for this tour, so the tests start it by `startFullTour`, which reaches
  // it through `onFullTourRequested`.
  show(
    <>
      <root.Screens />
      <FeatureTour
        isInCallTourEnabled
        {...{ beforeCallStepDefinitions, inCallStepDefinitions, blockingContentTestIds, onFullTourRequested }}
        actionsOrchestrator={root.actionsOrchestrator}
        actionsPriority={2}
        notificator={root.notificator}
        hasCallActive={root.hasActiveCallOrStream}
        hasAvailableConferenceEditor={() => true}
        getAppVersionRange={() => ({})}
        getFeatureTourReleases={async () => []}
        waitForScreens={async () => {}}
        onLoadError={console.error}
      />
    </>,
  );
  return testPage;
}

test('the steps of a call find their elements', async () => {
  const { root } = await startWithCallSteps('anna');
  await placeCall(root, '3001');
  // The controls of a call don't all come at once, and a step without its element is passed over.
  // Waiting for these three first keeps the list below complete.
  await expect.element(page.getByRole('button', { name: 'Chat' })).toBeVisible();
  await expect.element(page.getByTestId(TOUR_TEST_IDS.reactions.button.user)).toBeEnabled();
  await expect.element(page.getByTestId(TOUR_TEST_IDS.wordRequest.requestButton)).toBeVisible();
  startFullTour();
  expect(await walk()).toEqual([
    'Microphone',
    'Camera',
    'Reactions',
    'Word request',
    'Whiteboard',
    'Screen sharing',
    'Participants',
    'Chat',
    'Recording',
    'Layout',
    'Conference settings',
    'Conference link',
  ]);
});

test('the steps of a waiting room and of a broadcast find their elements', async () => {
  const { root, server } = await startWithCallSteps('ben');
  await root.callToServerByNumber(server.host);
  await expect.element(page.getByTestId(TOUR_TEST_IDS.dialing.userPinInput)).toBeVisible();
  // Leaves the waiting room's screen, so the step has to bring the PIN input back through its
  // navigation item.
  root.navigation.toHome();
  startFullTour();
  await shows('PIN code');
  await press('Skip');
  await hangUp(root);

  await page.getByTestId(TOUR_TEST_IDS.layout.navigationItem(routes.STREAMS_ROUTE.id)).click();
  await page.getByRole('button', { name: 'Town hall' }).click();
  await expect.element(page.getByTestId(TOUR_TEST_IDS.streams.playbackControls)).toBeVisible();
  startFullTour();
  expect(await walk()).toContain('Broadcast playback');
});

test('a step waits for work that a slow computer spreads over many frames', async () => {
  const { port1, port2 } = new MessageChannel();
  // A hundred pieces of 5 ms make at least 500 ms of work. By the clock alone, 150 ms would be
  // over with about 70 pieces left. The countdown takes off 1000 / 60 ms a frame at most and so
  // needs nine frames or more, each followed by a wait for an idle page.
  let pieces = 100;
  port1.addEventListener('message', () => {
    for (const end = performance.now() + 5; performance.now() < end;);
    pieces -= 1;
    if (pieces > 0) port2.postMessage(undefined);
  });
  port1.start();
  port2.postMessage(undefined);
  await new Promise<void>((resolve) => startCountdown(150, resolve));
  expect(pieces).toBe(0);
});
