import type { KeyboardActionsOrchestrator } from '@pelora/sdk';
import { useEffect, useEffectEvent } from 'react';

/** Takes a key for as long as the view is there. `register` is the orchestrator's setter for that key. */
export function useShortcut(register: KeyboardActionsOrchestrator['setKeyAlt0NextAction'], handler: () => void): void {
  const onKey = useEffectEvent(handler);
  useEffect(() => register(() => onKey()), [register]);
}
