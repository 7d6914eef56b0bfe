import { applySnapshot, typecheck, types } from 'mobx-state-tree';

import { sessionSelectors, type SessionSnapshot } from '@pelora/voxlane';

import {
  AutoConnectorStatusModel,
  CallReconnectStatusModel,
  CallSessionStatusModel,
  CallStatusModel,
  ConnectionStatusModel,
  IncomingStatusModel,
  PresentationStatusModel,
  SystemStatusModel,
} from './statusModels';

const Statuses = types.model('StatusesRoot', {
  connection: types.optional(ConnectionStatusModel, {}),
  autoConnector: types.optional(AutoConnectorStatusModel, {}),
  callReconnect: types.optional(CallReconnectStatusModel, {}),
  call: types.optional(CallStatusModel, {}),
  callSession: types.optional(CallSessionStatusModel, {}),
  incoming: types.optional(IncomingStatusModel, {}),
  presentation: types.optional(PresentationStatusModel, {}),
  system: types.optional(SystemStatusModel, {}),
});

/** The observable mirror of the connector's session. The page reads the connector through nothing else. */
export const StatusesRoot = Statuses.views((self) => ({
  get connectionSnapshot() {
    return self.connection.snapshot;
  },
  get autoConnectorSnapshot() {
    return self.autoConnector.snapshot;
  },
  get callReconnectSnapshot() {
    return self.callReconnect.snapshot;
  },
  get callSnapshot() {
    return self.call.snapshot;
  },
  get callSessionSnapshot() {
    return self.callSession.snapshot;
  },
  get incomingSnapshot() {
    return self.incoming.snapshot;
  },
  get presentationSnapshot() {
    return self.presentation.snapshot;
  },
  get systemSnapshot() {
    return self.system.snapshot;
  },
})).actions((self) => ({
  /** All or nothing: a snapshot that doesn't fit throws and changes no status. */
  syncFromSessionSnapshot(snapshot: SessionSnapshot) {
    const next = toStatuses(snapshot);
    typecheck(Statuses, next);
    applySnapshot(self.connection, next.connection);
    applySnapshot(self.autoConnector, next.autoConnector);
    applySnapshot(self.callReconnect, next.callReconnect);
    applySnapshot(self.call, next.call);
    applySnapshot(self.incoming, next.incoming);
    applySnapshot(self.presentation, next.presentation);
    applySnapshot(self.system, next.system);
    // Last, since observers are woken in the order of the changes. The role falls back to "participant" as the call ends,
    // and whoever watches the role for the time of a call must have stopped by then.
    applySnapshot(self.callSession, next.callSession);
  },
}));

function toStatuses(snapshot: SessionSnapshot) {
  const { connection, autoConnector, callReconnect, call, incoming, presentation } = snapshot;
  const { license, isDuplexSendingMediaMode, role, derived } = snapshot.callSessionState;
  return {
    connection: { state: connection.value, context: connection.context },
    autoConnector: { state: autoConnector.value, context: autoConnector.context },
    callReconnect: { state: callReconnect.value, context: callReconnect.context },
    call: { state: call.value, context: call.context.state },
    incoming: { state: incoming.value, context: incoming.context },
    presentation: { state: presentation.value, context: presentation.context },
    system: { state: sessionSelectors.selectSystemStatus(snapshot) },
    callSession: {
      license,
      isDuplexSendingMediaMode,
      roleType: role.type,
      roleAudioId: role.type === 'spectator' ? role.recvParams.audioId : undefined,
      ...derived,
    },
  };
}
