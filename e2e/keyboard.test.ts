/*
 * Takes anna from the sign-in form through two calls by key presses alone. `Typist` moves and
 * checks the focus, while `Person` checks what the client shows. Text goes to whatever has the
 * focus, so each typing is preceded by a step that brings the focus to its field or waits for it
 * there.
 */
import type { Locator, Page } from 'playwright-core';
import { onTestFinished, test } from 'vitest';

import { Person, startClient, startServer } from './src';
import { declineOffersToInvite } from './src/people';

/** More than any screen has: whoever hasn't arrived by then has been everywhere. */
const MAX_STOPS = 150;

/** Somebody without a mouse. */
class Typist {
  /**
   * The selector is evaluated at each use, so this one locator follows the focus around.
   */
  readonly #focused: Locator;

  constructor(private readonly page: Page) {
    this.#focused = page.locator(':focus');
  }

  /** The focus comes there by itself. */
  async isAt(control: Locator): Promise<void> {
    // The intersection matches only when the control itself has the focus, and the wait fails the
    // test if that doesn't happen in time.
    await control.and(this.#focused).waitFor();
  }

  /**
   * The focus is checked before each key press, so a control that already has it costs none, and
   * one that is two stops away costs two. `count` doesn't wait, therefore the control must be
   * visible before the loop starts.
   */
  async goesTo(control: Locator, key: 'Tab' | 'Shift+Tab' = 'Tab'): Promise<void> {
    await control.waitFor();
    for (let stops = 0; stops < MAX_STOPS; stops += 1) {
      if ((await control.and(this.#focused).count()) > 0) return;
      await this.page.keyboard.press(key);
    }
    // Without this limit an unreachable control would keep the focus circling until the test times
    // out, and the message wouldn't name it.
    throw new Error(`The keyboard doesn't reach ${String(control)}`);
  }

  async presses(control: Locator, way?: 'Shift+Tab'): Promise<void> {
    await this.goesTo(control, way);
    await this.page.keyboard.press('Enter');
  }

  async enters(text: string): Promise<void> {
    await this.page.keyboard.type(text);
    await this.page.keyboard.press('Enter');
  }
}

test('anna signs in, joins, chats, hangs up and calls again without a mouse', { timeout: 400_000 }, async () => {
  const client = await startClient(await startServer());
  onTestFinished(client.stop);
  const anna = new Person(client);
  const { page } = client;
  const keys = new Typist(page);
  const joinButton = anna.button(/^Join the conference/);
  const message = page.getByPlaceholder('Your message...');
  await page.evaluate(declineOffersToInvite);

  await keys.isAt(page.getByLabel('Display name', { exact: true }));
  await page.keyboard.type('Anna Berg');
  await keys.goesTo(page.getByRole('checkbox', { name: 'Sign in' }));
  await page.keyboard.press('Space');
  await keys.goesTo(page.getByLabel('Number / Login', { exact: true }));
  await page.keyboard.type('anna');
  await keys.goesTo(page.getByLabel('Password', { exact: true }));
  await keys.enters('practice');
  await anna.isRegistered();

  await keys.presses(joinButton);
  // The dialog must have taken the focus before the number is typed, or the keys would go to the
  // button behind it.
  await keys.isAt(page.getByRole('dialog').getByRole('textbox'));
  await keys.enters('3001');
  await anna.isInCallWith('3001');
  // One press too many ends nothing.
  await page.keyboard.press('Enter');
  await keys.presses(anna.button(/^Mute my audio/));
  // Muting renames the button. That the renamed one has the focus shows that it wasn't lost in the
  // change.
  await keys.isAt(anna.button(/to unmute audio/));

  await keys.presses(anna.button('Chat'));
  await keys.goesTo(message);
  await keys.enters('Hello');
  await page.getByRole('listitem').filter({ hasText: 'Hello' }).waitFor();
  await keys.isAt(message);

  await keys.presses(anna.button('End the call'));
  await anna.isInNoCall();
  await keys.isAt(anna.dialField);
  // Call history lies before the dial field in the tab order, so she goes backwards.
  await keys.presses(anna.button('Call history'), 'Shift+Tab');
  await keys.presses(page.getByRole('complementary').getByRole('button', { name: /3001/ }));
  await keys.isAt(page.getByRole('dialog'));
  await page.keyboard.press('Enter');
  await anna.isInCallWith('3001');
  // She muted herself in the first call, and the second begins muted as well. Holding Space opens
  // the microphone for as long as the key is down, and releasing it mutes her again.
  await anna.button(/to unmute audio/).waitFor();
  await page.keyboard.down('Space');
  await anna.button(/^Mute my audio/).waitFor();
  await page.keyboard.up('Space');
  await anna.button(/to unmute audio/).waitFor();
});
