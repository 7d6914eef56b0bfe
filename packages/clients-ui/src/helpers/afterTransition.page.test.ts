/*
 * Checks that afterTransition calls back once a transition has finished, although getAnimations
 * goes on listing it.
 */
import { expect, onTestFinished, test, vi } from 'vitest';

import { afterTransition } from './withTransition';

test('a transition that is still listed after its end is at rest, and does not freeze the page', async () => {
  const element = document.body.appendChild(document.createElement('p'));
  onTestFinished(() => element.remove());
  element.style.cssText = 'opacity: 0; transition: opacity 60s';
  // Asking for the animations makes the browser settle on opacity 0 first; otherwise only the
  // final 1 might ever be computed, and no transition would start.
  element.getAnimations();
  element.style.opacity = '1';
  const listed = element.getAnimations();
  // The browser would list it for ever. This gives up, so that the test can fail.
  let looks = 0;
  vi.spyOn(element, 'getAnimations').mockImplementation(() => (++looks < 100 ? listed : []));

  const atRest = new Promise<void>((resolve) => void afterTransition(element, 'opacity', resolve));
  expect(listed).toHaveLength(1);
  listed[0]?.finish();
  await atRest;
  // Far from the 100 looks after which the list turns empty, so it was the finished state that
  // ended the wait.
  expect(looks).toBe(2);
});
