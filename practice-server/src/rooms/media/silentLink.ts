import { createSilentAnswer } from '../../api/silentAnswer';
import type { MediaLink } from './mediaLink';

/** For computers without the media library: the client gets its tracks, and nothing ever comes on them. */
export class SilentLink implements MediaLink {
  readonly isWatched = false;

  showRoom(): void {}
  playRoom(): void {}
  showContent(): void {}

  answer(offer: string): Promise<string> {
    return Promise.resolve(createSilentAnswer(offer));
  }

  /** Without media it has nothing to offer. */
  offerRoom(): Promise<boolean> {
    return Promise.resolve(false);
  }

  offerContent(): Promise<boolean> {
    return Promise.resolve(false);
  }

  close(): void {}
}
