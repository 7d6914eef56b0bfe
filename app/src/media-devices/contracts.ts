import type { AudioProcessor } from '@pelora/audio-utils';
import type { ExecutableAction, StorePublicApi } from '@pelora/framework';
import type { MediaDevicesPreferences } from '@pelora/sdk';
import type { InputKind } from '@pelora/system-devices';

/** The page's one store of local media: devices, the user's tracks, background, avatar and what is shared. */
export type MediaDevices = StorePublicApi<MediaDevicesState, MediaDevicesActions>;

/** Any value that tells one caller from another. Owners are compared by identity. */
export type MediaOwner = unknown;

// Devices

export type DiscoveryStatus = 'initial' | 'notAvailable' | 'requested' | 'available' | 'failed';
export type VideoSourceType = 'cam' | 'screenDemonstration';

type ResolutionMessageId =
  | 'resolutionAuto'
  | 'lowResolutionCIF'
  | 'averageResolution360p'
  | 'highResolution720p'
  | 'bestResolution1080p'
  | 'bestResolution4k';
type ResolutionSize = { id: string; width: number; height: number; aspectRatio: number };
export type VideoResolution = ResolutionSize & { token: { id: ResolutionMessageId } };
export type ResolutionOption = { id: string; translationId: ResolutionMessageId };
export type ShareResolution = ResolutionSize & ResolutionOption;

export type DeviceState = {
  id: string;
  deviceId: string;
  kind: string;
  label: string;
  /** The label, or a numbered stand-in for an empty one. */
  readableLabel: string;
  hasAccess: boolean;
  resolutions: ResolutionSize[];
};
export type DevicesState = { audioInput: DeviceState[]; audioOutput: DeviceState[]; video: DeviceState[] };
export type DeviceSelectionState = { currentDeviceId: string | undefined; preferredLabel: string | undefined };
export type SelectionsState = Record<keyof DevicesState, DeviceSelectionState>;

export type AudioInputSettings = {
  isActiveEchoCancellation: boolean;
  isActiveNoiseSuppression: boolean;
  isAvailable: boolean;
};
export type VideoDeviceSettings = {
  isActiveMirrorViewMode: boolean;
  isAvailable: boolean;
  resolutionId: string | undefined;
  resolutions: ResolutionOption[];
};
export type SecondCameraSettings = {
  deviceId: string | undefined;
  devices: Pick<DeviceState, 'deviceId' | 'label' | 'readableLabel'>[];
  isAvailable: boolean;
  resolutionId: string | undefined;
  resolutions: ResolutionOption[];
};

// The user's own sound and picture

export type UserMediaSettings = {
  /** From 0, which is muted, to `maxAudioVolume`. */
  audioVolume: number;
  maxAudioVolume: number;
  /** No microphone could be opened, and silence stands in for it. */
  isFakeMic: boolean;
  isMutedAudio: boolean;
  isMutedAudioByClient: boolean;
  isMutedAudioByServer: boolean;
  isMutedAudioByUser: boolean;
  /** Since an automatic answer, whether it was muted before or not. */
  isMutedAudioAutomatically: boolean;
  isMutedVideo: boolean;
  isMutedVideoByServer: boolean;
  isMutedVideoByUser: boolean;
  isBlockedVideoByServer: boolean;
  /** Only while this holds do the server's mutes count. */
  isServerControl: boolean;
  isRequestedStatusPermission: boolean;
  isSelfViewHidden: boolean;
};
export type AudioInputPreviewState = {
  isAvailable: boolean;
  isFailed: boolean;
  isLoading: boolean;
  track: MediaStreamTrack | undefined;
};
export type VideoPreviewState = {
  isFailed: boolean;
  isLoading: boolean;
  isAvatarTrackAvailable: boolean;
  isAvatarTrackFailed: boolean;
  isRealTrackAvailable: boolean;
  isRealTrackNotAvailable: boolean;
  /** The camera with its background, also while it is muted; the avatar where there is none. */
  previewTrack: MediaStreamTrack | undefined;
  realTrack: MediaStreamTrack | undefined;
};
/** `videoTrack` is what a call sends of the user. */
export type SelfViewState = { isValid: boolean; isLoading: boolean; videoTrack: MediaStreamTrack | undefined };
export type MainStreamSource = { videoTrack: MediaStreamTrack | undefined; isShareSource: boolean };

