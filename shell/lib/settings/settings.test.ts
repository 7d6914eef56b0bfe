/*
 * Exercises the settings store and the client configuration on real files, in a temporary folder
 * that is made anew for each test. What a launch leaves behind is checked by calling the functions
 * again on the same folder; damaged or provided files are written there by hand first. Console
 * output is silenced for the whole run and its record cleared before each test, since some tests
 * read the first logged call. The last test ties the guide in `docs` to the schema, so a new
 * schema member needs a table row there.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { getAppSettings, getClientSettingsConfig, processSubsequentLaunch } from '.';
import { clientSettingsSchema } from './clientSettingsSchema';

let folder: string;
const printed = vi.spyOn(console, 'log').mockImplementation(() => {});
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'settings-'));
  printed.mockClear();
});
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * Strings reach the disk unchanged, which lets a test write broken JSON; other content is
 * serialized.
 */
const write = (name: string, content: unknown) =>
  writeFileSync(join(folder, name), typeof content === 'string' ? content : JSON.stringify(content));
const provide = (content: unknown) => {
  write('ClientSettings', content);
  return getClientSettingsConfig(folder);
};

test('settings last, each under its own name', () => {
  const settings = getAppSettings(folder);
  settings.set('noCheckUpdatesOnStart', true);
  settings.set('windowState.main', { x: 1 });
  settings.set('windowState.other', { x: 2 });
  // Opened anew, as the next launch would do: reading back from `settings` would prove nothing
  // about what outlasts it.
  const next = getAppSettings(folder);
  expect([next.get('noCheckUpdatesOnStart'), next.get('windowState.main'), next.has('windowState.none')]).toEqual([
    true,
    { x: 1 },
    false,
  ]);
});

// JSON that is cut off, JSON that is valid but no object, and an empty file. After each, a new
// value can be read back while the file keeps its old content.
test.each(['{"isSubsequentLaunch": tr', '[1]', ''])('a damaged file (%j) stays as it is', (content) => {
  write('Settings', content);
  const settings = getAppSettings(folder);
  settings.set('a', 1);
  expect([settings.get('a'), readFileSync(join(folder, 'Settings'), 'utf8')]).toEqual([1, content]);
  expect(printed.mock.calls[0]?.[0]).toBe('failed to read store - error:');
});

test('only the very first launch is the first', () => {
  // The calls run in order on one folder: the first finds no file and gives false, the second
  // finds what the first left there.
  expect([1, 2].map(() => processSubsequentLaunch(getAppSettings(folder)))).toEqual([false, true]);
  // The text 'true' instead of the boolean still counts as an earlier launch.
  write('Settings', { isSubsequentLaunch: 'true' });
  expect(processSubsequentLaunch(getAppSettings(folder))).toBe(true);
});

test('a client without provided settings knows only their version, and leaves no file', () => {
  expect(getClientSettingsConfig(folder)).toEqual({ shellCacheVersion: 1 });
  expect(existsSync(join(folder, 'ClientSettings'))).toBe(false);
});

test('provided settings come through whole', () => {
  const values = {
    profile: { serverUrl: { value: 'conf.example', overwriteUserSettings: true } },
    settings: { autoMute: { value: true }, displayName: {} },
    feedURL: ' https://updates.example ',
  };
  // The spaces around `feedURL` stay in `clientSettingsFromShell`, while the separate `feedURL` is
  // trimmed and gets its closing slash. `remark` is accepted but not passed on.
  expect(provide({ values, remark: 'ours' })).toEqual({
    shellCacheVersion: 1,
    clientSettingsFromShell: values,
    feedURL: 'https://updates.example/',
  });
  expect(provide({ values: { feedURL: 'updates' } }).feedURL).toBeUndefined();
});

test('what an invitation leaves out is filled in', () => {
  const body = { optional: { pinText: {} } };
  const { clientSettingsFromShell } = provide({ values: { emailInvitationTemplate: { value: { body } } } });
  expect(clientSettingsFromShell?.emailInvitationTemplate?.value).toEqual({
    subject: expect.stringMatching(/^mailto:/),
    body: {
      value: expect.stringContaining('{conferenceUrl}'),
      optional: { pinText: { textWhenFilled: expect.stringContaining('{pin}'), textWhenEmpty: '.' } },
    },
  });
});

test.each([
  [{ version: 2 }, 'version'],
  [{ values: { settings: { autoMute: { value: true }, unknown: {} } } }, 'values.settings.unknown'],
  [{ values: { settings: { autoMute: { value: 'yes' } } } }, 'values.settings.autoMute.value'],
  [{ values: { profile: { name: { value: 'a', more: 1 } } } }, 'values.profile.name.more'],
  [{ values: { emailInvitationTemplate: { value: {} } } }, 'values.emailInvitationTemplate.value'],
])('%j voids the whole file, and the terminal names %s', (content, member) => {
  // One wrong member is enough: even the valid `autoMute` of the second row and
  // `shellCacheVersion` are absent from the result.
  expect(provide(content)).toEqual({});
  // The quotes on both sides make the whole path count, so a message that names only the parent of
  // the wrong member fails.
  expect(String(printed.mock.calls[0]?.[1])).toContain(`"${member}" `);
});

test('the documented example is taken, and every member has its line there', () => {
  // Relative to the working directory, so the tests have to be started in the folder that holds
  // `docs`.
  const guide = readFileSync('docs/ClientSettings.md', 'utf8');
  // Takes the first JSON block only: the `s` flag lets the dot cross line ends, and the lazy `+?`
  // stops at the nearest closing fence.
  const example = /```json\n(.+?)```/s.exec(guide)?.[1] ?? '';
  expect(provide(example).clientSettingsFromShell).toEqual(JSON.parse(example).values);

  type Branch = { properties: Record<string, Branch> };
  // Members of `profile` and `settings` are documented one by one, as in `settings.autoMute`; the
  // others have a single row under their own name.
  const { profile, settings, ...others } = (clientSettingsSchema.properties.values as Branch).properties;
  const membersOf = (name: string, branch?: Branch) => Object.keys(branch!.properties).map((key) => `${name}.${key}`);
  const members = [...membersOf('profile', profile), ...membersOf('settings', settings), ...Object.keys(others)];
  expect(members.filter((member) => !guide.includes(`| \`${member}\` |`))).toEqual([]);
});
