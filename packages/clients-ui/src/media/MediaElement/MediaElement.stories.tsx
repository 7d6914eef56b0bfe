/*
 * Shows the video element mirrored as a camera preview, and the variant with a button that moves
 * it into a floating window. Both use a drawn picture as their stream, so no camera is needed.
 */
import { useState } from 'react';

import { IconButton } from '../../buttons/IconButton/IconButton';
import { VideoWrapperSettings } from '../VideoWrapperSettings/VideoWrapperSettings';
import { MediaElement } from './MediaElement';
import { MediaPictureInPicture } from './MediaPictureInPicture';
import { createTestPicture } from './testPicture';

export const CameraPreview = () => {
  // The initializer runs for the first render and the stream is then kept; a call in the render
  // body would start another endless drawing timer every time.
  const [stream] = useState(() => createTestPicture());
  return (
    <div style={{ width: 320 }}>
      <VideoWrapperSettings>
        <MediaElement mediaStream={stream} muted mirror />
      </VideoWrapperSettings>
    </div>
  );
};

/**
 * `activate` opens no real window here: it resolves at once, which shows the message, and its
 * `close` calls `onInactive`, which brings the video back.
 */
export const PictureInPicture = () => {
  const [stream] = useState(() => createTestPicture(150));
  return (
    <div style={{ position: 'relative', width: 320, height: 180, isolation: 'isolate' }}>
      <MediaPictureInPicture
        mediaStream={stream}
        muted
        transparent
        isEnabledPip
        activate={async (_video, onInactive) => ({ close: async () => onInactive(), removeListenerClose: () => {} })}
        errorHandle={(_level, error) => console.error(error)}
        renderPIP={({ active, onClick }) => (
          <div style={{ position: 'absolute', top: 8, right: 8, colorScheme: 'dark' }}>
            <IconButton
              icon={active ? 'pin_end' : 'picture_in_picture'}
              title={active ? 'Exit Picture-in-Picture' : 'Enter Picture-in-Picture'}
              size="small"
              color="light"
              onClick={onClick}
            />
          </div>
        )}
        pipMessage="Picture-in-picture playback"
      />
    </div>
  );
};
