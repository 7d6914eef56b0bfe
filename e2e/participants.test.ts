/*
 * Watches one conference from two sides: what a moderator does in her panel must show in a
 * participant's plain list, and the other way round. The small helpers find a group, a row in it
 * and a control in that row afresh at each use, so a person who moves is found by naming the new
 * group. `asAnna` and `asBen` act on the server directly, for steps that the page isn't meant to
 * take. The second test uses the same helpers on guests in a waiting room.
 */
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';

import { actAs, command, followLinkAsGuest, meetIn, type Person, signIn, startServer } from './src';

const LIST = '/api/v1/participants/:conference';
/**
 * Matches the button of the participant's list but not `navigation-item-user-participants`, which
 * opens the moderator's panel. The presence of one or the other tells which kind of list somebody
 * has.
 */
const PLAIN_LIST = /^navigation-item-.*conference-participants$/;
const TAKING_PART = 'Participate in the conference';

/**
 * The title needs to be only the beginning: "Sound origin" finds a group named "Sound origin (2)".
 * It goes into the expression unescaped, so it must not contain special characters.
 */
const groupOf = ({ page }: Person, title: string) =>
  page.getByRole('group', { name: new RegExp(`^${title}.* \\(\\d+\\)$`) });
/**
 * The text may stand anywhere in the row. Ben is mostly looked up as 1002, since his number stays
 * in the row when his caption changes.
 */
const rowOf = (person: Person, group: string, name: string) =>
  groupOf(person, group).getByRole('listitem').filter({ hasText: name });
/**
 * `exact` counts for strings only; Playwright ignores it for a regular expression.
 */
const buttonIn = (place: Locator, name: string | RegExp) => place.getByRole('button', { name, exact: true }).first();
const iconIn = (place: Locator, name: string | RegExp) => place.getByRole('img', { name });
/**
 * Waits for the element to leave the document; being merely hidden doesn't suffice.
 */
const isGone = (what: Locator) => what.waitFor({ state: 'detached' });

const opensPanel = ({ page }: Person) => page.getByTestId('navigation-item-user-participants').click();
const opensList = ({ page }: Person) => page.getByTestId(PLAIN_LIST).click();

/** From the menu of a row or of a group. */
async function choose(place: Locator, entry: string) {
  // The menu's entries are sought in the whole page, as they needn't lie within the row that
  // opened it.
  await buttonIn(place, 'Actions').click();
  await place.page().getByText(entry, { exact: true }).click();
}

