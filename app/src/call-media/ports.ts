import type { KeyboardActionsOrchestrator } from '@pelora/sdk';

import type { ConnectionState } from '../connection';
import type { MediaDevices } from '../media-devices';

/** What one connection is used for. */
export type CallMediaBinding = {
  connection: ConnectionState;
  /** Exactly one connection receives calls. */
  incoming: boolean;
  hangUp: boolean;
  /** It sends the main picture while it is in a call. */
  mainStream: boolean;
  /** At most one connection presents the second camera. */
  presentation: boolean;
  /** It is opened for one call only. */
  temporaryForCall: boolean;
};

/** Observable. */
export type ProfilePort = {
  hasInterpreter(): boolean;
  /** She is at work. Without channels, or between two people, she takes part like everybody else. */
  hasInterpretedCall(): boolean;
};

export type MicrophoneSwitch = { muteMic(): void; unmuteMic(): void };
type KeyboardShortcutsPort = MicrophoneSwitch & { actionsOrchestrator: KeyboardActionsOrchestrator };

export type CallSessionAction = 'togglemicrophone' | 'togglecamera' | 'hangup';
export type MediaSessionPort = {
  /** Without a handler it clears the action. Throws for an action that the platform doesn't know. */
  setActionHandler(action: CallSessionAction, handler?: () => void): void;
  setCameraActive?(isActive: boolean): void;
  setMicrophoneActive?(isActive: boolean): void;
};

export type SecondCameraNotice = 'notReadableVideo' | 'shareNotAvailable' | 'stoppedByServer';

/** An optional port that isn't given switches its feature off. */
export type CommonPorts = {
  mediaDevicesStore: MediaDevices;
  profile?: ProfilePort;
  keyboardShortcuts?: KeyboardShortcutsPort;
  mediaSession?: MediaSessionPort;
  autoAnswer?: { onAnswered(): void };
  /** One that the server still prepares would cut off the call that is answered. */
  cancelGroupCall?(): void;
  /** For calls whose purpose is to present the camera's picture. */
  secondStreamPresentation?: { hasPresentationSecondStreamCall(): boolean; showShareNotAvailable(): void };
  isAutoShareSecondCamera?: boolean;
  secondCameraNotifications?: { clear(): void; publish(notice: { kind: SecondCameraNotice }): void };
  cameraPermissionNotifications?: { denied(error: unknown): void };
  /** Gets the failures that nobody waits for. */
  onError?(error: unknown): void;
};

/** Answers in the coordinator's place when the headset's button is pressed. */
export type IncomingCallPort = { answer(): Promise<unknown>; cancel(): void };

export type CallMediaCoordinatorCoreApi = CommonPorts & {
  bindings: readonly CallMediaBinding[];
  incomingCall?: IncomingCallPort;
};

/** The same with the connections sorted by their use. */
export type CallMediaCoordinatorPort = CommonPorts & {
  connections: readonly ConnectionState[];
  incomingConnection: ConnectionState;
  hangUpConnections: readonly ConnectionState[];
  mainStreamConnections?: readonly ConnectionState[];
  /** Counts only without `mainStreamConnections`. */
  mainStreamConnection?: ConnectionState;
  presentationConnection?: ConnectionState;
  temporaryConnections?: readonly ConnectionState[];
  answerIncomingCall?(): Promise<unknown>;
  cancelIncomingCall?(): void;
};
