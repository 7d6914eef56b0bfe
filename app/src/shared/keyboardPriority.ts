import type { KeyboardActionsOrchestrator } from '@pelora/sdk';

/** Who gets Escape and Enter when several wait for them. */
export const ACTIONS_PRIORITY = { notification: 1, modals: 1, featureTour: 2 } as const;

/** The same orchestrator for a dialog that opens over others: its Escape and Enter win over all that wait already. */
export function withNextActionPriority(orchestrator: KeyboardActionsOrchestrator): KeyboardActionsOrchestrator {
  const above = (key: 'escape' | 'enter') => ({ priority: Math.max(orchestrator.getMaxPriority(key) ?? 0, 0) + 1 });
  return {
    ...orchestrator,
    setEscapeNextAction: (handler) => orchestrator.setEscapeNextAction(handler, above('escape')),
    setEnterNextAction: (handler) => orchestrator.setEnterNextAction(handler, above('enter')),
  };
}
