import { expect, test } from 'vitest';

import { describeDesktopEntry } from './linkScheme';

/** What a desktop makes of a value, and of its command line: the entry's escapes first, then the quotes. */
function readCommand(entry: string): string[] {
  const value = /^Exec=(.*)$/m.exec(entry)?.[1]?.replaceAll('\\\\', '\\') ?? '';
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
