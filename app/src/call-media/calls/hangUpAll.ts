import type { ConnectionState } from '../../connection';
import { runCallMediaCommand } from '../../shared';

/** Waits for every connection. The first failure is thrown, and the others are reported. */
export async function hangUpAll(
  connections: readonly ConnectionState[],
  report: (error: unknown) => void,
): Promise<void> {
  const outcomes = await Promise.allSettled(
    connections.map(({ executableActions }) => runCallMediaCommand(executableActions.hangUp, undefined)),
  );
  const [first, ...others] = outcomes.filter((outcome) => outcome.status === 'rejected');
  for (const { reason } of others) report(reason);
  if (first) throw first.reason;
}
