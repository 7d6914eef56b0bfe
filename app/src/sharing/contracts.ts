import type { ShellApi } from '@pelora/shell-bridge';

import type {
  MediaDevices,
  MediaDevicesState,
  ShareDestination,
  ShareFile,
  ShareMediaError,
  ShareSourceType,
} from '../media-devices';

export type DesktopSourceType = 'screen' | 'window';
export type ThumbnailSize = { height: number; width: number };

/** The shell's part: only it can list screens and windows. */
export type DesktopCapture = {
  getSources(options: {
    types: DesktopSourceType[];
    thumbnailSize: ThumbnailSize;
  }): ReturnType<ShellApi['getSourcesDesktopCapturerWithoutSelf']>;
  reportSourceChanged(sourceId: string | undefined): void;
  subscribeHighLoad(callback: (isHighLoad: boolean) => void): () => void;
};

type DesktopAudioCapture = { requestShare(sourceId: string): Promise<MediaStream>; cancelRequest(): void };

/** Calls back at once, and at each change. */
export type ShareActivity = { subscribe(callback: (activity: { isActive: boolean }) => void): () => void };

export type MediaSharingDependencies = {
  mediaDevicesStore: MediaDevices;
  /** Observable. Without it no shared sound is mixed. */
  callState?: { hasCallActive(): boolean; hasActiveShare?(): boolean };
  desktopCapture: DesktopCapture;
  desktopAudioCapture?: DesktopAudioCapture;
  /** A slide show can be told from its presentation's window. */
  isSupportedWindowsSources: boolean;
  lostSourceDelay?: number;
  requestSourcesInterval?: number;
  thumbnailSize?: ThumbnailSize;
  presentationAudioMuteNotifications?: { show(): void; hide(): void };
  shareActivity: ShareActivity;
};

/** Each throws once the manager is destroyed. A failure of one without a result is only logged. */
export type MediaSharingCommands = {
  /** `getAudioVolume` gives the volume, from 0 to 1, at which the share's own sound begins. */
  beginShare(sourceType: ShareSourceType, getAudioVolume?: () => number): void;
  /** The store owns the stream when this returns. */
  completeShare(stream: MediaStream): void;
  replaceShare(stream: MediaStream): Promise<void>;
  failShare(error: ShareMediaError): void;
  resetShare(): Promise<void>;
  setDestination(destination: ShareDestination): void;
  setPriorityStream(stream: MediaStream | undefined): void;
  setCaptureAudioEnabled(isEnabled: boolean): void;
  toggleCaptureAudioEnabled(): void;
  selectSource(id: string | undefined): void;
  resetPrioritySource(): void;
  selectResolution(id: string): void;
  /** The polling rests while a presentation runs. */
  startSourcesPolling(types: DesktopSourceType[]): void;
  stopSourcesPolling(): void;
  forceUpdateSources(): void;
  replaceFile(file: ShareFile): Promise<void>;
  resetFile(): void;
  /** Keeps `start` until `toggleCaptureAudioEnabled` turns the sound on. */
  deferDesktopAudio(start: () => void): void;
  startDesktopAudio(sourceId: string): Promise<void>;
  stopDesktopAudio(): void;
};

export type MediaSharingState = MediaDevicesState['mediaSharing'] & {
  hasCapturedShareAudio(): boolean;
  /** The system's sound is captured, or waits to be switched on. */
  hasAvailableDesktopAudio(): boolean;
  hasPendingOrCapturedShareAudio(): boolean;
};

export type SharedSound = {
  readonly isAudioTrackActive: boolean;
  /** From 0 to 1. */
  setVolumeShareAudioTrack(volume: number): void;
  onChangeAudioTrackActive(callback: (isActive: boolean) => void): () => void;
};

/** Records what is shared, lists the screens and windows, and mixes the shared sound into the call's. */
export interface MediaSharingManager {
  commands: MediaSharingCommands;
  state: MediaSharingState;
  shareAudio: SharedSound | undefined;
  destroy(): Promise<void>;
}