/** What a call needs at the moment. The avatar's track exists only while somebody has registered one, be it all false. */
export type MediaDemand = { audio: boolean; video: boolean; animateAvatar: boolean; preventSuspension: boolean };
export type CallStreamRequest = {
  owner?: MediaOwner;
  isScreencast?: boolean;
  isPresentationSecondStreamCall?: boolean;
};
export type CallStreamCancellation = { owner?: MediaOwner; onFinally?(): void };
export type LocalMediaMute = { device: 'microphone' | 'camera'; isMuted: boolean };
/** Is told when the user speaks into a muted microphone, and when that is over. */
export type MicrophoneLevelSubscriber = { showNotification(): void; hideNotification(): void };

// Pictures

export type StoredImage = { id: string; type: string; width: number; height: number; dataURL: string };
export type NamedImage = Omit<StoredImage, 'id'> & { name: string };

export type AvatarError = 'application' | 'processing' | 'size' | 'type';
export type AvatarPersistence = 'failed' | 'syncing' | 'synced';
/** In pixels of the chosen picture. */
export type CropArea = { x: number; y: number; width: number; height: number };

export type VideoBackgroundMode = 'none' | 'blur' | 'image' | 'video';
export type VideoBackgroundSource = {
  id: string;
  previewSrc: string;
  CIF: string;
  '360p': string;
  '720p': string;
  '1080p': string;
};
export type VideoBackgroundState = {
  mode: VideoBackgroundMode;
  blurStrength: number;
  image: StoredImage & { isBaseImage: boolean; isFailed: boolean; isLoading: boolean };
  isProcessing: boolean;
  selectedVideoSourceId: string | undefined;
  videoSources: VideoBackgroundSource[];
  videoTrackSettings: MediaTrackSettings;
};

// Tests of sound

export type AudioInputTestError =
  'device-unavailable' | 'recording-failed' | 'unsupported' | 'empty-recording' | 'playback-failed';
export type AudioInputTestState = {
  status: 'idle' | 'preparing' | 'recording' | 'ready' | 'playing' | 'failed';
  elapsedMs: number;
  durationMs: number;
  hasRecording: boolean;
  waveform: readonly number[] | undefined;
  error: AudioInputTestError | undefined;
};
export type AudioOutputTestStatus = 'idle' | 'playing' | 'failed';

// Headsets

export type HardwareCommand = 'answer' | 'hangup' | 'decline';
export type HardwareDisplayState = { isCallActive: boolean; isRingActive: boolean; isLockedToggleMute: boolean };
export type HardwareBinding = { owner: MediaOwner; onCommand(command: HardwareCommand): void };
export type HardwareSyncState = {
  devicesWithoutAutoSync: string[];
  isActiveAutoSync: boolean;
  isAnswerAnIncomingCall: boolean;
  isEndActiveCall: boolean;
  isMic: boolean;
  isMicInActiveCallOnly: boolean;
  isRejectAnIncomingCall: boolean;
  isSupportedHardware: boolean;
  isNotSyncedHardware: boolean;
  isRequestedHardware: boolean;
  isSyncedHardware: boolean;
};

// Sharing

export type ShareSourceType = 'screen' | 'file' | 'second-camera';
export type ShareDestination = 'presentation' | 'user-video';
/** A message's id, or a finished text. */
export type ShareMediaError = { idOrText: string; values?: Readonly<Record<string, unknown>> };
export type ShareMediaState = {
  destination: ShareDestination;
  isEnabledCaptureAudio: boolean;
  isReady: boolean;
  priorityStream: MediaStream | undefined;
} & (
  | { status: 'not-available' | 'requested' }
  | { status: 'failed'; error: ShareMediaError }
  | {
      status: 'available';
      stream: MediaStream;
      presentationStream: MediaStream | undefined;
      userVideoStream: MediaStream | undefined;
    }
);
export type ShareMediaUpdate =
  | { kind: 'begin'; sourceType: ShareSourceType }
  | { kind: 'complete' | 'replace'; stream: MediaStream }
  | { kind: 'fail'; error?: ShareMediaError }
  | { kind: 'set-destination'; destination: ShareDestination }
  | { kind: 'set-priority-stream'; stream?: MediaStream }
  | { kind: 'set-capture-audio'; enabled: boolean }
  | { kind: 'reset' };
