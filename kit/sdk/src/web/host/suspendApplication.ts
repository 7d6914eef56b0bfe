/*
 * Takes a snapshot of the window's membership and has its applications either pause or save.
 * Pausing also puts a hold on the host, which is released once all paused applications have been
 * woken. The set of suspensions links both halves: pausing fills it, waking empties it. Failures
 * of single members are gathered and thrown as one error.
 */
import { deferred } from '@pelora/utils';

import { throwAggregate } from '../../application/facade/collectErrors';
import type { ApplicationHost, ApplicationHostMember, MemberSuspension } from '../../host/ApplicationHost';
import { collectFailures } from '../checks';

interface SuspensionReceipt {
  readonly membershipEpoch: number;
  /** Throws once the applications are no longer all paused. */
  assertCurrent(): void;
}

export interface ApplicationSuspension {
  prepared: Promise<SuspensionReceipt>;
  /** After a failure, another call tries those again that are still paused. */
  resume(): Promise<void>;
}

/** Pauses every application of the window, one that is still starting as soon as it runs. */
export function suspendApplication(host: ApplicationHost): ApplicationSuspension {
  const { epoch, members, changed, assertUnchanged } = host.takeMembership();
  const release = host.hold();
  const resumeRequest = deferred();
  const paused = new Set<MemberSuspension>();
  let isResuming = false;
  let isPrepared = false;
  let resuming: Promise<void> | undefined;

  const assertCurrent = () => {
    assertUnchanged();
    if (isResuming) throw new Error('Application host suspension is no longer current');
    // Readiness counts after preparation only, since a member that is still starting isn't ready
    // while prepare() waits for it.
    if (isPrepared && !members.every((member) => member.isReady()))
      throw new Error('Application host member is no longer running');
  };

  async function suspend(member: ApplicationHostMember): Promise<void> {
    // A resume request ends the wait for a slow member. As isResuming is set by then, the check
    // below throws and the member is never paused.
    if (!member.isReady()) await Promise.race([member.ready, resumeRequest.promise, changed]);
    assertCurrent();
    const suspension = member.suspend();
    // Noted before the wait, so that resume() also wakes a suspension whose preparation fails.
    paused.add(suspension);
    await suspension.prepared;
  }

  async function prepare(): Promise<SuspensionReceipt> {
    const errors = await collectFailures(members.map(suspend));
    assertCurrent();
    throwAggregate(errors, 'Application host suspension failed');
    isPrepared = true;
    assertCurrent();
    return Object.freeze({ membershipEpoch: epoch, assertCurrent });
  }

  async function resume(): Promise<void> {
    isResuming = true;
    resumeRequest.resolve();
    // Pausing must have settled, or a suspension could join the set after it is copied below. Its
    // failure mustn't keep the others asleep.
    await prepared.catch(() => {});
    const wake = async (suspension: MemberSuspension) => {
      await suspension.resume();
      paused.delete(suspension);
    };
    // Last paused, first woken. If one of three fails, it alone stays in the set, the hold
    // remains, and the next call tries just that one.
    throwAggregate(await collectFailures([...paused].toReversed().map(wake)), 'Application host resume failed');
    release();
  }

  const prepared = prepare();
  // Calls during a resume share its promise. It is cleared at the end, so that a later call runs
  // anew.
  return { prepared, resume: () => (resuming ??= resume().finally(() => (resuming = undefined))) };
}

/** Saves the settings of every application of the window. */
export async function flushApplication(host: ApplicationHost): Promise<void> {
  const { members, changed, assertUnchanged } = host.takeMembership();
  const flush = async (member: ApplicationHostMember) => {
    await Promise.race([member.ready, changed]);
    // Checked on both sides of the save, so that a save across a change of membership counts as
    // failed.
    assertUnchanged();
    await member.flush();
    assertUnchanged();
  };
  throwAggregate(await collectFailures(members.map(flush)), 'Application host flush failed');
}
