/*
 * Plays one sound through one audio element. Loading starts in the constructor, and play then
 * applies the speaker, the volume and the position before it starts the element. One promise
 * reports the outcome to every caller of play, whether the sound ends, is stopped or fails. The
 * abort signal both removes the listeners and marks the player as stopped, after which it cannot
 * be started again.
 */
import { applySinkId, setMediaElementVolume } from '@pelora/audio-utils';
import { noop } from '@pelora/utils';

import { createMediaLogger } from '../store/logger';
import type { TestPlayer, TestPlayerOptions } from './AudioOutputTestService';

const log = createMediaLogger('AudioFilePlayer');

/** Plays a recording once, from any position, on the chosen speaker or not at all. */
export class AudioFilePlayer implements TestPlayer {
  private readonly element = new Audio();
  private readonly listening = new AbortController();
  private readonly finished = Promise.withResolvers<void>();
  private readonly sinkId: string | undefined;
  private volume: number;
  /**
   * Keeps the last position asked for, because the element can take it over only when its metadata
   * is there.
   */
  private pendingPosition = 0;
  private hasMetadata = false;

  constructor({ url, sinkId, volume, onTimeUpdate }: TestPlayerOptions) {
    this.sinkId = sinkId;
    this.volume = volume;
    // A failure can come before anyone has called play, and it would then be reported as an
    // unhandled rejection.
    this.finished.promise.catch(noop); // told to whoever plays
    const { signal } = this.listening;
    this.element.addEventListener('loadedmetadata', () => this.handleMetadata(), { signal });
    this.element.addEventListener('timeupdate', () => onTimeUpdate?.(this.getCurrentTime()), { signal });
    this.element.addEventListener('ended', () => void this.stop(), { signal });
    this.element.addEventListener('error', () => this.fail(), { signal });
    this.element.src = url;
    this.element.load();
  }

  private get isStopped(): boolean {
    return this.listening.signal.aborted;
  }

  /** Settles when the sound has ended or was stopped. */
  play(): Promise<void> {
    // After a stop nothing is begun, and the caller just gets the promise that has already
    // settled.
    if (!this.isStopped) this.begin().catch((error: unknown) => this.fail(error));
    return this.finished.promise;
  }

  async stop(): Promise<void> {
    this.cleanUp();
    this.finished.resolve();
  }

  seek(seconds: number): void {
    this.pendingPosition = seconds;
    this.applyPosition();
  }

  getCurrentTime(): number {
    return this.hasMetadata ? this.element.currentTime : this.pendingPosition;
  }

  setVolume(volume: number): void {
    this.volume = volume;
    setMediaElementVolume(this.element, volume, log);
  }

  private async begin(): Promise<void> {
    await applySinkId(this.element, this.sinkId, { debug: log, strict: true });
    // The player may have been stopped while the speaker was being applied, and the element then
    // has no source left to play.
    if (this.isStopped) return;
    this.setVolume(this.volume);
    this.applyPosition();
    await this.element.play();
    // Catches a stop that came while the element was starting.
    if (this.isStopped) this.element.pause();
  }

  private applyPosition(): void {
    if (this.hasMetadata) this.element.currentTime = this.pendingPosition;
  }

  private handleMetadata(): void {
    this.hasMetadata = true;
    // An exception in an event listener would reach nobody, and the promise would stay pending.
    // Here it becomes a failed playback.
    try {
      this.applyPosition();
    } catch {
      this.fail();
    }
  }

  private fail(error: unknown = new Error('Microphone recording playback failed')): void {
    this.cleanUp();
    // This has no effect once the promise has settled, so a start that is cut short by stop does
    // not turn into a failure afterwards.
    this.finished.reject(error);
  }

  private cleanUp(): void {
    if (this.isStopped) return;
    // The listeners go first, because emptying the element below can fire events of its own.
    // Removing the source and loading again makes the element let go of the sound.
    this.listening.abort();
    this.hasMetadata = false;
    this.element.pause();
    this.element.removeAttribute('src');
    this.element.load();
  }
}
