/*
 * Tests planned group calls in a real browser page. The first test goes through the whole form
 * against a test server, lets it fail once and reads back what it then holds. The second renders
 * the pickers alone under a fake clock, and the third calls the root store directly and looks at
 * the messages shown.
 */
import { when } from 'mobx';
import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import {
  actAs,
  findAccessibilityFaults,
  shownMessages,
  startQuietPage,
  startTestPage,
  waitForContacts,
  waitUntilRegistered,
} from '../../testing';
import { GroupCallDateTimePickers } from './plannerFields';

const panel = page.getByRole('complementary');
const call = panel.getByRole('button', { name: 'Call', exact: true });

test('a planned call that is refused keeps its people, and the server then holds the time that is confirmed', async () => {
  const { root, server } = await startQuietPage({ signedInAs: 'anna' });
  // The form makes its first selection from the lists as they are when it opens, so the contacts
  // have to be there before the navigation.
  await Promise.all([
    waitForContacts(root),
    waitUntilRegistered(root),
    when(() => root.profileStore.state.data.isAllowGroupCall),
  ]);
  root.navigateToGroupCall(['2004', '2150', '1001']);
  // Three numbers go in and two are counted: 1001 is not among the people who can be chosen.
  await expect.element(panel.getByText('Selected 2/134')).toBeVisible();
  await expect.element(panel.getByRole('listitem').first()).toHaveTextContent('Fatima Haddad');
  await panel.getByText('Schedule a call').click();
  await panel.getByRole('combobox').selectOptions('12 hours');
  expect(await findAccessibilityFaults(panel.element())).toEqual([]);

  // The failure lasts until it is lifted. The second click comes without choosing anybody again,
  // so its success shows that the form has kept its people.
  await server.command('fail', { path: '/api/v1/temporary_conference', status: 500 });
  await call.click();
  await expect.element(page.getByText('Group call: Failed on request')).toBeVisible();
  await server.command('lift');
  await call.click();
  const confirmation = page.getByText('The conference successfully scheduled');
  await expect.element(confirmation).toBeVisible();

  type Planned = { number: string; description: string; schedules: { date: number; duration: number }[] };
  const anna = await actAs(server, 'anna');
  const { moderator } = await anna.ask<{ moderator: Planned[] }>('GET', 'v2/participation/conferences');
  const { description, schedules } = moderator.at(-1)!;
  const start = new Date(schedules[0]!.date * 1000);
  // The 12 hours chosen above are 12 * 60 = 720 minutes on the server.
  expect([description, schedules[0]!.duration]).toEqual([expect.stringMatching(/, Fatima Haddad, 2150$/), 720]);
  // The form proposes the next whole hour, which is at most 3600000 ms away.
  expect(start.getTime() - Date.now()).toSatisfy((ahead: number) => ahead > 0 && ahead <= 3_600_000);
  await expect.element(confirmation).toHaveTextContent(start.toTimeString().slice(0, 5));
});

test('a start that passes while the computer sleeps, and no timer runs, moves on once', async () => {
  const { show } = await startTestPage();
  // Just the intervals and the clock are faked. setTimeout stays real, so waiting that relies on
  // it still works. Month 5 is June, as months count from 0.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'], now: new Date(2026, 5, 10, 17, 20) });
  onTestFinished(() => void vi.useRealTimers());
  const starts = vi.fn<(start: Date) => void>();
  // Stands in for the form that owns the start, and records each value the pickers set.
  function Planner() {
    const [timestamp, setTimestamp] = useState<number>();
    const set = (start: number) => {
      setTimestamp(start);
      starts(new Date(start));
    };
    return <GroupCallDateTimePickers timestamp={timestamp} setTimestamp={set} />;
  }
  show(<Planner />);
  const time = page.getByRole('textbox', { name: 'Time' });
  await expect.element(time).toHaveValue('18:00');
  // Moves the clock without firing a timer, as sleep does; the second that follows lets one tick
  // notice it. At 08:05 with a lead of one minute, the next step of five minutes is 08:10.
  vi.setSystemTime(new Date(2026, 5, 11, 8, 5, 20));
  vi.advanceTimersByTime(1000);
  await expect.element(time).toHaveValue('08:10');
  vi.advanceTimersByTime(60_000);
  // Two calls in all: the proposal of 18:00 on mount and one move to 08:10. The further minute
  // ends before 08:10 comes too near, so it must add none.
  expect(starts.mock.calls).toEqual([[new Date(2026, 5, 10, 18)], [new Date(2026, 5, 11, 8, 10)]]);
});

test('numbers that cannot be added are explained', async () => {
  const { root } = await startQuietPage({ signedInAs: 'anna' });
  await waitUntilRegistered(root);
  for (const [conference, number, message] of [
    ['3001', '3002#4711', 'couldNotAddParticipants'],
    ['3001', '777', 'notExistsParticipants'],
    ['3003', '2004', 'participantsSomethingWentWrong'],
  ] as const) {
    await root.addParticipantsToConference({ conference, participants: [{ number, call: true }] });
    // Messages of earlier rounds may still be in the list, so the test looks for the new one among
    // them.
    await expect.poll(() => shownMessages(root)).toContain(message);
  }
});
