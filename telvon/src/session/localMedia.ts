import { logger } from './logger';
import type { RTCSession } from './rtcSession';

/** Camera and microphone of one call: given by the caller, or opened here and then closed with the call. */
export class LocalMedia {
  #ownStream: MediaStream | undefined;

  constructor(private readonly session: RTCSession) {}

  /** Gives null for a call that sends nothing. Rejects when the user or the machine denies it. */
  async open(given: MediaStream | undefined, constraints: MediaStreamConstraints): Promise<MediaStream | null> {
    if (given) return given;
    if (!constraints.audio && !constraints.video) return null;
    try {
      this.#ownStream = await navigator.mediaDevices.getUserMedia(constraints);
    } catch (error) {
      logger.warn('emit "getusermediafailed" [error:%o]', error);
      if (!this.session.isEnded()) this.session.emit('getusermediafailed', error);
      throw error;
    }
    // Hung up while the user was being asked.
    if (this.session.isEnded()) this.close();
    return this.#ownStream ?? null;
  }

  close(): void {
    if (!this.#ownStream) return;
    logger.debug('close() | closing local MediaStream');
    for (const track of this.#ownStream.getTracks()) track.stop();
    this.#ownStream = undefined;
  }
}
