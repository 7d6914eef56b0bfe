export type Openings = ReturnType<typeof createOpenings>;

/** Opens and closes what the client's own page has. It goes there as text, so it can use nothing from outside. */
export function createOpenings() {
  /** By a selector, or by the last line of a button's text: "=Interface". */
  const find = (step: string) =>
    [...document.querySelectorAll<HTMLElement>(step.startsWith('=') ? '[role="dialog"] button' : step)].find(
      (element) =>
        element.checkVisibility() && (!step.startsWith('=') || element.innerText.split('\n').at(-1) === step.slice(1)),
    );
  const until = async <Found>(search: () => Found, what: string): Promise<NonNullable<Found>> => {
    for (const end = performance.now() + 120_000; performance.now() < end;) {
      const found = search();
      if (found) return found;
      await new Promise((resolve) => setTimeout(resolve, 10));
    }
    throw new Error(`The page has no ${what}: ${document.body.innerText}`);
  };
  /** Resolves when nothing has come or gone for a moment, or after a second: in a call something always changes. */
  const settle = (moment = 50, longest = 1000) =>
    new Promise<void>((resolve) => {
      let rest: ReturnType<typeof setTimeout> | undefined;
      const end = () => {
        watching.disconnect();
        clearTimeout(rest);
        clearTimeout(limit);
        resolve();
      };
      const wait = () => {
        clearTimeout(rest);
        rest = setTimeout(end, moment);
      };
      const limit = setTimeout(end, longest);
      const watching = new MutationObserver(wait);
      watching.observe(document.body, { childList: true, subtree: true });
      wait();
    });
  /** Toasts come and go by themselves, and one may be larger than a menu. */
  const count = () =>
    document.querySelectorAll('aside *, #portals-root :not(.notifications-place, .notifications-place *)').length;

  return {
    /** What is still loading would count as opened, and never close. */
    waitUntilLoaded: () => settle(2000, 30_000),
    /** Opens with a click on each of `steps`, one after another, and closes with `end`: a selector, or else Escape. */
    async repeat(times: number, steps: string[], end?: string) {
      for (let time = 0; time < times; time += 1) {
        const before = count();
        for (const step of steps) {
          const button = await until(() => find(step), step);
          button.focus();
          button.click();
          await until(() => count() > before, `answer to ${step}`);
          await settle();
        }
        // Other parts of the page may have come or gone meanwhile.
        const half = (before + count()) / 2;
        for (let tries = 0; count() > half; tries += 1) {
          if (tries > 100) throw new Error(`${steps.join(', ')} stays open: ${document.body.innerText}`);
          const key = new KeyboardEvent('keydown', { key: 'Escape', code: 'Escape', bubbles: true, cancelable: true });
          if (end) find(end)?.click();
          else (document.activeElement ?? document.body).dispatchEvent(key);
          await settle();
        }
      }
    },
  };
}
