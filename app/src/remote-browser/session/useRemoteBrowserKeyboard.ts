import { reaction } from 'mobx';
import { useEffect } from 'react';

import type { RemoteKey } from '../../connection';
import type { RemoteBrowserKeys } from '../contracts';

type KeyAction = { onClick: (key: RemoteKey) => void; hasDisabled: (key: RemoteKey) => boolean };

/**
 * While `hasEnabled` holds, every key goes to the remote browser, and does nothing in the client. Holding Escape is the way
 * out for whoever has no mouse.
 */
export function useRemoteBrowserKeyboard({
  actionsOrchestrator,
  actionsPriority: priority,
  hasEnabled,
  keyboardKeydown,
  keyboardKeyup,
  parser,
  onEscapeHeld,
}: RemoteBrowserKeys & {
  hasEnabled: () => boolean;
  keyboardKeydown: KeyAction;
  keyboardKeyup: KeyAction;
  parser: (event: KeyboardEvent) => RemoteKey;
  /** Called at its release: what still came from the held key would close the dialog around. */
  onEscapeHeld: () => void;
}): void {
  useEffect(() => {
    let isEscapeHeld = false;
    const forwardTo = (action: KeyAction) => (event: KeyboardEvent) => {
      // Or Tab would move the focus, and Space press the switch that has it.
      event.preventDefault();
      isEscapeHeld = event.key === 'Escape' && (event.repeat || isEscapeHeld);
      const key = parser(event);
      if (!action.hasDisabled(key)) action.onClick(key);
      if (isEscapeHeld && event.type === 'keyup') {
        isEscapeHeld = false;
        onEscapeHeld();
      }
    };
    let removers: (() => void)[] = [];
    const removeHandlers = () => removers.splice(0).forEach((remove) => remove());
    const follow = (isEnabled: boolean) => {
      removeHandlers();
      if (!isEnabled) return;
      removers = [
        actionsOrchestrator.setKeyDownNextAction(forwardTo(keyboardKeydown), { priority }),
        actionsOrchestrator.setKeyUpNextAction(forwardTo(keyboardKeyup), { priority }),
      ];
    };
    const stopFollowing = reaction(() => hasEnabled(), follow, { fireImmediately: true });
    return () => {
      stopFollowing();
      removeHandlers();
    };
  }, [actionsOrchestrator, priority, hasEnabled, keyboardKeydown, keyboardKeyup, parser, onEscapeHeld]);
}
