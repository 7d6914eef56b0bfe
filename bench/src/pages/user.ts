/**
 * Works a page through its DOM as a person would: it looks for controls by name, clicks them, and
 * waits for what the page then shows. Everything rests on one polling helper, so each step starts
 * only when the one before has become visible. No state is kept between calls. Hanging up waits
 * for the dial field, from which the next call can start.
 */
export type User = ReturnType<typeof createUser>;

/** Works the client's own page. It goes there as text, so it can use nothing from outside. */
export function createUser() {
  // Looks every 4 ms for up to 120 seconds and gives the first truthy result, so a finder may
  // return null, undefined or false for "not yet". The error carries the page's text, to show
  // where it got stuck.
  const until = async <Found>(find: () => Found, what: string): Promise<NonNullable<Found>> => {
    for (const end = performance.now() + 120_000; performance.now() < end;) {
      const found = find();
      if (found) return found;
      await new Promise((resolve) => setTimeout(resolve, 4));
    }
    throw new Error(`The page shows no ${what}: ${document.body.innerText}`);
  };
  // The name must equal one of four texts in full. The last line of the inner text lets a button
  // reading "3", then "Call history", match "Call history". Of several matches the last in the
  // document wins.
  const findButton = (name: string, within = 'body') =>
    [...document.querySelectorAll<HTMLElement>(`${within} button:enabled`)].findLast((button) =>
      [
        button.ariaLabel,
        button.title,
        (button.ariaLabelledByElements?.[0] ?? button).textContent,
        button.innerText.split('\n').at(-1),
      ].includes(name),
    );
  const press = async (name: string) => (await until(() => findButton(name), name)).click();
  const findField = () => document.querySelector<HTMLInputElement>('input[placeholder="Number"]:enabled');
  const findPicture = () => document.querySelector<HTMLVideoElement>('video[data-testid="remoteMediaStream"]');

  return {
    /** Gives the time from the click on the call button to the first picture. */
    async call(number: string) {
      await until(() => document.querySelector('[aria-label="Connected to the server"]'), 'registration');
      if (!findField()) await press('Dial');
      const field = await until(findField, 'dial field');
      // The selection makes the inserted text replace a number left in the field, and not add to
      // it.
      field.select();
      document.execCommand('insertText', false, number);
      const button = await until(() => findButton('Call', 'aside'), 'call button');
      const startedAt = performance.now();
      button.click();
      const picture = await until(findPicture, 'picture');
      // The video element can be there before it has a picture, so the clock runs on until a frame
      // is presented.
      await new Promise((resolve) => picture.requestVideoFrameCallback(resolve));
      return { total: performance.now() - startedAt, gathering: NaN };
    },
    async hangUp() {
      await press('End the call');
      // Both must hold: the picture is gone and the field is back. The field alone could show
      // while the call still stands.
      await until(() => !findPicture() && findField(), 'dial pad');
    },
    /** Opens a panel of the side column, named as in its button's test id. */
    async showPanel(name: string) {
      const item = await until(() => document.querySelector(`[data-testid="navigation-item-${name}"]`), name);
      if (!item.ariaCurrent) (item as HTMLElement).click();
      await until(() => document.querySelector(`[data-testid="${name}-panel"]`), `${name}-panel`);
    },
    async seesEmptyChat() {
      const findPanel = () => document.querySelector<HTMLElement>('[data-testid="user-chat-panel"]');
      // The text area is required too, so a panel that is still being drawn does not count as an
      // empty chat.
      await until(
        () => findPanel()?.querySelector('textarea') && !findPanel()?.innerText.includes('Message '),
        'empty chat',
      );
    },
    async clearHistory() {
      await press('Call history');
      (await until(() => findButton('Actions', 'aside'), 'actions')).click();
      await press('Clear history');
      await press('Yes');
      await until(findField, 'dial pad');
    },
  };
}
