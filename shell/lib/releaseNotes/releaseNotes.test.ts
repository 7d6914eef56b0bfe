/*
 * Asks the release notes handlers as the page would, through the IPC of a fake platform, but with
 * real files in a temporary folder. `write` lays out the releases, `askNotes` and `askSteps` put
 * the question. Each question gets a fresh platform and handlers, so the files are all that
 * carries over from one to the next within a test.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';

import { FakePlatform } from '@pelora/desktop/fake';
import { mapToSemanticVersion } from '@pelora/utils';
import { afterEach, beforeEach, expect, test } from 'vitest';

import { createTrustedIpc } from '../createTrustedIpc';
import { defineReleaseNotes } from './defineReleaseNotes';

let basePath: string;
beforeEach(() => {
  basePath = mkdtempSync(join(tmpdir(), 'notes-'));
});
afterEach(() => rmSync(basePath, { recursive: true }));

function write(files: Record<string, string>) {
  for (const [name, text] of Object.entries(files)) {
    mkdirSync(dirname(join(basePath, name)), { recursive: true });
    writeFileSync(join(basePath, name), text);
  }
}

/** The page's question. `range` is like "4.9.0..4.10.0", each end optional. */
function ask(channel: string, range = '..', isPreview?: boolean, folder: string | undefined = basePath) {
  const platform = new FakePlatform();
  const window = platform.createWindow({ title: '', width: 1, height: 1, page: {} });
  const log = { info: () => {}, warn: () => {} };
  const ipc = createTrustedIpc(platform.messages, window, log);
  defineReleaseNotes({ ipc, basePath: folder, applicationName: 'Client', getLocale: () => 'en', log });
  const [from, to] = range.split('..').map((version) => mapToSemanticVersion(version));
  const sender = { page: window.page, isMainFrame: true };
  return platform.messages.request(sender, channel, { from, to, isPreview });
}
const askNotes = (range?: string, isPreview?: boolean) => ask('release-notes-requested', range, isPreview);
const askSteps = (range?: string) => ask('feature-tour-releases-requested', range);

/**
 * Takes the version out of each `## ` line; a `###` heading does not match.
 */
const headingsOf = async (notes: Promise<unknown>) => String(await notes).match(/(?<=^## ).*/gm);

test('the ten newest of a range, by number', async () => {
  const versions = Array.from({ length: 12 }, (_, minor) => `4.${minor}.0`);
  write(Object.fromEntries(versions.map((version) => [`${version}/ru/public.md`, 'Новое'])));
  // Neither a folder that is not named like a version nor a plain file counts as a release.
  write({ 'template/ru/public.md': '', '4.99.0': 'a file' });
  // Of 4.0.0 to 4.11.0 the two oldest drop out, leaving 4.11.0 down to 4.2.0. Sorted as text,
  // 4.9.0 would come first.
  expect(await headingsOf(askNotes())).toEqual(versions.slice(2).toReversed());
  // The lower end is excluded, the upper one included.
  expect(await headingsOf(askNotes('4.8.0..4.10.0'))).toEqual(['4.10.0', '4.9.0']);
  expect(await askNotes('4.11.0..')).toBe('');
});

test('each file falls back to the default language by itself', async () => {
  write({
    '1.0.0/ru/public.md': 'Новое',
    '1.0.0/ru/preview.md': '## Проба\r\n\r\n## тур по новым возможностям \r\n- `a`\r\n',
    '1.0.0/en/public.md': '\n### New\n- all\n## Тур по новым возможностям\n\n- `b`\n### no end\n## More\n',
    '0.9.0/ru/public.md': 'Старое\n',
  });
  // The tour section goes, together with its `### no end` line, and `## More` ends it. Each
  // release is trimmed before two line breaks join them.
  expect(await askNotes()).toBe('## 1.0.0\n\n\n### New\n- all\n## More\n\n## 0.9.0\n\nСтарое');
  // The preview file exists in Russian only and comes along in that language. Its tour heading is
  // recognised despite the small letter, the trailing space and the Windows line breaks.
  expect(await askNotes('0.9.0..', true)).toBe('## 1.0.0\n\n\n### New\n- all\n## More\n\n\n## Проба');
});

test('steps of the feature tour: the newest first and each once', async () => {
  const section = (...lines: string[]) => ['Новое', '', '## Тур по новым возможностям', ...lines].join('\n');
  write({
    '2.0.0/ru/public.md': `${section('- `chat`', '', ' -  `share` ')}\n# Ещё\n- other\n`,
    '1.0.0/ru/public.md': section('- `old`', '- `chat`'),
    '1.5.0/en/public.md': section('- `english`'),
  });
  // `chat` keeps its place from 2.0.0, and 1.5.0 adds nothing, since steps are read from the
  // Russian file.
  expect(await askSteps()).toEqual(['chat', 'share', 'old']);
  expect(await askSteps('1.0.0..2.0.0')).toEqual(['chat', 'share']);

  // Three hashes do not end the section, so this line is taken for an entry and refused.
  write({ '3.0.0/ru/public.md': section('### Звонок') });
  await expect(askSteps()).rejects.toThrow('Invalid feature-tour entry: ### Звонок');
});

test('failures reach the page', async () => {
  await expect(ask('release-notes-requested', '..', false, '')).rejects.toThrow(
    'Release notes are not available for Client',
  );
  // An empty folder with a version for its name is a release, but one without notes.
  mkdirSync(join(basePath, '1.0.0'));
  await expect(askNotes()).rejects.toThrow('No release notes found for version 1.0.0');
});
