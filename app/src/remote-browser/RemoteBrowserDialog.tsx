/*
 * Puts the sessions modal in a topmost dialog and turns the sources of the call into the three
 * ports the modal works through. Escape closes it, at the priority the caller gives.
 */
import './remoteBrowser.css';

import { useKeyboardActions } from '@pelora/clients-ui';
import { useMemo } from 'react';

import { Dialog } from '../shared';
import type { RemoteBrowserKeys, RemoteBrowserSources } from './contracts';
import { RemoteBrowserCoreApi, RemoteBrowserSessionsApi, RemoteBrowserSignalingApi } from './ports';
import { RemoteBrowserSessionsModal } from './sessions/RemoteBrowserSessionsModal';

export type RemoteBrowserDialogProps = RemoteBrowserSources &
  RemoteBrowserKeys & { userNumber: string | undefined; onClose: () => void };

export function RemoteBrowserDialog({
  getConference,
  serverApi,
  notificator,
  onClose,
  ...rest
}: RemoteBrowserDialogProps) {
  const { actionsOrchestrator, actionsPriority: priority } = rest;
  useKeyboardActions({ actionsOrchestrator, options: { priority }, onPressEscapeButton: onClose });
  // Ports are rebuilt only when a source changes. A plain re-render keeps the same signalling
  // port, and with it the session selected there.
  const ports = useMemo(() => {
    const sources = { getConference, surfoAPI: serverApi.surfoAPI };
    return {
      serverApi: new RemoteBrowserSessionsApi(sources),
      signalingApi: new RemoteBrowserSignalingApi(sources),
      coreApi: new RemoteBrowserCoreApi({ onClose, notificator }),
    };
  }, [getConference, serverApi, notificator, onClose]);
  // The key remounts the modal for another participant number, so no state of the previous one is
  // carried over.
  return (
    <Dialog zIndexHighest>
      <RemoteBrowserSessionsModal key={rest.userNumber} {...rest} {...ports} />
    </Dialog>
  );
}
