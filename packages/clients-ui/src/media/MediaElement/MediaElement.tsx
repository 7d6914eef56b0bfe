/*
 * Binds the props of a player to a real media element, mostly through one effect per property that
 * writes to the element directly. `MediaTag` renders the bare tag, and the effects share it
 * through one ref that is filled before they run. Values are compared before most writes, because
 * assigning a source again would restart loading. Other hooks restart playback after a failure or
 * after the floating window closes, and the last one lets go of the stream on unmount. A change
 * between audio and video remounts everything by key.
 */
import { applySinkId, reloadAfterFailure, setMediaElementVolume } from '@pelora/audio-utils';
import { TimeoutRequester } from '@pelora/timeout-requester';
import { noop } from '@pelora/utils';
import { type Ref, type RefObject, useEffect, useEffectEvent, useImperativeHandle, useRef } from 'react';

import { clientsUiLogger } from '../../logger';
import { MediaTag, type MediaTagProps } from './MediaTag';
import { pictureInPictureSession } from './pictureInPictureSession';

export type MediaElementProps = Omit<MediaTagProps, 'forwardedRef'> & {
  /** Without one the element keeps what it has, until it leaves the page. */
  mediaStream?: MediaStream;
  src?: string;
  /** The output device. */
  sinkId?: string;
  muted?: boolean;
  loop?: boolean;
  /** 0 to 1. */
  volume?: number;
  autoplay?: boolean;
  /** Stops whenever playback begins anew. */
  isPauseOnLoop?: boolean;
  /** The browser may float the video by itself. */
  isAutoPictureInPictureEnabled?: boolean;
  forwardedRef?: Ref<HTMLMediaElement>;
  onVolumeChange?: (volume: number) => void;
  /** Once, when the element can play to the end without a stop. */
  onCanPlayThrough?: (element: HTMLMediaElement) => void;
  onError?: (event: Event) => void;
};

type ElementRef = RefObject<HTMLMediaElement | null>;

/**
 * A refused start, for instance under the browser's autoplay rules, is logged and not thrown, so
 * callers may drop the promise.
 */
async function tryToPlay(element: HTMLMediaElement): Promise<void> {
  clientsUiLogger('play');
  try {
    await element.play();
    clientsUiLogger('play: success');
  } catch (error) {
    clientsUiLogger('play: error', error);
  }
}

function useMediaEvent(
  elementRef: ElementRef,
  type: keyof HTMLMediaElementEventMap,
  listener: (event: Event) => void,
): void {
  // Calls the listener of the latest render, so a new inline function from the parent doesn't
  // cause the event to be bound again.
  const onEvent = useEffectEvent(listener);
  useEffect(() => {
    const element = elementRef.current!;
    // Adding and removing must be given the same function, or the listener would stay on the
    // element.
    const listen = (event: Event) => onEvent(event);
    element.addEventListener(type, listen);
    return () => element.removeEventListener(type, listen);
  }, [elementRef, type]);
}

/** The browser pauses a video whose floating window the user closes. */
function useResumeAfterPictureInPicture(elementRef: ElementRef): void {
  useEffect(() => {
    const element = elementRef.current!;
    const resume = new TimeoutRequester();
    const listeners = new AbortController();
    const { signal } = listeners;
    // Follows the events instead of reading `element.paused`, which changes at once when the
    // browser pauses, while the pause event is delivered later.
    let isPlaying = false;
    element.addEventListener('play', () => (isPlaying = true), { signal });
    element.addEventListener('pause', () => (isPlaying = false), { signal });
    element.addEventListener(
      'leavepictureinpicture',
      () => {
        clientsUiLogger('fixPlaying: isPlaying', isPlaying);
        resume.request(() => {
          if (isPlaying) void tryToPlay(element);
        }, 0);
      },
      { signal },
    );
    // Cancelling the timer matters as much as removing the listeners: otherwise a pending resume
    // could call `play()` on an element that has left the page.
    return () => {
      listeners.abort();
      resume.cancelRequest();
    };
  }, [elementRef]);
}

function useRelease(elementRef: ElementRef): void {
  useEffect(() => {
    // Taken now, because React has already emptied the ref when the cleanup runs on unmount.
    const element = elementRef.current!;
    return () => {
      clientsUiLogger('update !!!UNSET!!! srcObject', element.srcObject);
      // The floating window belongs to the document, so it is closed only if it shows this very
      // element and not another video.
      if (document.pictureInPictureElement === element)
        document
          .exitPictureInPicture()
          .catch((error: unknown) => clientsUiLogger('exitPictureInPicture: error', error));
      // Drops the element's hold on the stream. The tracks are not stopped here, since the stream
      // came from outside.
      element.srcObject = null;
    };
  }, [elementRef]);
}

