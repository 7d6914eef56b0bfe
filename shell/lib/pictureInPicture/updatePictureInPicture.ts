import type { PictureInPictureTarget } from '@pelora/shell-bridge';

/**
 * Runs inside the page, where its text alone arrives: it may use nothing from outside itself. Lets the target's video
 * float, or closes the floating window that an earlier run opened. One that the user opened is left alone. What has to
 * outlive a run stands in attributes of the page's elements.
 *
 * `sessionId` names this stay of the main window in the background. True: there is nothing more to do in it.
 */
export async function updatePictureInPicture(
  target: PictureInPictureTarget | null,
  ownerId: string,
  sessionId: string,
): Promise<boolean> {
  const OWNER = 'data-shell-auto-picture-in-picture';
  const SESSION = `${OWNER}-session`;
  const STREAM = `${OWNER}-stream`;
  const CLOSING = `${OWNER}-closing`;
  const DISMISSED = `${OWNER}-dismissed`;
  const LEAVE = 'leavepictureinpicture';

  const isOwned = (element: Element) => element.getAttribute(OWNER) === ownerId;

  const playsStream = (element: HTMLVideoElement, streamId: string | null) => {
    const stream = element.srcObject;
    return stream instanceof MediaStream && stream.id === streamId;
  };

  const hasCurrentStream = (element: HTMLVideoElement, streamId: string | null) =>
    playsStream(element, streamId) &&
    (element.srcObject as MediaStream).getVideoTracks().some(({ readyState }) => readyState === 'live');

  const video =
    target &&
    [...document.querySelectorAll('video')].find(
      (element) => element.dataset.testid === target.testId && playsStream(element, target.streamId),
    );

  const isAvailable = (element: HTMLVideoElement, streamId: string) =>
    !element.disablePictureInPicture &&
    document.pictureInPictureEnabled &&
    element.readyState >= HTMLMediaElement.HAVE_METADATA &&
    hasCurrentStream(element, streamId);

  const mark = (element: Element, streamId: string) => {
    element.setAttribute(SESSION, sessionId);
    element.setAttribute(STREAM, streamId);
  };

  const unmark = (element: Element) => {
    if (isOwned(element)) for (const name of [OWNER, SESSION, STREAM]) element.removeAttribute(name);
  };

  const close = async (element: Element) => {
    element.setAttribute(CLOSING, ownerId);
    let onLeave = () => {};
    const left = new Promise<void>((resolve) => {
      onLeave = resolve;
    });
    element.addEventListener(LEAVE, onLeave);
    try {
      await Promise.race([document.exitPictureInPicture(), left]);
    } finally {
      element.removeEventListener(LEAVE, onLeave);
      element.removeAttribute(CLOSING);
    }
  };

  /** The floating window has two buttons: one pauses the video and dismisses it, the other leads back to the client. */
  const onLeave = ({ currentTarget }: Event) => {
    const element = currentTarget as HTMLVideoElement;
    if (!isOwned(element)) return;
    const openedIn = element.getAttribute(SESSION);
    const isByUser =
      openedIn !== null &&
      element.getAttribute(CLOSING) !== ownerId &&
      element.isConnected &&
      !element.disablePictureInPicture &&
      hasCurrentStream(element, element.getAttribute(STREAM));
    if (isByUser && element.paused) document.documentElement.setAttribute(DISMISSED, openedIn);
    else if (isByUser) globalThis.shellApi?.sendShowWindow({ isByUser: true });
    unmark(element);
  };

  const current = document.pictureInPictureElement;
  if (current) {
    if (!isOwned(current)) return true;
    if (target && video && current === video && isAvailable(video, target.streamId)) {
      mark(video, target.streamId);
      return true;
    }
    await close(current);
  }
  if (!target) return false;
  if (document.documentElement.getAttribute(DISMISSED) === sessionId) return true;
  if (!video || !isAvailable(video, target.streamId) || document.pictureInPictureElement) return false;

  video.setAttribute(OWNER, ownerId);
  mark(video, target.streamId);
  video.addEventListener(LEAVE, onLeave, { once: true });
  try {
    await video.requestPictureInPicture();
  } catch (error) {
    unmark(video);
    video.removeEventListener(LEAVE, onLeave);
    throw error;
  }
  if (video.isConnected && !video.disablePictureInPicture && hasCurrentStream(video, target.streamId)) return true;
  if (document.pictureInPictureElement === video) await close(video);
  return false;
}
