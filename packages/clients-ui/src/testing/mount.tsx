import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { onTestFinished } from 'vitest';

import { loadFonts } from './loadFonts';

await loadFonts();

/**
 * Draws `node` in the test's page, with the theme, until the test ends. All effects have run when it returns. Find what
 * it drew with `page.getByRole` of 'vitest/browser', and use it with `userEvent` or the locator's own `click` and `fill`.
 */
export function mount(node: ReactNode) {
  const container = document.body.appendChild(document.createElement('div'));
  const root = createRoot(container);
  const update = (next: ReactNode) => flushSync(() => root.render(next));
  const unmount = () => {
    root.unmount();
    container.remove();
  };
  onTestFinished(unmount);
  update(node);
  return { container, update, unmount };
}
