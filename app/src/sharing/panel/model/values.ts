/**
 * Names the modes, source kinds and states that the panel's models and services exchange, with the
 * defaults for a video file.
 */
export type ShareDisplayMode = 'hidden' | 'panel' | 'modal';
export type SourcePresentationType = 'video' | 'window' | 'screen';
export type ShareContentHint = 'detail' | 'motion' | 'text' | 'none';
export type ShareSourceTab = 'desktop' | 'video';
export type SizeOfShare = { width?: number; height?: number };
export type VideoPlayback = { volume: number; isMuted: boolean; isPaused: boolean };

export type DesktopCaptureSourceState = {
  /** Absent for a source that isn't listed. */
  type: 'screen' | 'window' | undefined;
  sourceId: string | undefined;
  isPrioritySource: boolean;
};

export const ALLOWED_VIDEO_FILE_EXTENSIONS = ['.mp4', '.webm', '.mkv'] as const;
/**
 * A file starts unmuted and paused; setSource puts this back for each new file.
 */
export const DEFAULT_VIDEO_PLAYBACK: VideoPlayback = { volume: 1, isMuted: false, isPaused: true };