function BoundMediaElement({
  mediaStream,
  src,
  sinkId,
  muted,
  loop = false,
  volume,
  autoplay = true,
  isPauseOnLoop = false,
  isAutoPictureInPictureEnabled = false,
  forwardedRef,
  onVolumeChange,
  onCanPlayThrough = noop,
  onError = noop,
  ...tag
}: MediaElementProps) {
  const elementRef = useRef<HTMLMediaElement>(null);
  // A ban on floating wins over the offer: with `disablePictureInPicture` set, the browser isn't
  // given this video even if the automatic mode is on.
  const mayFloatByItself = tag.type !== 'audio' && isAutoPictureInPictureEnabled && !tag.disablePictureInPicture;

  // Hands the parent the same element, while the hooks here keep a ref of their own that exists
  // even if no `forwardedRef` is passed.
  useImperativeHandle(forwardedRef, () => elementRef.current!, []);

  // When the condition turns false or the component unmounts, the returned function takes the
  // offer back.
  useEffect(
    () => (mayFloatByItself ? pictureInPictureSession(elementRef.current as HTMLVideoElement) : undefined),
    [mayFloatByItself],
  );

  useMediaEvent(elementRef, 'error', onError);

  // Lets the recovery read the output device in use at the time of the failure, not the one from
  // the first render, without being set up again for each change.
  const getSinkId = useEffectEvent(() => sinkId);
  useEffect(() => reloadAfterFailure(elementRef.current!, () => getSinkId(), clientsUiLogger), []);

  useEffect(() => {
    const element = elementRef.current!;
    if (element.autoplay !== autoplay) element.autoplay = autoplay;
    const onReady = () => {
      onCanPlayThrough(element);
      // Playback may already have begun through the `autoplay` property, so `play()` is called
      // only while the element is still paused.
      if (element.paused && autoplay) void tryToPlay(element);
    };
    element.addEventListener('canplaythrough', onReady, { once: true });
    return () => element.removeEventListener('canplaythrough', onReady);
  }, [autoplay, onCanPlayThrough]);

  // A looping element jumps back to 0 without an `ended` event, so a time update at exactly 0
  // marks the new round. A seek to the start pauses it as well.
  useMediaEvent(elementRef, 'timeupdate', () => {
    if (isPauseOnLoop && elementRef.current?.currentTime === 0) elementRef.current.pause();
  });

  // Browsers also fire this event when only `muted` changes, so the callback may receive the same
  // volume again.
  useMediaEvent(elementRef, 'volumechange', () => onVolumeChange?.(elementRef.current!.volume));

  useEffect(() => {
    const element = elementRef.current!;
    clientsUiLogger('update srcObject mediaStream', mediaStream, element.srcObject);
    // No stream means leave the old one in place. The same stream is skipped, as assigning it
    // again would interrupt the picture.
    if (!mediaStream || element.srcObject === mediaStream) return;
    clientsUiLogger('update !!!SET!!! srcObject');
    element.srcObject = mediaStream;
  }, [mediaStream]);

  useEffect(() => {
    const element = elementRef.current!;
    clientsUiLogger('update src mediaStream');
    // As with streams, a missing address keeps the current source. While `srcObject` is set, the
    // element plays that and not `src`.
    if (!src || element.src === src) return;
    clientsUiLogger('update !!!SET!!! src');
    element.src = src;
  }, [src]);

  useResumeAfterPictureInPicture(elementRef);

  useEffect(() => {
    const element = elementRef.current!;
    // Undefined leaves the sound to the element, so a mute set through its controls isn't
    // overwritten.
    if (muted === undefined) return;
    clientsUiLogger('update muted', muted, element.muted);
    if (element.muted === muted) return;
    clientsUiLogger('update !!!SET!!! muted');
    element.muted = muted;
  }, [muted]);

  useEffect(() => {
    const element = elementRef.current!;
    clientsUiLogger('update loop', loop, element.loop);
    if (element.loop === loop) return;
    clientsUiLogger('update !!!SET!!! loop');
    element.loop = loop;
  }, [loop]);

  useEffect(() => {
    // Compared with undefined, because 0 is a valid volume and has to be applied.
    if (volume !== undefined) setMediaElementVolume(elementRef.current!, volume, clientsUiLogger);
  }, [volume]);

  useEffect(() => {
    applySinkId(elementRef.current!, sinkId, clientsUiLogger).catch((error: unknown) =>
      clientsUiLogger('error', error),
    );
  }, [sinkId]);

  // Stays last, since cleanups run in order: by then the listeners are gone and the resume timer
  // is cancelled, so closing the floating window here can't start playback again.
  useRelease(elementRef);

  return <MediaTag {...tag} forwardedRef={elementRef} />;
}

/** A video or audio element that plays a live stream or a file. */
export function MediaElement(props: MediaElementProps) {
  // The other kind is another element, to which everything has to be bound anew.
  return <BoundMediaElement key={props.type === 'audio' ? 'audio' : 'video'} {...props} />;
}
