/*
 * Checks in a browser page that a handler set through `withNextActionPriority` gets Escape first,
 * and that closing it gives the key back.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';

import { startTestPage } from '../testing';
import { ACTIONS_PRIORITY, withNextActionPriority } from './keyboardPriority';

test('a dialog over the others gets Escape before all of them, until it closes', async () => {
  const { actionsOrchestrator } = (await startTestPage()).root;
  const heard: string[] = [];
  const below = () => heard.push('below');
  const options = { priority: ACTIONS_PRIORITY.featureTour };
  actionsOrchestrator.setEscapeNextAction(below, options);
  const close = withNextActionPriority(actionsOrchestrator).setEscapeNextAction(() => heard.push('above'));
  // Though set last, this one waits with priority 2, while the dialog took the highest plus one.
  actionsOrchestrator.setEscapeNextAction(below, options);

  await userEvent.keyboard('{Escape}');
  close();
  await userEvent.keyboard('{Escape}');
  expect(heard).toEqual(['above', 'below']);
});
