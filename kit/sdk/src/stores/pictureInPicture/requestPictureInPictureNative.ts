import { createFeatureLogger } from '@pelora/features';

const log = createFeatureLogger('requestPictureInPictureNative');

/** Moves a video into the browser's own small window. `onClose` runs when the user leaves it there. */
export async function requestPictureInPictureNative(video: HTMLVideoElement, onClose: () => void) {
  if (!('requestPictureInPicture' in video)) throw new Error('requestPictureInPicture is not supported');
  await video.requestPictureInPicture();
  log('start');

  const handleLeave = () => {
    log('handleLeave: video.paused', video.paused);
    // The small window has a pause button, and the page has none to go on with.
    if (video.paused) video.play().catch((error: unknown) => log('play error:', error));
    onClose();
  };
  video.addEventListener('leavepictureinpicture', handleLeave);
  return {
    removeListenerClose: () => video.removeEventListener('leavepictureinpicture', handleLeave),
    close: async () => {
      if (document.pictureInPictureElement !== video) return;
      log('close');
      await document.exitPictureInPicture();
    },
  };
}
