import { reaction } from 'mobx';
import { useEffect } from 'react';

import type { RemoteKey } from '../../connection';
import type { RemoteBrowserKeys } from '../contracts';

type KeyAction = { onClick: (key: RemoteKey) => void; hasDisabled: (key: RemoteKey) => boolean };

/** While `hasEnabled` holds, every key goes to the remote browser, and does nothing in the client. */
export function useRemoteBrowserKeyboard({
  actionsOrchestrator,
  actionsPriority: priority,
  hasEnabled,
  keyboardKeydown,
  keyboardKeyup,
  parser,
}: RemoteBrowserKeys & {
  hasEnabled: () => boolean;
  keyboardKeydown: KeyAction;
  keyboardKeyup: KeyAction;
  parser: (event: KeyboardEvent) => RemoteKey;
}): void {
  useEffect(() => {
    const forwardTo = (action: KeyAction) => (event: KeyboardEvent) => {
      // Or Tab would move the focus, and Space press the switch that has it.
      event.preventDefault();
      const key = parser(event);
      if (!action.hasDisabled(key)) action.onClick(key);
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
  }, [actionsOrchestrator, priority, hasEnabled, keyboardKeydown, keyboardKeyup, parser]);
}
