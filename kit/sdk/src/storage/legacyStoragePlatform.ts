import { runCleanups } from '@pelora/async';

import { createLegacyChannel, type LegacyChannelPort } from './legacyChannel';
import { createLegacyFence, type LegacyFencePort } from './legacyFenceStore';
import { createStorageLocks, type LockPort } from './storageLocks';

/** What the pages of one origin need to share their stored preferences. */
export interface LegacyStoragePorts {
  fence: LegacyFencePort;
  channel: LegacyChannelPort;
  locks: LockPort;
  dispose(): void;
}

export function createLegacyStoragePlatform(): LegacyStoragePorts {
  const fence = createLegacyFence();
  const channel = createLegacyChannel();
  return {
    fence,
    channel,
    locks: createStorageLocks(),
    dispose: () => runCleanups([channel.dispose, fence.close], 'Failed to close legacy storage platform'),
  };
}
