/*
 * Runs the group-call commands on a rig whose port answers, refuses or stays pending as each test
 * decides. The port's calls are recorded under "group", so a test can compare the outcome of a
 * command with what the user was told. Requests begin a little after the command, which is why
 * each test lets some time pass before it looks.
 */
import { expect, test, vi } from 'vitest';

import type { GroupCallPort } from '../ports';
import { answered, createRig, pass, pending, refused } from '../testing/createRig';

const conference = { conference: '700' };
const withPort = (members: Partial<GroupCallPort>) =>
  createRig({ ports: (port) => ({ groupCallPort: port('group', members) }) });

// Only another moderator who is online keeps the conference alive. "Anna" and the leaving "anna"
// count as the same number despite the capital, so the first row stops it.
test.each([
  [{ number: 'Anna', isModerator: true, isOnline: true }, 1],
  [{ number: '1002', isModerator: true, isOnline: true }, 0],
  [{ number: '1002', isModerator: true, isOnline: false }, 1],
  [{ number: '1002', isModerator: false, isOnline: true }, 1],
])('a leaving moderator who finds %j stops the conference %i times', async (participant, count) => {
  const requestStopConference = vi.fn<GroupCallPort['requestStopConference']>(() => answered(undefined));
  const { commands } = withPort({ requestStopConference, requestParticipants: () => answered([participant]) });
  commands.stopGroupCallConferenceWhenOfflineModerators.execute({ ...conference, user: 'anna' });
  await pass();
  expect(requestStopConference).toHaveBeenCalledTimes(count);
});

// Both refusals leave the command succeeded. They differ in what is told: a 404 counts here as
// "not supported" and stays silent, a 500 is reported.
test.each([
  [500, ['onCancelModerationSubscription', 'onGroupCallError {"cause":"busy","message":"no"}']],
  [404, ['onCancelModerationSubscription']],
])(
  '“End for everyone” tells when the server, with status %i, doesn’t say who else is there: %j',
  async (status, told) => {
    const { start, commands, take } = withPort({
      hasNotSupportedError: (error) => (error as { status: number }).status === 404,
      requestParticipants: () => refused({ status, cause: 'busy', message: 'no' }),
    });
    const run = start(commands.stopGroupCallConferenceWhenOfflineModerators, { ...conference, user: 'anna' });
    await pass();
    expect([run.outcome, take('group')]).toEqual(['succeeded', told]);
  },
);

test('a meeting that cannot be cancelled says so and fails', async () => {
  const { start, commands, take } = withPort({ requestStopConference: () => refused({ cause: 403, message: 'no' }) });
  const run = start(commands.cancelMeeting, conference);
  await pass();
  // Unlike the commands above, this one fails for its caller too. The cause 403 is a number and
  // not text, so it is told as an empty string.
  expect([run.outcome, take('group')]).toEqual([
    'failed',
    ['onMeetingCancelStart', 'onMeetingCancelError {"cause":"","message":"no"}'],
  ]);
});

test('the end of the store aborts a stop, whose failure is then shown to nobody', async () => {
  const stop = pending();
  const { commands, destroy, take } = withPort({ requestStopConference: () => stop });
  commands.stopGroupCallConference.execute(conference);
  // Lets the stop request really start; destroyed any earlier, the command would have no request
  // to abort.
  await pass();
  destroy();
  // The rejection comes after the end, as from a request that notices its abort late, and must not
  // reach the port.
  stop.reject(new Error('aborted'));
  await pass();
  expect([stop.isAborted, take('group')]).toEqual([true, []]);
});
