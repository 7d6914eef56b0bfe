/*
 * Types that tie together one connection's state model, its two ports to the outside and its
 * services. A service is given the same context that lists it, and so reaches the state, the ports
 * and the other services through one object.
 */
import type { ConnectionStateInstance } from './model/ConnectionStateModel';
import type { ConnectionStateCoreApi, ConnectionStateServerApi } from './ports';
import type { AudioMixSender } from './services/AudioMixSender';
import type { GroupCallService } from './services/GroupCallService';
import type { SipConnectionService } from './services/SipConnectionService';
import type { TemporaryCallService } from './services/TemporaryCallService';

export type ConnectionDependencies = { serverApi: ConnectionStateServerApi; coreApi: ConnectionStateCoreApi };

/**
 * The keys have to match the service factories in `createConnectionState`.
 */
export type ConnectionServices = {
  audioMixSender: AudioMixSender;
  groupCallService: GroupCallService;
  sipConnectionService: SipConnectionService;
  temporaryCallService: TemporaryCallService;
};

/** What the store hands to each of its services, commands and reactions. */
export type ConnectionContext = {
  instance: ConnectionStateInstance;
  dependencies: ConnectionDependencies;
  services: ConnectionServices;
};
