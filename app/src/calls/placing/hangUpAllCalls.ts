import { createWhenWithTimeout } from '@pelora/framework';

import { isCancellation } from '../../shared';

type Ports = {
  hangUps: (() => Promise<unknown>)[];
  hasBusyOutgoingCall: () => boolean;
  signalizatorCancelGroupCall: { offerRequest(): void };
};

const SETTLING_LIMIT = 5000;

/**
 * Hangs up one after the other, also after a failure, and then throws the first. It resolves only when a new call would be
 * taken: the coordinator lets go of a call a little later than its connection.
 */
export async function hangUpAllCalls(ports: Ports): Promise<void> {
  ports.signalizatorCancelGroupCall.offerRequest();
  const failures: unknown[] = [];
  for (const hangUp of ports.hangUps) {
    // A hang-up is cancelled by a newer one, which does its work.
    await hangUp().catch((error: unknown) => isCancellation(error) || failures.push(error));
  }
  if (failures.length > 0) throw failures[0];
  await createWhenWithTimeout(() => !ports.hasBusyOutgoingCall(), SETTLING_LIMIT).when();
}
