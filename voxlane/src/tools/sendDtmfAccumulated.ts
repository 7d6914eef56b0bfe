import { runSequentially, type SequentialResult } from '@pelora/async';

type SendKey = () => Promise<void>;

/** Sends keys one after the other, each only if it is still wanted when its turn comes. */
export function sendDtmfAccumulated({
  accumulatedKeys,
  sendKey,
  canRunTask,
}: {
  accumulatedKeys: readonly string[];
  sendKey: (key: string) => Promise<void>;
  canRunTask: (task: SendKey) => boolean;
}): Promise<SequentialResult<void>> {
  return runSequentially(
    accumulatedKeys.map((key) => () => sendKey(key)),
    canRunTask,
  );
}
