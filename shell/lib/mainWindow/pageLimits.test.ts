/*
 * Runs the limits placed on the client's page against a fake platform: which addresses open
 * outside, where the page may navigate, how it returns after a crash and which cookie is copied.
 * Each test builds its own platform through one helper, emits page events or responses as the
 * platform would, then reads the calls that the fake recorded. The crash test also replaces the
 * clock, so its pauses pass without real waiting.
 */
import { FakePlatform } from '@pelora/desktop/fake';
import { expect, onTestFinished, test, vi } from 'vitest';

import { guardPage } from './guardPage';
import { manageCookies } from './manageCookies';
import { resolveOpenAllowedExternalURL } from './openAllowedExternalURL';

/**
 * The three log levels write into the same array, so a test sees the messages but not their level.
 */
function open() {
  const platform = new FakePlatform();
  const { page } = platform.createWindow({ title: '', width: 1, height: 1, page: {} });
  const lines: string[] = [];
  const write = (line: string) => void lines.push(line);
  return { platform, page, lines, log: { info: write, warn: write, error: write } };
}

test.each([
  ['https://example.org/', true],
  ['http://example.org/', true],
  ['mailto:ann@example.org', true],
  ['pelora://7001', true],
  ['file:///etc/passwd', false],
  ['ftp://example.org/', false],
  ['no address', false],
  [undefined, false],
])('%s opens outside the client: %s', (url, isOpened) => {
  const { platform, log } = open();
  const openExternal = (address: string) => platform.openExternal(address);
  resolveOpenAllowedExternalURL({ openExternal, protocol: 'Pelora', log })(url);
  expect(platform.callsOf('openExternal')).toEqual(isOpened ? [[url]] : []);
});

test('the page stays where it belongs, and its new windows open elsewhere', () => {
  const { platform, page, lines, log } = open();
  const openExternalURL = vi.fn();
  const startUrl = 'https://client.example/index.html';
  guardPage({ window: platform.window, startUrl, openExternalURL, isEnding: () => false, log });
  const prevent = vi.fn();
  page.emit('will-navigate', { prevent }, 'https://client.example/index.html#/calls');
  expect(prevent).not.toHaveBeenCalled();
  page.emit('will-navigate', { prevent }, 'https://example.org/');
  expect([prevent.mock.calls.length, lines]).toEqual([1, ['blocked navigation outside the application']]);
  // Being of the page's own origin is not enough: another path is refused, and so is the start
  // path with a query. With the foreign address above that makes three refusals.
  page.emit('will-navigate', { prevent }, 'https://client.example/www.example.org/x');
  page.emit('will-navigate', { prevent }, 'https://client.example/index.html?x');
  expect(prevent).toHaveBeenCalledTimes(3);
  page.emit('open-window', 'https://example.org/');
  expect(openExternalURL.mock.calls).toEqual([['https://example.org/']]);
});

test('a page that has crashed comes back, ever later while it crashes again, and at once when the user wants it', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { platform, page, log } = open();
  let isEnding = false;
  const window = platform.window;
  const guard = guardPage({ window, startUrl: '', openExternalURL: vi.fn(), isEnding: () => isEnding, log });
  const countReloads = () => platform.callsOf('page.reload').length;
  /** How long it stays away, in ms. */
  const crash = () => {
    const [before, start] = [countReloads(), Date.now()];
    page.emit('process-gone', { reason: 'crashed' });
    // Jumps from timer to timer until the page reloads. The second condition ends the loop when
    // the timer fires without a reload, as it does once the client is quitting.
    while (countReloads() === before && vi.getTimerCount() > 0) vi.advanceTimersToNextTimer();
    return Date.now() - start;
  };
  // The first three pauses come from the table, and later crashes find no entry there and get the
  // longest pause.
  expect([crash(), crash(), crash(), crash(), crash()]).toEqual([0, 1000, 10_000, 60_000, 60_000]);
  // A full minute since the last reload sets the count back to zero, so the pauses begin again at
  // 0.
  vi.advanceTimersByTime(60_000);
  expect([crash(), crash()]).toEqual([0, 1000]);

  const before = countReloads();
  guard.hurry(); // nothing is wrong with it
  // This is the third crash of the new series, so without the hurry it would wait 10 seconds.
  page.emit('process-gone', { reason: 'crashed' });
  guard.hurry();
  expect([countReloads(), vi.getTimerCount()]).toEqual([before + 1, 0]);
  page.emit('process-gone', { reason: 'crashed' });
  // A load that has begun by other means cancels the planned return, so no second reload follows.
  page.emit('start-loading'); // the user has pressed the browser's button
  expect(vi.getTimerCount()).toBe(0);
  isEnding = true;
  // The timer still fires here, but the return stops before the reload because the client is
  // ending.
  crash();
  expect(countReloads()).toBe(before + 1);
});

const NAME = 'https://conf.example:8443/api/messages/display_name';

// The value "a=b" shows that a cookie is split at its first equals sign only. The other rows copy
// nothing: a different cookie name, a different method, a longer path and plain http.
test.each([
  ['GET', NAME, 'PHPSESSID=a=b; path=/; HttpOnly', 'a=b'],
  ['GET', NAME, 'other=1; path=/', undefined],
  ['POST', NAME, 'PHPSESSID=a', undefined],
  ['GET', `${NAME}/more`, 'PHPSESSID=a', undefined],
  ['GET', NAME.replace('https', 'http'), 'PHPSESSID=a', undefined],
])('%s %s with the cookie "%s" copies %s', (method, url, cookie, value) => {
  const { platform, page, log } = open();
  manageCookies({ session: page.session, log });
  page.session.receiveResponse({ method, url, setCookies: [cookie] });
  // Just the display name path is cut from the address, so the port and the "/api" prefix stay.
  const copy = {
    url: 'https://conf.example:8443/api',
    name: 'PHPSESSID',
    value,
    sameSite: 'no_restriction',
    secure: true,
  };
  expect(platform.callsOf('session.setCookie')).toEqual(value ? [[copy]] : []);
});
