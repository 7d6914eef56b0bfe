/*
 * Plans a group call on the server and reports the outcome. createGroupCallPlanner binds the
 * connection and the server API into a function that makes the request and throws when it fails.
 * createScheduledTemporaryConference takes such a function, turns its failure into a message, and
 * on success confirms the start and goes to the dialpad.
 */
import { createDebugLogger } from '@pelora/features';
import type { ServerApiBinding } from '@pelora/sdk';
import { minutesPerHour, msPerSecond } from '@pelora/utils';
import type { ServerApi } from '@pelora/vcs-api';

import type { DescribeTemporaryConference } from '../../calls';
import type { ConnectionPublicState } from '../../connection';
import { describeRefusal, type Notificator } from '../../shared';

/** `timestamp` is the start in ms since the epoch, and `duration` a number of hours. */
export type PlannedGroupCall = { participants: string[]; timestamp?: number; duration: string };

type Api = Pick<ServerApiBinding<ServerApi>, 'requestScheduleTemporaryConference'>;

/** The bare request, which tells the user nothing. */
export type GroupCallPlanner = (call: PlannedGroupCall) => ReturnType<Api['requestScheduleTemporaryConference']>;

type PlannerPorts = {
  connection: Pick<ConnectionPublicState, 'getUser' | 'getDisplayName'>;
  serverApi: Api;
  describeTemporaryConference: DescribeTemporaryConference;
  addConferenceModeratePermissions: (conference: string | number) => void;
};

const debug = createDebugLogger('createScheduledTemporaryConference');

export const createGroupCallPlanner =
  ({ connection, serverApi, ...ports }: PlannerPorts): GroupCallPlanner =>
  async ({ participants, timestamp, duration }) => {
    const user = connection.getUser();
    // A missing user and a missing start both end here, before anything is sent.
    if (!user || timestamp === undefined) throw new Error('Not authorized');
    const creator = { user, displayName: connection.getDisplayName() };
    // The request counts in minutes and whole seconds: a duration of '12' becomes 720, and a start
    // of 1800000 ms becomes 1800. The promise rejects on a refusal, and nothing below then runs.
    const answer = await serverApi.requestScheduleTemporaryConference({
      data: {
        description: ports.describeTemporaryConference({ creator, participants }),
        active: false,
        participants,
        schedules: [
          { duration: Number(duration) * minutesPerHour, date: Math.round(timestamp / msPerSecond), call: true },
        ],
      },
    });
    // The rest of it has the PIN.
    debug('response', answer.conference.number);
    // Comes after the answer, since the conference has no number before it. A refused call adds no
    // permissions.
    ports.addConferenceModeratePermissions(answer.conference.number);
    return answer;
  };

type SchedulerPorts = {
  plan: GroupCallPlanner;
  notificator: Pick<Notificator, 'groupCall'>;
  getLocale: () => string;
  toDialpad: () => void;
};

/**
 * The h23 cycle writes midnight as 00 and not as 24. No time zone is given, so the date is shown
 * in that of the computer.
 */
const START_FORMAT: Intl.DateTimeFormatOptions = {
  weekday: 'long',
  day: 'numeric',
  month: 'long',
  year: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
  hourCycle: 'h23',
};

/** Plans a call, and tells the user what came of it. */
export async function createScheduledTemporaryConference(
  { plan, notificator: { groupCall }, getLocale, toDialpad }: SchedulerPorts,
  call: Required<PlannedGroupCall>,
): Promise<void> {
  // The try holds the request alone, so that an error in formatting the date is not shown as a
  // refusal. After a refusal the user stays on the form, and the promise still resolves, so the
  // caller's own catch does not see it.
  try {
    await plan(call);
  } catch (error) {
    void groupCall.errors.groupCallError.show({ message: describeRefusal(error) });
    return;
  }
  const date = new Date(call.timestamp).toLocaleString(getLocale(), START_FORMAT);
  void groupCall.notifications.scheduledGroupCall.show({ date });
  toDialpad();
}
