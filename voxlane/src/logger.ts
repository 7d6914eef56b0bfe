import { createDebugLogger, type DebugLogger } from '@pelora/features';

/** The logger of one component of the connector. Passwords and tokens in what it is given are masked. */
export function createConnectorLogger(component: string): DebugLogger {
  return createDebugLogger(`voxlane:${component}`);
}
