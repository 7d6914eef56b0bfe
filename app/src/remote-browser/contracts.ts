import type { KeyboardActionsOrchestrator, ServerApiBinding } from '@pelora/sdk';
import type { ServerApi } from '@pelora/vcs-api';

import type { Notificator } from '../shared';

export type BoundServerApi = Pick<ServerApiBinding<ServerApi>, 'mediaAPI' | 'surfoAPI'>;

/** What adding and driving a browser need to know of the call or the stream. */
export type RemoteBrowserSources = {
  actionsOrchestrator: KeyboardActionsOrchestrator;
  /** Observable. */
  getConference: () => string | undefined;
  notificator: Pick<Notificator, 'participants'>;
  serverApi: BoundServerApi;
};

export type RemoteBrowserKeys = { actionsOrchestrator: KeyboardActionsOrchestrator; actionsPriority: number };
