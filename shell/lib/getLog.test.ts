/*
 * Checks which lines of a window's log reach its page: none until the page has loaded, then the
 * unlabelled informational ones in order. Warnings, labelled lines and those passed `false` reach
 * the output alone.
 */
import { FakePlatform } from '@pelora/desktop/fake';
import { expect, test } from 'vitest';

import { resolveGetLog } from './getLog';

test('the page hears informational lines once it has loaded, in their order', async () => {
  const written: string[] = [];
  const getLog = resolveGetLog('1.0', { write: (_level, text) => written.push(text) });
  const window = new FakePlatform().createWindow({ title: '', width: 1, height: 1, page: {} });
  const log = getLog(window);
  getLog().info('before the window');
  log.info('first');
  log.warn('refused');
  log.info('of the page itself', false);
  log.scope('stats').info('labelled');
  log.info('second');
  const settle = () => new Promise((resolve) => setImmediate(resolve));
  await settle();
  expect(window.page.sent).toEqual([]);

  window.page.emit('finish-load');
  // A second log for the same window needs no new `finish-load`, because `resolveGetLog` remembers
  // the first.
  getLog(window).info('third');
  await settle();
  expect(window.page.sent.map(({ values }) => values)).toEqual([['first'], ['second'], ['third']]);
  // Three lines were sent to the page and four were not.
  expect(written).toHaveLength(7);
});
