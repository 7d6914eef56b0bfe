import { FakePlatform } from '@pelora/desktop/fake';
import { expect, onTestFinished, test, vi } from 'vitest';

import { guardPage } from './guardPage';
import { manageCookies } from './manageCookies';
import { resolveOpenAllowedExternalURL } from './openAllowedExternalURL';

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
  page.emit('will-navigate', { prevent }, 'https://client.example/www.example.org/x');
  page.emit('will-navigate', { prevent }, 'https://client.example/index.html?x');
  expect(prevent).toHaveBeenCalledTimes(3);
  page.emit('open-window', 'https://example.org/');
  expect(openExternalURL.mock.calls).toEqual([['https://example.org/']]);
});

test('a page that has crashed comes back, once a minute at most, unless it is back already or the client ends', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { platform, page, log } = open();
  let isEnding = false;
  guardPage({ window: platform.window, startUrl: '', openExternalURL: vi.fn(), isEnding: () => isEnding, log });
  const crash = () => page.emit('process-gone', { reason: 'crashed' });
  const countReloads = (after: number) => {
    vi.advanceTimersByTime(after);
    return platform.callsOf('page.reload').length;
  };
  crash();
  expect(countReloads(0)).toBe(1);
  crash();
  expect([countReloads(59_999), countReloads(1)]).toEqual([1, 2]);
  crash();
  page.emit('start-loading');
  expect(countReloads(60_000)).toBe(2);
  isEnding = true;
  crash();
  expect(countReloads(60_000)).toBe(2);
});

const NAME = 'https://conf.example:8443/api/messages/display_name';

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
  const copy = {
    url: 'https://conf.example:8443/api',
    name: 'PHPSESSID',
    value,
    sameSite: 'no_restriction',
    secure: true,
  };
  expect(platform.callsOf('session.setCookie')).toEqual(value ? [[copy]] : []);
});
