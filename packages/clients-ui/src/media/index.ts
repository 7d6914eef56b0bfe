export { AudioInputLevel, type AudioInputLevelProps } from './AudioInputLevel/AudioInputLevel';
export { OnAir, type OnAirProps } from './OnAir/OnAir';
export { AudioInputTestPlayer, type AudioInputTestPlayerProps } from './AudioInputTestPlayer/AudioInputTestPlayer';
export { ChannelsVolumeSwitch, type ChannelsVolumeSwitchProps } from './ChannelsVolumeSwitch/ChannelsVolumeSwitch';
export { HlsErrorCause, type HlsPlayerError } from './HlsVideoPlayer/hlsPlayerError';
export { HlsVideoPlayer, type HlsVideoPlayerProps } from './HlsVideoPlayer/HlsVideoPlayer';
export { MediaElement, type MediaElementProps } from './MediaElement/MediaElement';
export {
  type FloatingVideo,
  MediaPictureInPicture,
  type MediaPictureInPictureProps,
} from './MediaElement/MediaPictureInPicture';
export { createBackgroundPlayerHost, MediaPlayerHost } from './MediaElement/MediaPlayerHost';
export { StreamPreview, type StreamPreviewProps } from './StreamPreview/StreamPreview';
export { VideoPosition, VideoPositioning, type VideoPositioningProps } from './VideoPositioning/VideoPositioning';
export {
  type TilePosition,
  type TileState,
  type TileStore,
  VideoTileFactory,
  type VideoTileProps,
} from './VideoPositioning/VideoTileFactory';
export { VideoWrapperSettings } from './VideoWrapperSettings/VideoWrapperSettings';
export { Visualizer, type VisualizerProps } from './Visualizer/Visualizer';
export { VolumeFlash, type VolumeFlashProps } from './VolumeLayout/VolumeFlash';
export { VolumeLayout, type VolumeLayoutProps } from './VolumeLayout/VolumeLayout';
export { Watermark, type WatermarkProps } from './Watermark/Watermark';