test('a moderator runs a conference, and a participant sees each step', async () => {
  const { server, anna, ben } = await meetIn('3001', 'anna', 'ben');
  const asAnna = await actAs(server, 'anna');
  const asBen = await actAs(server, 'ben');
  const benAtAnna = (group = TAKING_PART) => rowOf(anna, group, '1002');
  const readModerators = async () => {
    type Answer = { data: { conference: { settings: { moderators: string[] } } } };
    return (await asAnna<Answer>('GET', 'v1/conference/3001')).data.conference.settings.moderators;
  };

  // Each has a list of their own kind, and the invented microphones make both of them speakers.
  await Promise.all([opensPanel(anna), opensList(ben)]);
  await anna.reads('Participants 5 of 100');
  await rowOf(ben, 'Moderators', 'Anna').waitFor();
  await rowOf(ben, 'Sound origin', 'Anna').waitFor();
  await iconIn(rowOf(ben, TAKING_PART, 'Dora Lind'), 'User`s microphone is muted').waitFor();
  await benAtAnna('Sound origin').waitFor();
  // A participant without moderation rights sees the states as pictures and has nothing to press
  // in this group.
  expect(await groupOf(ben, TAKING_PART).getByRole('button').count()).toBe(0);

  // With her polls held back, anna can know of her commands only from their answers.
  await command(server, 'fail', { path: LIST, method: 'GET', status: 500, account: 'anna' });
  // One poll must have run into the failure before she presses anything, or the changes below
  // could still come from a poll.
  await command(server, 'caught', { path: LIST });
  await buttonIn(benAtAnna(), 'Microphone on').click();
  await buttonIn(benAtAnna(), 'Camera on').click();
  await buttonIn(benAtAnna(), 'The camera is muted on the server').waitFor();
  await iconIn(rowOf(ben, TAKING_PART, '1002'), 'Camera off').waitFor();
  await iconIn(rowOf(ben, TAKING_PART, '1002'), 'Microphone off').waitFor();
  await buttonIn(benAtAnna(), 'The microphone is muted on the server').click();
  await buttonIn(benAtAnna(), 'The camera is muted on the server').click();
  // By default a moderator may open somebody's microphone, but only they themselves their camera.
  await iconIn(rowOf(ben, TAKING_PART, '1002'), 'User`s camera is muted').waitFor();
  await iconIn(rowOf(ben, TAKING_PART, '1002'), 'Microphone on').waitFor();
  await choose(benAtAnna(), 'Hide from layout');
  await iconIn(benAtAnna(), 'Hidden on layout').waitFor();
  await anna.page.keyboard.press('Escape');
  // Her polls go through again from here on, and the steps below need them to learn what others
  // do.
  await command(server, 'lift');

  // The command spares some: the visitor is muted, while the meeting room keeps its microphone on.
  // Beside ben a number from 0 to 13 is expected, which the pattern admits as one digit or as 10
  // to 13.
  await choose(groupOf(anna, TAKING_PART), 'Mute all group participants');
  // Together, since who has gone quiet stays in that group for a few seconds only.
  await Promise.all([
    rowOf(anna, 'Sound origin', '1002')
      .getByText(/^(\d|1[0-3])$/)
      .waitFor(),
    iconIn(rowOf(ben, TAKING_PART, 'Visitor'), 'The microphone is muted on the server').waitFor(),
    iconIn(rowOf(ben, TAKING_PART, 'Meeting room East'), 'Microphone on').waitFor(),
  ]);

  await choose(benAtAnna(), 'Make a spectator');
  await rowOf(ben, 'Spectators', '1002').waitFor();
  // The button stands in the row itself here, where the way to the spectators led through the
  // menu.
  await buttonIn(benAtAnna('Spectators'), 'Make a participant').click();
  await rowOf(ben, TAKING_PART, '1002').waitFor();

  await choose(benAtAnna(), 'Edit participant caption');
  // Both lists must take over the new caption, so it has to be kept by the server and not just
  // shown to anna.
  await anna.page.getByRole('dialog').getByRole('textbox').fill('Ben from Sales');
  await anna.press('Save');
  await rowOf(anna, TAKING_PART, 'Ben from Sales').waitFor();
  await rowOf(ben, TAKING_PART, 'Ben from Sales').waitFor();

  // A raised hand, while anna looks at something else.
  const notice = 'The user Ben from Sales raised his hand';
  // The badge lies beside the button and not in it, so the search starts from the button's parent.
  const badge = anna.page
    .getByTestId('navigation-item-user-participants')
    .locator('..')
    .getByText('1', { exact: true });
  // The panel was open until now, and the same button takes her away from it. "Go to list" in the
  // notice brings her back.
  await opensPanel(anna);
  await asBen('POST', 'v2/conferences/3001/participations');
  await anna.reads(notice);
  await anna.press('Go to list');
  await badge.waitFor();
  await benAtAnna('Raised hand')
    .getByText(/\d\d seconds ago/)
    .waitFor();
  // The hand is raised twice because it can come down in two ways, by giving the floor and by
  // lowering it. After each the group and the badge must both disappear, or the second round would
  // find the leftovers of the first.
  await buttonIn(benAtAnna('Raised hand'), 'Give the floor').click();
  await isGone(groupOf(anna, 'Raised hand'));
  await isGone(badge);
  await asBen('POST', 'v2/conferences/3001/participations');
  await anna.reads(notice);
  await choose(benAtAnna('Raised hand'), 'Lower your hand');
  await isGone(groupOf(anna, 'Raised hand'));
  await isGone(badge);

  // Clara moderates too, though she isn't there.
  await asAnna('PATCH', 'v1/conference/3001', { moderators: ['1001', '1003'] });
  // Ben's new rights reach him during the call: his plain list gives way to the panel, and taking
  // them back reverses this.
  await choose(benAtAnna(), 'Enable moderation rights');
  await ben.reads('Participants (available)');
  await opensPanel(ben);
  await ben.reads('Participants 5 of 100');
  await ben.button('Open mosaic list').waitFor();
  await isGone(ben.page.getByTestId(PLAIN_LIST));
  // Ben is added at the end and later removed alone. Clara's 1003 has to survive both changes,
  // which it wouldn't if the list were built from those present.
  expect(await readModerators()).toEqual(['1001', '1003', '1002']);
  await choose(benAtAnna('Moderators'), 'Disable moderation rights');
  await ben.reads('Participants (blocked)');
  await ben.noLongerReads('Participants 5 of 100');
  await isGone(ben.button('Open mosaic list'));
  await opensList(ben);
  await iconIn(rowOf(ben, 'Moderators', 'Anna'), 'Camera on').waitFor();
  expect(await readModerators()).toEqual(['1001', '1003']);

  await choose(benAtAnna(), 'Disconnect');
  await ben.isInNoCall();
  // The group of the disconnected is opened by its heading, which carries the count, before the
  // button in ben's row is used.
  await anna.press(/^Disconnected \d/);
  await buttonIn(benAtAnna('Disconnected'), 'Call').click();
  await ben.press('Accept');
  await ben.isInCallWith('3001');
  await choose(benAtAnna(), 'Remove a participant');
  await ben.isInNoCall();
  // A disconnected person keeps a row from which to be called again, but a removed one must not be
  // left in the list at all.
  await isGone(anna.page.getByRole('listitem').filter({ hasText: 'Ben from Sales' }).first());
});

test('a moderator lets one guest in from the waiting room, and turns another away', async () => {
  const server = await startServer();
  // Anna enters the room through a link given at the start, while both guests follow theirs. The
  // order in which the three arrive is left open.
  const [anna, greta, hugo] = await Promise.all([
    signIn(server, 'anna', { parameters: ['pelora://3002'] }),
    followLinkAsGuest(server, '3002', 'Greta'),
    followLinkAsGuest(server, '3002', 'Hugo'),
  ]);
  await opensPanel(anna);
  await buttonIn(rowOf(anna, 'Waiting for connection', 'Greta'), 'Connect to conference').click();
  await buttonIn(rowOf(anna, 'Waiting for connection', 'Hugo'), 'Disconnect from auto attendant').click();
  await hugo.isInNoCall();
  // The group goes only when nobody waits in it, so this confirms both decisions at once.
  await isGone(groupOf(anna, 'Waiting for connection'));
  await rowOf(anna, TAKING_PART, 'Greta').waitFor();
  await greta.seesMovingPicture();
  await opensList(greta);
  await rowOf(greta, 'Moderators', 'Anna').waitFor();
});
