/*
 * Checks the command line that browserArguments builds from shared settings and a fresh Switches
 * for each call. No browser starts: the assertions look only at the returned strings.
 */
import { expect, test } from 'vitest';

import { browserArguments, Switches } from './browserArguments';

const settings = {
  origin: 'https://client.pelora',
  profileFolder: '/home/user/browser',
  isHeadless: false,
  isRoot: false,
  hasXServer: true,
  webSecurity: true,
  windowClass: 'Client',
  languages: ['en'],
  size: { width: 1410, height: 850 },
};

test('lists of features add up, other switches count once', () => {
  const switches = new Switches();
  switches.append('enable-features', 'ExposeAllUvcControls');
  switches.append('enable-features', 'Other');
  switches.append('lang', 'en');
  switches.append('lang', 'de');
  // Appended before the host's own value, so this one is replaced: outside LISTS a later append
  // overwrites the earlier.
  switches.append('user-data-dir', '/somewhere/else');
  const parameters = browserArguments(settings, switches);
  // On Linux browserArguments adds a feature of its own after these two, hence a word boundary
  // instead of the end.
  expect(parameters).toContainEqual(expect.stringMatching(/^--enable-features=ExposeAllUvcControls,Other\b/));
  expect(parameters.filter((one) => one.startsWith('--lang'))).toEqual(['--lang=de']);
  expect(parameters.filter((one) => one.startsWith('--user-data-dir'))).toEqual(['--user-data-dir=/home/user/browser']);
});

test('the sandbox is given up for root alone, web security only on request', () => {
  const weak = ['--no-sandbox', '--disable-web-security'];
  // browserArguments writes into the Switches it is given, so a shared one would carry a switch
  // into the next case.
  const weakOf = (changes: Partial<typeof settings>) =>
    browserArguments({ ...settings, ...changes }, new Switches()).filter((one) => weak.includes(one));
  expect([weakOf({}), weakOf({ isRoot: true }), weakOf({ webSecurity: false })]).toEqual([
    [],
    ['--no-sandbox'],
    ['--disable-web-security'],
  ]);
});

test('an ordinary user is spared the warning about our switches, too', () => {
  expect(browserArguments(settings, new Switches())).toContain('--test-type');
});
