import type { ComponentType } from 'react';

import type { ConnectionKind } from '../connection';
import type { FooterProps } from '../layout';

// The places that bars, header and workspace keep for other features. Unless a comment says otherwise, a slot is mounted
// only while its feature applies, and need not ask again.

/** The room that a control serves: that of one of the two connections, or that of the watched stream. */
export type RoomKind = ConnectionKind | 'stream';

/** Is given the callbacks that keep the floating bar in sight. */
export type BarAction = ComponentType<FooterProps>;

export type CallBarSlots = {
  RequestWord: BarAction;
  ReactionsSender: BarAction;
  ActionScreenShare: BarAction;
  ActionWhiteBoard: BarAction;
  /** Mounted while either connection has an active call. */
  AudioChannelSettings: ComponentType;
};

export type StreamBarSlots = {
  RequestWord: BarAction;
  ReactionsSender: BarAction;
  PlaybackControls: ComponentType;
  ResolutionMenu: ComponentType;
};

export type InterpreterBarSlots = {
  InterpreterInfo: ComponentType;
  InputChannelActions: ComponentType;
  TranslationDirectionActions: ComponentType;
  HoldToMuteButton: ComponentType;
};

/** What the menus beside microphone and camera hold. */
export type DeviceControlSlots = {
  AudioInputDevicesList: ComponentType<{ withoutLine?: boolean }>;
  AudioOutputDevicesList: ComponentType<{ withoutLine?: boolean }>;
  VideoDevicesList: ComponentType<{ withoutLine?: boolean }>;
  UserAudioInputLevel: ComponentType;
  VolumeAudioOutput: ComponentType;
  BlurBackgroundMode: ComponentType;
  ReplaceBackgroundImageModeFast: ComponentType<{ onChangeWithoutImage?: () => void }>;
  ReplaceBackgroundVideoModeFast: ComponentType;
};

export type FooterSlots = Record<ConnectionKind, CallBarSlots> & {
  stream: StreamBarSlots;
  interpreter: InterpreterBarSlots;
  devices: DeviceControlSlots;
};

export type CopyLinkButtonProps = { kind: RoomKind; room: string; withPin: boolean; serverUrl: string | undefined };

export type HeaderSlots = {
  ModeratorToolbar: ComponentType;
  StreamModeratorToolbar: ComponentType;
  /** For those who have no toolbar. */
  CopyLinkButton: ComponentType<CopyLinkButtonProps>;
};

export type WorkspaceLayerSlots = {
  HomeScreen: ComponentType;
  StreamPlayer: ComponentType;
  ModerationModals: ComponentType;
  /** These five are always mounted. */
  HomeForms: ComponentType;
  ScreenSharePreview: ComponentType;
  StopTimeNotices: ComponentType;
  DisplayNameOverlay: ComponentType;
  InitialSetup: ComponentType;
};

/** Each is mounted while its connection has an active call and the whiteboard is open. It brings its own frame. */
export type WhiteboardSlots = Record<ConnectionKind, ComponentType>;
