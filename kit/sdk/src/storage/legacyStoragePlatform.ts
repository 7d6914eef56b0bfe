import { runCleanups, type AbortableRequest } from '@pelora/async';

import { createLegacyChannel, type LegacyChannelPort } from './legacyChannel';
import { createLegacyFence, type LegacyFencePort } from './legacyFenceStore';
import { createStorageLocks, type LockPort } from './storageLocks';

/** Holds as long as no page can write the stored preferences that doesn't heed the fence. */
export interface CoverageLease {
  assertActive(): void;
  release(): void | Promise<void>;
}

export interface CoveragePort {
  acquire(): AbortableRequest<CoverageLease | undefined>;
}

/** What the pages of one origin need to share their stored preferences. */
export interface LegacyStoragePorts {
  fence: LegacyFencePort;
  channel: LegacyChannelPort;
  locks: LockPort;
  /** Only for a page that moves the preferences. */
  coverage?: CoveragePort;
  createTransitionId(): string;
  dispose(): void;
}

export function createLegacyStoragePlatform(coverage?: CoveragePort): LegacyStoragePorts {
  const fence = createLegacyFence();
  const channel = createLegacyChannel();
  return {
    fence,
    channel,
    locks: createStorageLocks(),
    coverage,
    createTransitionId: () => crypto.randomUUID(),
    dispose: () => runCleanups([channel.dispose, fence.close], 'Failed to close legacy storage platform'),
  };
}
