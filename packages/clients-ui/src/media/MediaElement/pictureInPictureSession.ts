import { clientsUiLogger } from '../../logger';

type Handler = () => void;

/** One for each video that may float; the browser knows the last. */
const handlers = new Set<Handler>();

/** Tells the browser what to do when it wants to float a video, as it does when the user goes to another window. */
function install(handler: Handler | null): void {
  // Browsers know this action before the types do.
  navigator.mediaSession.setActionHandler('enterpictureinpicture' as MediaSessionAction, handler);
}

function canFloatByItself(element: HTMLVideoElement): boolean {
  const session = navigator.mediaSession as MediaSession | undefined;
  return (
    typeof session?.setActionHandler === 'function' &&
    typeof element.requestPictureInPicture === 'function' &&
    document.pictureInPictureEnabled
  );
}

/**
 * Offers a video for the floating window that the browser opens by itself. The latest offer counts; when it is taken back,
 * the one before it does. Returns what takes it back, or nothing where the browser opens no such window.
 */
export function pictureInPictureSession(element: HTMLVideoElement): (() => void) | undefined {
  if (!canFloatByItself(element)) return undefined;
  let isOffered = true;

  const enter = async () => {
    if (!isOffered || element.disablePictureInPicture || document.pictureInPictureElement === element) return;
    try {
      await element.requestPictureInPicture();
      if (!isOffered && document.pictureInPictureElement === element) await document.exitPictureInPicture();
    } catch (error) {
      clientsUiLogger('requestPictureInPicture: error', error);
    }
  };
  const handler = () => void enter();

  try {
    install(handler);
  } catch (error) {
    clientsUiLogger('enterpictureinpicture is not supported', error);
    return undefined;
  }
  handlers.add(handler);

  return () => {
    isOffered = false;
    const wasLast = [...handlers].at(-1) === handler;
    handlers.delete(handler);
    if (!wasLast) return;
    try {
      install([...handlers].at(-1) ?? null);
    } catch (error) {
      clientsUiLogger('enterpictureinpicture cleanup: error', error);
    }
  };
}
