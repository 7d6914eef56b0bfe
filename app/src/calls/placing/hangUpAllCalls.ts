import { createWhenWithTimeout } from '@pelora/framework';

import { isCancellation } from '../../shared';

type Ports = { hangUps: (() => Promise<unknown>)[]; hasBusyOutgoingCall: () => boolean };

const SETTLING_LIMIT = 5000;

/**
 * Hangs up one after the other, also after a failure, and then throws the first. It resolves only when a new call would be
 * taken: the coordinator lets go of a call a little later than its connection.
 */
export async function hangUpAllCalls({ hangUps, hasBusyOutgoingCall }: Ports): Promise<void> {
  const failures: unknown[] = [];
  for (const hangUp of hangUps) {
    // A hang-up is cancelled by a newer one, which does its work.
    await hangUp().catch((error: unknown) => isCancellation(error) || failures.push(error));
  }
  if (failures.length > 0) throw failures[0];
  await createWhenWithTimeout(() => !hasBusyOutgoingCall(), SETTLING_LIMIT).when();
}
