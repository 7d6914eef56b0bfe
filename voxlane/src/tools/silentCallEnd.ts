import { isCancelError } from '@pelora/async';

import type { ConnectionFailure } from './connectionErrors';

const QUIET_CAUSES: readonly unknown[] = ['Request Timeout', 'Rejected'];
const QUIET_LOCAL_CAUSES: readonly unknown[] = ['Canceled', 'Terminated'];

/** The call ended as calls do: nobody took it, or the user gave it up. */
export function isSilentCallEnd(end: unknown): boolean {
  if (isCancelError(end)) return true;
  if (typeof end !== 'object' || end === null) return false;
  const { originator, cause } = end as ConnectionFailure;
  return QUIET_CAUSES.includes(cause) || (originator === 'local' && QUIET_LOCAL_CAUSES.includes(cause));
}
