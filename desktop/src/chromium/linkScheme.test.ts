import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { expect, onTestFinished, test, vi } from 'vitest';

import { describeDesktopEntry, passLinksOn, registerLinkScheme } from './linkScheme';

/** What a desktop makes of a value, and of its command line: the entry's escapes first, then the quotes. */
function readCommand(entry: string): string[] {
  // Two escape layers come off in reverse order: `d\e` is written as `d\\\\e`, becomes `d\\e` here
  // and `d\e` once the quotes' escapes go. Without an Exec line the result is an empty list.
  const value = /^Exec=(.*)$/m.exec(entry)?.[1]?.replaceAll('\\\\', '\\') ?? '';
  // Finds quoted arguments only, so the bare `%u` drops out, and a command without quotes would
  // give nothing.
  const quoted = [...value.matchAll(/"((?:\\.|[^"\\])*)"/g)].map(([, text = '']) => text);
  return quoted.map((text) => text.replace(/\\(.)/g, '$1').replaceAll('%%', '%'));
}

test('a path with every special sign reaches the program as it is', () => {
  const command = ['/opt/my node/bin/node', '/home/a"b$c`d\\e%f/client.mjs'];
  const entry = describeDesktopEntry({ name: 'Client', command, windowClass: 'Client', scheme: 'pelora' });
  expect(readCommand(entry)).toEqual(command);
  expect(entry).toMatch(/ %u$/m);
  expect(entry).toContain('\nMimeType=x-scheme-handler/pelora;\n');
});

test('where nothing needs quotes there are none, for openers that know no quotes', () => {
  const command = ['/usr/bin/node', '/home/a/dist/shell/main.mjs', '--practice'];
  const entry = describeDesktopEntry({ name: 'Client', command, windowClass: 'Client', scheme: 'pelora' });
  expect(entry).toContain('\nExec=/usr/bin/node /home/a/dist/shell/main.mjs --practice %u\n');
});

test('the entry follows the client that was started last, and takes the links from another program only once', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'entries-'));
  onTestFinished(() => {
    vi.unstubAllEnvs();
    rmSync(folder, { recursive: true });
  });
  // `>>` appends, so a second call would show as a second line in `taken`. The mode makes the
  // script executable.
  writeFileSync(join(folder, 'xdg-mime'), `#!/bin/sh\necho "$@" >>'${folder}/taken'\n`, { mode: 0o700 });
  // The folder comes first, so this script is found before an installed `xdg-mime`.
  vi.stubEnv('PATH', `${folder}:${process.env.PATH}`);
  const by = (...command: string[]) => ({ name: 'My client', command, windowClass: 'Client', scheme: 'pelora' });
  const readExec = () =>
    /^Exec=(.*) %u$/m.exec(readFileSync(join(folder, 'applications/my-client.desktop'), 'utf8'))?.[1];

  await registerLinkScheme(by('client', '--practice'), folder);
  expect(readExec()).toBe('client --practice');
  passLinksOn(by('client', '--practice'), by('client'), folder);
  expect(readExec()).toBe('client');

  // The file exists by now with other content, so it is rewritten without another `xdg-mime` call.
  await registerLinkScheme(by('client', '--practice'), folder);
  await registerLinkScheme(by('newer-client'), folder);
  // The entry now names `newer-client`, which is not the ending client's text, so it must stay.
  passLinksOn(by('client', '--practice'), by('client'), folder);
  expect(readExec()).toBe('newer-client');
  expect(readFileSync(join(folder, 'taken'), 'utf8')).toBe('default my-client.desktop x-scheme-handler/pelora\n');
});