export type ShareSettingsState = { resolutionId: string; resolutions: ShareResolution[] };

export type DesktopSource = { id: string; name: string; thumbnailDataURL: string; isEntireScreen: boolean };
export type ScreenShareSourcesState = {
  entireScreens: DesktopSource[];
  windows: DesktopSource[];
  selectedSourceId: string | undefined;
  prioritySourceId: string | undefined;
  resolution: ShareResolution | undefined;
  syncStatus: 'not-synced' | 'requested' | 'synced';
};
export type ScreenShareSourcesUpdate =
  { status: 'requested' | 'not-synced' } | { status?: 'synced'; sources: readonly DesktopSource[] };

export type SizeLimits = { maxWidth?: number; maxHeight?: number };
/** Captures a screen or a window, one request at a time. */
export type ScreenShareRequester = {
  requestShare(request: { sourceId: string } & SizeLimits): Promise<MediaStream>;
  requestUpdateVideoTrack(track: MediaStreamTrack, limits: SizeLimits): Promise<void>;
  cancelRequest(): void;
};

export type PdfPage = { pageNumber: number };
/** As much of an opened document as is needed to turn its pages. */
export type PdfDocument = {
  numPages: number;
  fingerprints: readonly string[];
  getPage(number: number): Promise<PdfPage>;
};
export type ShareFile = { kind: 'pdf'; document: PdfDocument } | ({ kind?: 'image' } & NamedImage);
export type ShareFileState = { isLoading: boolean } & (
  | { kind: 'empty' }
  | { kind: 'image'; image: StoredImage }
  | { kind: 'pdf'; pdf: { id: string; numberPage: number; numberPages: number; page: PdfPage | undefined } }
);
export type PdfNavigation = { kind: 'first' | 'last' | 'next' | 'prev' } | { kind: 'select'; numberPage: number };

// The store

export type MediaDevicesState = {
  /** Mixes the one audio track that calls send. */
  readonly audioProcessor: AudioProcessor;
  readonly systemDevicesPreferencesSnapshot: MediaDevicesPreferences;
  avatar: {
    getCropSource(): string | undefined;
    getError(): AvatarError | undefined;
    getImage(): StoredImage;
    getKind(): 'base' | 'custom';
    getPersistence(): AvatarPersistence;
    isApplying(): boolean;
  };
  mediaSharing: {
    getCaptureStream(): MediaStream | undefined;
    getFile(): ShareFileState;
    getFileShareReadinessError(): ShareMediaError | undefined;
    getMedia(): ShareMediaState;
    getResolution(): VideoResolution;
    getScreenShareReadinessError(): ShareMediaError | undefined;
    getScreenSources(): ScreenShareSourcesState;
    getSettings(): ShareSettingsState;
    hasEnabledCaptureAudio(): boolean;
    hasFileShareAvailable(): boolean;
    hasFileShareReady(): boolean;
    hasScreenShareAvailable(): boolean;
    hasScreenShareReady(): boolean;
    hasShareAvailable(): boolean;
    hasShareViewAvailable(): boolean;
    hasShareViewHidden(): boolean;
    hasShareViewUnavailable(): boolean;
  };
  mainStream: { getSource(): MainStreamSource };
  secondCamera: {
    getSettings(): SecondCameraSettings;
    getShareError(): ShareMediaError | undefined;
    getShareStream(): MediaStream | undefined;
    hasPreparationFailed(): boolean;
    hasPreparationLoading(): boolean;
    hasPrepared(): boolean;
    hasShareAvailable(): boolean;
    hasShareReady(): boolean;
    hasShareRequested(): boolean;
  };
  videoBackground: { getState(): VideoBackgroundState };
  systemDevices: {
    getAudioInputPreview(): AudioInputPreviewState;
    getAudioInputSettings(): AudioInputSettings;
    getAudioInputTest(): AudioInputTestState;
    getAudioOutputTest(): { status: AudioOutputTestStatus };
    getDevices(): DevicesState;
    getHardwareSync(): HardwareSyncState;
    getSelections(): SelectionsState;
    getSelfView(): SelfViewState;
    getStatus(): DiscoveryStatus;
    getUserMediaSettings(): UserMediaSettings;
    getVideoDeviceSettings(): VideoDeviceSettings;
    getVideoPreview(): VideoPreviewState;
    getVideoSource(): VideoSourceType;
    getVideoSources(): VideoSourceType[];
    hasSelfViewHidden(): boolean;
    hasVideoEnabled(): boolean;
  };
};

