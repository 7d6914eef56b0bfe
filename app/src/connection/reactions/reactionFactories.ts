import type { ConnectionContext } from '../context';
import { AutoConnectReaction } from './AutoConnectReaction';
import {
  CallTerminationReaction,
  DisconnectAfterEndCall,
  InterpreterErrorReaction,
  LicenseChangeReaction,
  RoleChangeReaction,
} from './callReactions';
import {
  AccountChangesReaction,
  HideConnectionErrorsReaction,
  UnstableConnectionReaction,
} from './connectionReactions';
import { AudioChannelsReaction, ConnectorEffectsReaction, SessionSnapshotSyncReaction } from './connectorReactions';
import {
  IncomingCallNotificationReaction,
  MissedCallNotificationReaction,
  RestoreWindowOnIncomingReaction,
  RingtoneReaction,
} from './incomingCallReactions';
import {
  CallVideoTrackReaction,
  CameraSourceRemovalReaction,
  PresentationStoppedByServerReaction,
  ScreenSourceRemovalReaction,
  ShareAudioReaction,
} from './mediaReactions';
import {
  CallStatusIpcReaction,
  NoSleepReaction,
  ScreenOrientationReaction,
  ScreenShareWindowReaction,
  ShowWindowAfterCallReaction,
  ShowWindowAfterShareReaction,
  TrayIconReaction,
} from './windowReactions';

/** In the order in which they start, and so hear of a change. */
export const reactionFactories = [
  AutoConnectReaction,
  RoleChangeReaction,
  CameraSourceRemovalReaction,
  ScreenSourceRemovalReaction,
  DisconnectAfterEndCall,
  PresentationStoppedByServerReaction,
  HideConnectionErrorsReaction,
  ScreenOrientationReaction,
  NoSleepReaction,
  CallTerminationReaction,
  UnstableConnectionReaction,
  (context: ConnectionContext) => new IncomingCallNotificationReaction(context),
  MissedCallNotificationReaction,
  RingtoneReaction,
  AccountChangesReaction,
  CallVideoTrackReaction,
  RestoreWindowOnIncomingReaction,
  TrayIconReaction,
  CallStatusIpcReaction,
  ShareAudioReaction,
  InterpreterErrorReaction,
  ShowWindowAfterCallReaction,
  ShowWindowAfterShareReaction,
  ScreenShareWindowReaction,
  AudioChannelsReaction,
  SessionSnapshotSyncReaction,
  LicenseChangeReaction,
  ConnectorEffectsReaction,
];
