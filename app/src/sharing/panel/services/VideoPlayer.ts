import { createBackgroundPlayerHost } from '@pelora/clients-ui';

import { createShareLogger } from '../context';
import type { VideoPlayback } from '../model/values';

type Handlers = { onReady(): void; onError(): void; onPlaybackChange(): void; onVolumeChange(): void };

const log = createShareLogger('VideoPlayer');

/** The one element that plays a chosen file. It moves between dialog, panel and a place out of sight. */
export class VideoPlayer {
  // It loops, since the end of the file would end its capture.
  readonly element = Object.assign(document.createElement('video'), {
    controls: true,
    playsInline: true,
    preload: 'auto',
    loop: true,
  });
  readonly sourceUrl: string;
  private readonly life = new AbortController();
  private playbackContainer: HTMLElement | undefined;

  constructor(
    file: File,
    private readonly parameters: Handlers,
  ) {
    this.sourceUrl = URL.createObjectURL(file);
  }

  load(): void {
    const { element, parameters } = this;
    const { signal } = this.life;
    // Leaving the page pauses the element, and that is not the user's wish.
    const whileInPage = (handler: () => void) => () => element.isConnected && handler();
    const restAtStart = () => element.currentTime === 0 && element.pause();
    element.addEventListener('play', whileInPage(parameters.onPlaybackChange), { signal });
    element.addEventListener('pause', whileInPage(parameters.onPlaybackChange), { signal });
    element.addEventListener('volumechange', whileInPage(parameters.onVolumeChange), { signal });
    element.addEventListener('timeupdate', restAtStart, { signal });
    // On a busy computer the file has moved on again by the time of the first "timeupdate" after its loop.
    element.addEventListener('seeking', restAtStart, { signal });
    element.addEventListener('canplaythrough', parameters.onReady, { signal, once: true });
    element.addEventListener('error', parameters.onError, { signal });
    element.src = this.sourceUrl;
  }

  attach(container: HTMLElement | undefined, shouldPlay = false): void {
    if (!container) {
      this.element.remove();
      return;
    }
    container.append(this.element);
    if (shouldPlay) this.element.play().catch(log.resolveDebugByMessage('failed to play'));
  }

  attachBackground(shouldPlay: boolean): void {
    this.playbackContainer ??= document.body.appendChild(createBackgroundPlayerHost());
    this.attach(this.playbackContainer, shouldPlay);
  }

  getPlayback(): VideoPlayback {
    const { volume, muted, paused } = this.element;
    return { volume, isMuted: muted, isPaused: paused };
  }

  pausePreview(): void {
    this.element.pause();
    this.parameters.onPlaybackChange();
    this.closePictureInPicture();
  }

  destroy(): void {
    const { element, life } = this;
    if (life.signal.aborted) return;
    life.abort();
    this.closePictureInPicture();
    element.pause();
    element.remove();
    this.playbackContainer?.remove();
    this.playbackContainer = undefined;
    // Only so does the element let go of the file.
    element.removeAttribute('src');
    element.load();
    URL.revokeObjectURL(this.sourceUrl);
  }

  private closePictureInPicture(): void {
    if (document.pictureInPictureElement !== this.element) return;
    document.exitPictureInPicture().catch(log.resolveDebugByMessage('failed to close picture-in-picture'));
  }
}
