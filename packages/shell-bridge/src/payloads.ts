import type { MessageDescriptor } from '@pelora/translations';
import type { SemanticVersion } from '@pelora/utils';

/** A setting that whoever installs the client puts beside the user's own. */
export interface ShellSettingLeaf<T> {
  value?: T;
  /** True also replaces what the user has changed. */
  overwriteUserSettings?: boolean;
}

export interface ClientSettingsFromShell {
  profile?: {
    name?: ShellSettingLeaf<string>;
    serverUrl?: ShellSettingLeaf<string>;
    profileName?: ShellSettingLeaf<string>;
  };
  settings?: {
    displayName?: ShellSettingLeaf<string>;
    remoteMicControl?: ShellSettingLeaf<boolean>;
    remoteCameraControl?: ShellSettingLeaf<boolean>;
    moveContentVideoToFullscreen?: ShellSettingLeaf<boolean>;
    autoOpenChat?: ShellSettingLeaf<boolean>;
    autoOpenParticipants?: ShellSettingLeaf<boolean>;
    autoAnswer?: ShellSettingLeaf<boolean>;
    autoMute?: ShellSettingLeaf<boolean>;
    autoFullscreen?: ShellSettingLeaf<boolean>;
    hardwareNotification?: ShellSettingLeaf<boolean>;
    autorun?: ShellSettingLeaf<boolean>;
    minimizeOnClose?: ShellSettingLeaf<boolean>;
    disableConfirms?: ShellSettingLeaf<boolean>;
    disableNotifications?: ShellSettingLeaf<boolean>;
    disableErrors?: ShellSettingLeaf<boolean>;
  };
  emailInvitationTemplate?: ShellSettingLeaf<EmailInvitationTemplate>;
  feedURL?: string;
}

export interface EmailInvitationTemplate {
  subject: string;
  body: {
    value: string;
    optional: { pinText: { textWhenFilled: string; textWhenEmpty: string } };
  };
}

/** The user's own post and the address book of the directory system, where one is installed. */
export interface DirectoryConfiguration {
  /** The post's name is only the first display name: a stored one stays. A directory system never says so. */
  keepsDisplayName?: boolean;
  settings: {
    phoneNumber?: string;
    pswd?: string;
    serverIP?: string;
    objID?: string;
    postID?: string;
    postname?: string;
    spostname?: string;
  };
  /** Without it the server's address book is used. */
  addressBook?: DirectoryGroup[];
}

export interface DirectoryGroup {
  uuid: string;
  name: string;
  abbr: string;
  groups: DirectoryGroup[];
  contacts: { uuid: string; number: string; name: string; abbr: string }[];
}

/** What the bridge knows before the page's first script runs. */
export interface BridgeStartData {
  version?: string;
  shellCacheVersion?: number;
  clientSettingsFromShell?: ClientSettingsFromShell;
  configORMA?: DirectoryConfiguration;
  isWindows7?: boolean;
  /** Opens the page's store of passwords. Absent where the shell can keep no key. */
  passwordStoreKey?: string;
  assumedLastVersion?: string;
}

export interface CallStatus {
  isCallActive: boolean;
}

export interface TrayIconState extends CallStatus {
  isShareInProgress: boolean;
}

/** Names the video that may float while the window is in the background. */
export interface PictureInPictureTarget {
  testId: string;
  streamId: string;
}

export interface PageLogLine {
  moduleName: string;
  appData: string;
  scope?: string;
}

export interface SystemNotifyOptions {
  values?: Record<string, unknown>;
  /** What a click does, for desktops that show a button. Otherwise that reads "Open". */
  button?: MessageDescriptor;
  error?: boolean;
}

export interface CaptureSourceOptions {
  types: ('screen' | 'window')[];
  thumbnailSize?: { width: number; height: number };
}

export interface CaptureSource {
  id: string;
  name: string;
  /** Empty where there is no picture. */
  thumbnailDataURL: string;
}

export interface LogFiles {
  mainLogFile?: Uint8Array;
  mainOldLogFile?: Uint8Array;
}

/** Versions from `from` to `to`; without them the newest. */
export interface ReleaseRange {
  from?: SemanticVersion;
  to?: SemanticVersion;
}

export interface ReleaseNotesRange extends ReleaseRange {
  isPreview?: boolean;
}

export interface SerialPortInfo {
  path: string;
}

export interface SecretParameters {
  authorizeUrl: string;
}

export interface SecretResult {
  secret: string;
  state: string;
  origin: string;
}

export interface CertificateCheckParameters {
  requestUrl: string;
}

export interface CertificateCheckOptions {
  timeoutMs?: number;
}

export type CertificateCheckAnswer =
  { status: 'VALID' | 'OUT_OF_DATE' | 'REJECTED' } | { status: 'REQUIRES_CONFIRMATION'; fingerprint256: string };

/** Sent when the user trusts a certificate or the page forgets that trust, and for each stored trust at its start. */
export interface CertificateConfirmation {
  /** Host, with the port when it is not the default one. */
  origin: string;
  fingerprint256: string;
  isConfirmed: boolean;
}

/** Ties a request that can be cancelled to the message that cancels it. */
export interface RequestIdentity {
  requestId: string;
}
