/*
 * Adds the conferences 3021 to 3026 to the world, some planned, some running, some led by others
 * than Anna. Their times are reckoned from `now`, so they lie around the moment of the start
 * whenever that is. The inner `add` does the work; the rest prepares the data for it.
 */
import { toSchedule } from './schedule';
import type { World } from './world';

const MINUTE = 60;
const HOUR = 60 * MINUTE;
const WEEK = 7 * 24 * HOUR;

const [ANNA, BEN, CLARA] = ['1001', '1002', '1003'];

/** What makes the home screen look lived in: one conference of each kind. `now` is in seconds. */
export function addEverydayConferences(world: World, now: number): void {
  // Settings go in before the people. Those listed enter and leave again, which keeps them on the
  // list but offline; those in `there` stay online.
  function add(number: string, creator: string, people: { listed: string[]; there?: string[] }, data: object) {
    const conference = world.addConference({ number, creator }).change({ moderators: [creator], ...data });
    const enter = (person: string) => conference.enter(person, world.findPerson(person)?.name ?? person);
    for (const person of people.listed) conference.leave(enter(person).number);
    for (const person of people.there ?? []) enter(person);
  }
  // Rounds up to a full half hour: 1000 becomes 1800, while 1800 stays 1800.
  const nextHalfHour = Math.ceil(now / (30 * MINUTE)) * 30 * MINUTE;

  add('3021', ANNA, { listed: ['2003', '2005'] }, { description: 'Customer workshop' });

  // Five whole weeks back, so the series has long begun and its sixth date falls two hours after
  // the next half hour, clock changes aside.
  const firstStart = nextHalfHour - 5 * WEEK + 2 * HOUR;
  // `getDay` gives 0 for Sunday, which becomes 7, so the week runs from Monday as 1 to Sunday as
  // 7. The day is that of the local time zone.
  const weekDays = [new Date(firstStart * 1000).getDay() || 7];
  const schedule = { ...toSchedule({ date: firstStart, duration: 45 }), repeat: true, frequency: 'weekly', weekDays };
  add('3022', ANNA, { listed: ['2002', '2004', '2005'] }, { description: 'Team retrospective', schedule });

  const schedules = [{ date: nextHalfHour + 3 * HOUR, duration: 60 }];
  add('3023', ANNA, { listed: ['2003', '2004'] }, { description: 'Budget talk', temporary: true, schedules });

  const running = { active: true, temporary: true, shutdown: true, stopTime: nextHalfHour + 2 * HOUR };
  add('3024', ANNA, { listed: [], there: ['2101', '2102'] }, { description: 'Release check', ...running });

  add('3025', '2004', { listed: [ANNA, BEN], there: ['2103'] }, { description: 'Coffee corner', active: true });

  const tomorrow = { temporary: true, schedules: [{ date: nextHalfHour + 26 * HOUR, duration: 90 }] };
  add('3026', '2002', { listed: [ANNA, BEN, CLARA] }, { description: 'Security training', ...tomorrow });
}
