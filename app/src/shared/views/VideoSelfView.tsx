/*
 * Shows a camera track, or a progress indicator while loading, in a frame whose proportions the
 * stylesheet can choose by `data-aspect`. Without a track and without loading the frame stays
 * empty.
 */
import './VideoSelfView.css';

import { CircularProgress, createBlock, MediaElement } from '@pelora/clients-ui';
import { trackToMediaStream } from '@pelora/mediastream';

export type VideoSelfViewProps = {
  videoTrack: MediaStreamTrack | undefined;
  isActiveMirrorViewMode: boolean;
  isLoading?: boolean;
};

const block = createBlock('video-self-view');

function videoAspectClass({ aspectRatio, width, height }: MediaTrackSettings = {}) {
  // A missing or zero `aspectRatio` falls back to width over height.
  const ratio = aspectRatio || (width && height && width / height);
  // The comparison is exact: 640 by 480 equals 4 / 3, and 352 by 288 equals 11 / 9. Other ratios,
  // and unknown ones, get 'sixteenToNine'.
  if (ratio === 4 / 3) return 'fourToThree';
  return ratio === 11 / 9 ? 'elevenToNine' : 'sixteenToNine';
}

/** A camera's picture in a frame of its own proportions, for those who are setting it up. */
export function VideoSelfView({ videoTrack, isActiveMirrorViewMode, isLoading = false }: VideoSelfViewProps) {
  return (
    <div className={block()} data-aspect={videoAspectClass(videoTrack?.getSettings())}>
      {isLoading && <CircularProgress active backdrop alignment="center" />}
      {!isLoading && videoTrack && (
        <MediaElement muted transparent mediaStream={trackToMediaStream(videoTrack)} mirror={isActiveMirrorViewMode} />
      )}
    </div>
  );
}
