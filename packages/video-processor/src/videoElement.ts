const VIDEO_LOAD_TIMEOUT_MS = 15_000;

export type VideoSource = { source?: string; srcObject?: MediaStream };

/** Gives a video that already plays, without being in the document. */
export async function createVideoElement({ source, srcObject }: VideoSource): Promise<HTMLVideoElement> {
  if (source && srcObject) throw new Error('createVideoElement: pass either source or srcObject, not both');
  const video = document.createElement('video');
  video.crossOrigin = 'anonymous';
  video.muted = true;
  video.loop = true;
  video.controls = false;
  video.autoplay = false;
  video.preload = 'auto';
  const loaded = waitForMetadata(video, source);
  if (srcObject) video.srcObject = srcObject;
  else if (source) video.src = source;

  try {
    await loaded;
    video.width = video.videoWidth;
    video.height = video.videoHeight;
    await video.play();
    return video;
  } catch (error) {
    // Nobody gets this element, so nobody else could stop it from loading on.
    unload(video);
    throw error;
  }
}

export const loadVideoFromTrack = (track: MediaStreamTrack): Promise<HTMLVideoElement> =>
  createVideoElement({ srcObject: new MediaStream([track]) });

/** Also frees the file in memory that the video may have played. */
export function releaseVideoElement(video: HTMLVideoElement | undefined): void {
  if (!video) return;
  video.pause();
  video.remove();
  if (video.src.startsWith('blob:')) URL.revokeObjectURL(video.src);
  unload(video);
}

/** A browser keeps only some tens of players alive, and a dropped one counts until the garbage is collected. */
function unload(video: HTMLVideoElement) {
  video.removeAttribute('src');
  video.srcObject = null;
}

function waitForMetadata(video: HTMLVideoElement, source: string | undefined): Promise<void> {
  return new Promise((resolve, reject) => {
    const end = (settle: () => void) => () => {
      clearTimeout(timer);
      video.removeEventListener('loadedmetadata', succeed);
      video.removeEventListener('error', fail);
      settle();
    };
    const succeed = end(resolve);
    const fail = end(() => {
      const reason = video.error?.message || 'Video load failed';
      reject(new Error(source ? `${reason} (source: ${source})` : reason));
    });
    const timer = setTimeout(
      end(() => reject(new Error('Video load timeout'))),
      VIDEO_LOAD_TIMEOUT_MS,
    );
    video.addEventListener('loadedmetadata', succeed);
    video.addEventListener('error', fail);
  });
}