type Action<Parameters = void, Result = void> = ExecutableAction<Parameters, Result>;
/** An action whose runs belong to owners, and are cancelled by owner. */
type OwnedAction<Parameters, Result, Cancellation = { owner?: MediaOwner }> = Omit<
  Action<Parameters, Result>,
  'cancel'
> & { cancel(cancellation?: Cancellation): void };

export type DeviceActions = {
  /** With the kind whose list the user has opened: where the browser hides these devices, it asks for them once more. */
  refreshSystemDevices: Action<InputKind | undefined, { kind: 'updated' | 'failed' | 'cancelled' | 'unavailable' }>;
  /** Also switches echo cancellation on. */
  selectAudioInputDevice: Action<string>;
  selectVideoDevice: Action<string>;
  selectVideoDeviceAsCamera: Action<string>;
  selectVideoResolution: Action<string>;
  selectVideoSource: Action<VideoSourceType>;
  selectSecondCameraDevice: Action<string>;
  selectSecondCameraResolution: Action<string>;
  setEchoCancellation: Action<boolean>;
  setNoiseSuppression: Action<boolean>;
  setMirrorViewMode: Action<boolean>;
};

export type UserMediaActions = {
  /** The user's own mute and nothing else. The actions below also move the server's mute while that is in force. */
  setLocalMediaMute: Action<LocalMediaMute>;
  muteAudioFromUser: Action;
  /** For a call that was answered by itself: the next start knows nothing of it. */
  muteAudioAutomatically: Action;
  /** The microphone is as it was before that answer, unless the user has opened it meanwhile. */
  endAutomaticMute: Action;
  muteVideoFromUser: Action;
  unmuteAudioFromClient: Action;
  unmuteVideoFromClient: Action;
  muteAudioFromServer: Action;
  unmuteAudioFromServer: Action;
  muteVideoFromServer: Action;
  unmuteVideoFromServer: Action;
  blockVideoByServer: Action;
  unblockVideoByServer: Action;
  setServerControl: Action;
  unsetServerControl: Action;
  startRequestStatusPermission: Action;
  stopRequestStatusPermission: Action;
  selectRealMic: Action;
  saveAudioInputVolume: Action;
  setAudioInputVolume: Action<number>;
  hideSelfView: Action;
  showSelfView: Action;
  setSelfViewHidden: Action<boolean>;
};

export type CaptureActions = {
  acquireAudioInputPreview: Action<MediaOwner>;
  releaseAudioInputPreview: Action<MediaOwner>;
  acquireVideoPreview: Action<MediaOwner>;
  releaseVideoPreview: Action<MediaOwner>;
  /**
   * The stream keeps the camera open until its owner cancels or asks again. Its sound needs a demand for audio, and its
   * tracks belong to the store: never stop them.
   */
  requestMediaStreamForCall: OwnedAction<CallStreamRequest | undefined, MediaStream, CallStreamCancellation>;
  updateMediaActivity: Action<{ owner: MediaOwner; demand: MediaDemand }>;
  releaseMediaActivity: Action<MediaOwner>;
  subscribeMicrophoneLevel: Action<MicrophoneLevelSubscriber>;
  unsubscribeMicrophoneLevel: Action<MicrophoneLevelSubscriber>;
};

export type SoundTestActions = {
  startAudioInputTest: Action<{ owner: MediaOwner; getIsAvailable(): boolean }>;
  stopAudioInputTest: Action<MediaOwner>;
  playAudioInputTest: Action<{ owner: MediaOwner; volume: number }>;
  cancelAudioInputTest: Action<MediaOwner>;
  setAudioInputTestVolume: Action<{ owner: MediaOwner; volume: number }>;
  seekAudioInputTest: Action<{ owner: MediaOwner; positionMs: number }>;
  startAudioOutputTest: Action<{ soundUrl: string; volume: number }>;
  stopAudioOutputTest: Action;
  setAudioOutputTestVolume: Action<number>;
  /** Ends the speaker test first. */
  selectAudioOutputDevice: Action<string>;
};

