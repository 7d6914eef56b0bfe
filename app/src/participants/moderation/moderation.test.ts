import type { ParticipantRecord } from '@pelora/vcs-api';
import { expect, onTestFinished, test, vi } from 'vitest';

import { createParticipantsStore } from '../list/createParticipantsStore';
import { GONE, GUEST, listOf, person } from '../testRecords';
import { createParticipantsModerationModule } from './createParticipantsModerationModule';
import * as menus from './menus';
import { numbersOf } from './ModerationParticipantsList';
import { ParticipantsPanelPresenter } from './ParticipantsPanelPresenter';
import { createModerationTabCoreApi, type ModerationTabServerApi } from './ports';

/**
 * `source` lets a test replace the list later, and `sent` collects the commands in the order in
 * which they were given.
 */
function setUp(...people: ParticipantRecord[]) {
  const source = createParticipantsStore();
  // The list is set before the module exists. The subscriptions of the core api tell at once, so
  // the module starts out with these people.
  source.setParticipants(listOf(...people));
  const sent: string[] = [];
  // Any property read from this object is a function that notes its own name and its numbers, so
  // no command has to be listed here. An array turns into text with commas: `enableMicrophoneAll`
  // with a and b becomes "enableMicrophoneAll a,b".
  const serverApi = new Proxy({} as ModerationTabServerApi, {
    get: (_, name: string) => (numbers: string[]) => sent.push(`${name} ${String(numbers)}`),
  });
  const coreApi = createModerationTabCoreApi({
    getParticipants: source.getAllParticipants,
    getPurgatoryParticipants: source.getPurgatoryParticipants,
    // With a stream on, "moveToStream" can show up in the expected menus.
    hasEnabledStream: () => true,
    hasAvailableOpenRemoteBrowser: () => false,
    // Captions can't be changed here, so no expected menu holds "editParticipantCaption".
    hasAvailableChangeWatermark: () => false,
    openRemoteBrowser: vi.fn(),
    openChangeWatermark: vi.fn(),
  });
  const store = createParticipantsModerationModule({ coreApi, serverApi });
  // Runs whether the test passed or failed, so no module outlives its test.
  onTestFinished(store.destroy);
  return { source, sent, moderation: new ParticipantsPanelPresenter({ store, coreApi }).getPropsView() };
}

/**
 * These names complete `get…Group` below. The group of recent speakers is left out, because
 * somebody can be in it and in Online at once.
 */
const GROUPS = ['RequestedWord', 'Moderators', 'Online', 'Surfo', 'Spectators', 'Offline'] as const;
const MODERATOR = { isModerator: true };

// Each row gives the name of the case, the changes to an ordinary record, the single group
// expected, and the menu as message ids: a space between entries, a bar between sections.
test.each<[string, Partial<ParticipantRecord>, string, string]>([
  [
    'a participant',
    {},
    'Online',
    'enableModerationRights | moveToStream hideFromLayout makeSpectator | disconnectParticipant removeParticipant',
  ],
  ['a guest', GUEST, 'Online', 'hideFromLayout makeSpectator | disconnectParticipant'],
  [
    'a mobile client',
    { clientType: 'mobile', showOnMosaicStatus: 'hidden' },
    'Online',
    'enableModerationRights | showInLayout makeSpectator | disconnectParticipant removeParticipant',
  ],
  ['a spectator', { ...GUEST, isSpectator: true }, 'Spectators', 'makeParticipant | disconnectParticipant'],
  [
    'a remote browser',
    { type: 'Surfo', isRegistered: false },
    'Surfo',
    'hideFromLayout | disconnectParticipant removeParticipant',
  ],
  [
    'the last moderator, with a hand up',
    { ...MODERATOR, type: 'SIP', isRequestedWord: true },
    'RequestedWord',
    'confirmWordRequest rejectWordRequest | hideFromLayout | disconnectParticipant removeParticipant',
  ],
  [
    'an absent moderator',
    { ...MODERATOR, ...GONE },
    'Moderators',
    'disableModerationRights | hideFromLayout | removeParticipant',
  ],
  [
    'somebody of whom the server leaves out a flag',
    { isRequestedWord: null as unknown as boolean },
    'Online',
    'enableModerationRights | moveToStream hideFromLayout makeSpectator | disconnectParticipant removeParticipant',
  ],
  [
    'a telephone from outside',
    { type: 'SIP', isRegistered: false },
    'Online',
    'enableModerationRights | hideFromLayout | disconnectParticipant removeParticipant',
  ],
  ['somebody who left', GONE, 'Offline', 'enableModerationRights | hideFromLayout | removeParticipant'],
])('%s is in one group, with a fitting menu', (_, changes, group, menu) => {
  // The second person matters because some entries depend on counts over the whole conference.
  const { moderation } = setUp(person('x', changes), person('other'));
  const found = GROUPS.flatMap((name) =>
    moderation[`get${name}Group`]()
      .filter(({ number }) => number === 'x')
      .map((participant) => {
        const sections = menus.createParticipantMenu(participant, moderation);
        return [name, sections.map((entries) => entries.map(({ message }) => message.id).join(' ')).join(' | ')];
      }),
  );
  // All the groups were searched, so equality with one pair also proves that x is in no second
  // group.
  expect(found).toEqual([[group, menu]]);
});

test('group commands spare the lead and the lecturer; those for the speakers reach only who is shown', () => {
  const loud = { volume: 50 };
  const { moderation, sent } = setUp(
    person('lead', { isLead: true, ...loud }),
    person('lecturer', { isLecturer: true, volume: 5 }),
    person('a', loud),
    person('b', loud),
    person('left', GONE),
    person('barred', { ...GONE, isAllowCall: false }),
  );
  // Stands for a screen with two rows. They are lead and a, so b, though just as loud, gets none
  // of the commands for the speakers.
  const shown = moderation.getRecentlySpokeGroup().slice(0, 2);
  // Clicks each entry in menu order, which fixes the order of the lines in `sent`.
  for (const menu of [menus.OnlineGroupMenu, menus.RecentlySpokeGroupMenu, menus.OfflineGroupMenu])
    for (const { onClick } of menu(moderation, shown).flat()) onClick();
  // Turning microphones on reaches all four who are online. Muting and moving leave out lead and
  // lecturer, and the call leaves out barred, who may not be called.
  expect(sent).toEqual([
    'enableMicrophoneAll lead,lecturer,a,b',
    'disableMicrophoneAll a,b',
    'moveToSpectatorsAll a,b',
    'enableMicrophoneAll lead,a',
    'disableMicrophoneAll a',
    'moveToSpectatorsAll a',
    'callAll left',
  ]);
});

// The second list takes the loudness from b, who still counts as a recent speaker. The third puts
// a newcomer first and swaps the others, yet the panel keeps a before b and adds the newcomer at
// the end.
test("a join changes neither the panel's order nor who has just spoken", () => {
  const { source, moderation } = setUp(person('a', { volume: 5 }), person('b', { volume: 50 }));
  source.setParticipants(listOf(person('a', { volume: 5 }), person('b')));
  source.setParticipants(listOf(person('new'), person('b'), person('a', { volume: 5 })));
  expect(numbersOf(moderation.getOnlineGroup())).toEqual(['a', 'b', 'new']);
  expect(numbersOf(moderation.getRecentlySpokeGroup())).toEqual(['b']);
});
