/*
 * Gathers the stores, commands and callbacks that the in-call views receive as one `stores` prop,
 * and picks the right half of a pair for a given connection. At run time there is only the list of
 * the two kinds and two selectors; the rest is types. A view that serves one connection carries
 * its `kind` along and gives it to a selector together with the bundle, instead of naming the user
 * or session store itself.
 */
import type { ApplicationFacade, KeyboardActionsOrchestrator } from '@pelora/sdk';
import type { ShellApi } from '@pelora/shell-bridge';

import type { CallMediaCoordinator } from '../call-media';
import type { ConnectionKind, ConnectionState } from '../connection';
import type { ConnectionSettings } from '../connection-profiles';
import type { ConferenceStore } from '../live-conference';
import type { MediaDevices } from '../media-devices';
import type { NavigationHelpers, NavigationStore } from '../navigation';
import type { ParticipantsStore } from '../participants';
import type { Notificator } from '../shared';
import type { StreamsStore } from '../streams';
import type { UserProfile } from '../user-profile';

/**
 * Strips null and undefined from the facade's slice, so whoever builds the bundle must already
 * have the slice, and views read it without checks.
 */
type KernelState<Name extends keyof ApplicationFacade['state']> = NonNullable<ApplicationFacade['state'][Name]>;
type KernelCommands = ApplicationFacade['commands'];

/** What bars, header and workspace take from the rest of the page. Every predicate is observable. */
export interface InCallStores {
  userConnectionStateStore: ConnectionState;
  sessionConnectionStateStore: ConnectionState;
  userConferenceStore: ConferenceStore;
  sessionConferenceStore: ConferenceStore;
  participantsStore: ParticipantsStore;
  streamParticipantsStore: ParticipantsStore;
  streamsStore: StreamsStore;
  callMediaCoordinatorStore: CallMediaCoordinator;
  mediaDevicesStore: MediaDevices;
  mediaSharingManager: { state: { hasShareAvailable(): boolean } };
  navigationStore: NavigationStore;
  notificationsStore: KernelState<'notifications'>;
  intlStore: KernelState<'intl'>;

  appState: KernelState<'appState'>;
  appStateCommands: KernelCommands['appState'];
  appSettingsState: KernelState<'appSettings'>;
  appSettingsCommands: KernelCommands['appSettings'];
  /**
   * State and commands in one object: views read `isHiddenMainStream` and call `toggleMainStream`
   * on the same store.
   */
  remoteMediaStore: KernelState<'remoteMedia'> & KernelCommands['remoteMedia'];
  connectionSettingsStore: ConnectionSettings;
  profileStore: UserProfile;
  navigation: NavigationHelpers;
  notificator: Notificator;
  actionsOrchestrator: KeyboardActionsOrchestrator;
  /**
   * May be undefined, but the key is not optional, so the builder has to state the absence
   * explicitly.
   */
  setAutoPictureInPictureTarget: ShellApi['sendAutoPictureInPictureTarget'] | undefined;

  hasAnyCallActive(): boolean;
  hasActiveShare(): boolean;
  hasAnyAudioCallType(): boolean;
  hasBusyOutgoingCall(): boolean;
  hasCallStartInProgress(): boolean;
  hasAvailableRegularAuth(): boolean;
  hasAnyAuthForUserServer(): boolean;
  hasReserveAuthForSessionServer(): boolean;
  getContactName(number: string): string | undefined;
  /** The call switch may ask the user first. */
  requestHangUp(): Promise<void>;
}

export type WithStores = { stores: InCallStores };
export type OfConnection = WithStores & { kind: ConnectionKind };

export const CONNECTION_KINDS = ['user', 'session'] as const;

/**
 * Whatever is not `user` gets the session store, so a further kind would need its own branch here
 * and in `getConference`.
 */
export const getConnection = (stores: InCallStores, kind: ConnectionKind) =>
  kind === 'user' ? stores.userConnectionStateStore : stores.sessionConnectionStateStore;

export const getConference = (stores: InCallStores, kind: ConnectionKind) =>
  kind === 'user' ? stores.userConferenceStore : stores.sessionConferenceStore;