export type HeadsetActions = {
  bindHardwareCommands: Action<HardwareBinding>;
  unbindHardwareCommands: Action<MediaOwner>;
  updateHardwareDisplay: Action<{ owner: MediaOwner; state: HardwareDisplayState }>;
  enableHardwareAutoSync: Action;
  disableHardwareAutoSync: Action;
};

export type BackgroundActions = {
  setVideoBackgroundMode: Action<VideoBackgroundMode>;
  setVideoBackgroundBlurStrength: Action<number>;
  setVideoBackgroundImage: Action<NamedImage>;
  resetVideoBackgroundImage: Action;
  selectVideoBackgroundSource: Action<string>;
};

/** With an owner, the first two tell whether the picture was taken. */
export type AvatarActions = {
  selectAvatarFiles: OwnedAction<readonly File[] | { files: readonly File[]; owner: MediaOwner }, boolean | undefined>;
  confirmAvatarCrop: OwnedAction<CropArea | { area: CropArea; owner: MediaOwner }, boolean | undefined>;
  cancelAvatarCrop: Action;
  removeAvatarImage: Action;
};

export type SecondCameraActions = {
  prepareSecondCamera: Action<MediaOwner>;
  cancelSecondCameraPreparation: Action<MediaOwner>;
  requestSecondCameraStream: Action<{ owner: MediaOwner; isAuto: boolean }, MediaStream>;
  commitSecondCameraStream: Action<MediaOwner>;
  releaseSecondCameraStream: Action<MediaOwner>;
};

export type ShareActions = {
  updateShareMediaReadiness: Action<boolean>;
  /** `execute` throws for "complete" of a share that isn't requested, and for "replace" of one that isn't available. */
  updateShareMedia: Action<ShareMediaUpdate>;
  replaceScreenShareSources: Action<ScreenShareSourcesUpdate>;
  selectScreenShareSource: Action<string | undefined>;
  setScreenSharePrioritySource: Action<DesktopSource | undefined>;
  selectShareResolution: Action<string>;
  toggleCaptureAudio: Action;
  toggleShareView: Action;
  hideShareView: Action;
  showShareView: Action;
  replaceShareFile: Action<ShareFile>;
  resetShareFile: Action;
  navigateSharePdfPage: Action<PdfNavigation>;
};

type MediaDevicesActions = DeviceActions &
  UserMediaActions &
  CaptureActions &
  SoundTestActions &
  HeadsetActions &
  BackgroundActions &
  AvatarActions &
  SecondCameraActions &
  ShareActions;

// The serial signal

export type SerialPort = { path: string };
export type HardwareNotificationPreferences = {
  isActiveHardwareNotification: boolean;
  selectedActivePort: SerialPort | undefined;
};
export type SerialSignalSource = {
  getSerialPorts(): Promise<readonly SerialPort[]>;
  onChangeSerialPorts(callback: (ports: readonly SerialPort[]) => void): (() => void) | undefined;
  /** Observable. */
  hasCallInProgress(): boolean;
  sendPowerOnToSerialPort(port: SerialPort): Promise<void>;
  sendPowerOffToSerialPort(): Promise<void>;
};

/** Switches a device at a serial port on while a call is in progress. */
export type HardwareNotificationStore = {
  state: Readonly<
    HardwareNotificationPreferences & {
      serialPorts: SerialPort[];
      isEmptySerialPorts: boolean;
      /** The selected port, while it is listed. */
      activePort: SerialPort | undefined;
    }
  >;
  commands: {
    activateHardwareNotification(): void;
    deactivateHardwareNotification(): void;
    setActivePort(path: string): void;
    setSerialPorts(ports: readonly SerialPort[]): void;
  };
  getPreferences(): HardwareNotificationPreferences;
  /** One source at a time. Returns its disconnect. */
  connect(source: SerialSignalSource): () => Promise<void>;
  destroy(): Promise<void>;
};
