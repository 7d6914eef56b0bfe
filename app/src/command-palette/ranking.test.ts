/*
 * Checks ranking, grouping and the shortcut as tables of input and expected output. Sections are
 * flattened into text such as "Settings[Calls,Keys] [History]", where a bracket without a name is
 * a section without a heading, so order, grouping and headings are compared at once.
 */
import { expect, test } from 'vitest';

import type { Command } from './contracts';
import { groupRankedCommands, rankCommands } from './ranking';
import { isPaletteShortcut } from './shortcut';

const command = (label: string, group: string, more?: Partial<Command>): Command => ({
  id: label,
  label,
  group,
  available: true,
  run() {},
  ...more,
});

/**
 * For "video", Camera has it as a whole alias (rank 1), Join only within "video call" (rank 2),
 * and Video is unavailable. Each is alone in its section, so both lose their heading and merge
 * into [Camera,Join].
 */
const commands = [
  command('Join', 'Connect', { aliases: ['video call'] }),
  command('History', 'Navigation', { aliases: ['missed calls'] }),
  command('Camera', 'Settings', { aliases: ['video'], settingLabels: ['Mir\u00ADror view'] }),
  command('Calls', 'Settings'),
  command('Video', 'Settings', { available: false }),
  command('Keys', 'Settings', { aliases: ['calls'] }),
  command('Help', 'Navigation'),
];

test.each([
  ['', '[Join] Navigation[History,Help] Settings[Camera,Calls,Keys]'],
  ['calls', 'Settings[Calls,Keys] [History]'],
  ['video', '[Camera,Join]'],
  [' ＭＩＲＲＯＲ   Cam ', '[Camera]'],
  ['mirror join', ''],
])('the query "%s" lists %s', (query, expected) => {
  const sections = groupRankedCommands(rankCommands(commands, query, 'en'));
  expect(sections.map(({ group = '', commands }) => `${group}[${commands.map(({ id }) => id).join()}]`).join(' ')).toBe(
    expected,
  );
});

test.each([
  [{ ctrlKey: true }, [true, false]],
  [{ metaKey: true }, [false, true]],
  [{ ctrlKey: true, metaKey: true }, [false, false]],
  [{ ctrlKey: true, shiftKey: true }, [false, false]],
  [{ ctrlKey: true, altKey: true }, [false, false]],
  [{ ctrlKey: true, defaultPrevented: true }, [false, false]],
])('K with %o is the shortcut elsewhere and on macOS: %o', (held, expected) => {
  const none = {
    ctrlKey: false,
    metaKey: false,
    altKey: false,
    shiftKey: false,
    defaultPrevented: false,
  };
  // Tried first as another platform, then as macOS, in the order of the expected pairs.
  expect([false, true].map((isMac) => isPaletteShortcut({ code: 'KeyK', ...none, ...held }, isMac))).toEqual(expected);
});
