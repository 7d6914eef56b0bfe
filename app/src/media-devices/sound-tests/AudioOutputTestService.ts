/*
 * Plays either the speaker test or an owner's recording, and makes sure that the two never
 * overlap. A request passes through `prepare`, which ends the sound before it, waits for that
 * player to stop and then plays the new one; `apply` or `onError` settles it. `session` and
 * `player` describe the current sound and are cleared together in `endPlayback`, while
 * `pendingStop` is the tail of a chain of players still being stopped.
 */
import { createAudioPlayer, type AudioPlayer } from '@pelora/audio-utils';
import { StagedOperationService, type OperationContext } from '@pelora/framework';

import type { MediaOwner } from '../contracts';
import type { MediaContext } from '../store/context';
import { createMediaLogger, errorNameOf } from '../store/logger';

const log = createMediaLogger('AudioOutputTestService');

export type PlaybackResult = 'stopped' | 'ended' | 'failed';

export type TestPlayer = AudioPlayer & { seek?(seconds: number): void };
export type TestPlayerOptions = {
  url: string;
  sinkId: string | undefined;
  strictSinkId: boolean;
  volume: number;
  onTimeUpdate?: (seconds: number) => void;
};
export type CreateTestPlayer = (options: TestPlayerOptions) => TestPlayer;

type PlaybackRequest = {
  soundUrl: string;
  volume: number;
  /** Without one it is the speaker test, which alone shows in the status. */
  owner?: MediaOwner;
  positionMs?: number;
  /** Is called exactly once. */
  onSettled?: (result: PlaybackResult) => void;
  onTimeUpdate?: (seconds: number) => void;
};

/** Plays one sound at a time on the chosen speaker. The next begins only when the one before has stopped. */
export class AudioOutputTestService extends StagedOperationService<MediaContext, PlaybackRequest, TestPlayer> {
  /**
   * Undefined while a request still waits for the player before it, although `session` is already
   * set.
   */
  private player: TestPlayer | undefined;
  private session: PlaybackRequest | undefined;
  private pendingStop: Promise<void> | undefined;

  constructor(
    context: MediaContext,
    private readonly createOwnedPlayer?: CreateTestPlayer,
  ) {
    super(context);
  }

  /** Fulfils when the sound is over, also by a failure. */
  async start(request: PlaybackRequest): Promise<void> {
    await this.runOperation(request);
  }

  /** With an owner, only that owner's sound. */
  async stop(owner?: MediaOwner): Promise<void> {
    if (!this.mayControl(owner)) return;
    // The operation is cancelled before the playback is ended, and the promise fulfils only after
    // the player has really stopped. `onSettled` is called earlier, without that wait.
    this.cancelOperation();
    this.instance.systemDevices.setAudioOutputTestStatus('idle');
    this.endPlayback('stopped');
    await this.pendingStop;
  }

  setVolume(volume: number, owner?: MediaOwner): void {
    if (!this.mayControl(owner) || !this.session) return;
    // Kept in the session too, because there may be no player yet: a volume of 0.25 set during the
    // wait is the one the player is created with.
    this.session.volume = volume;
    try {
      this.player?.setVolume(volume);
    } catch (error) {
      this.failPlayback(error);
    }
  }

  seek(positionMs: number, owner: MediaOwner): void {
    if (!this.session || this.session.owner !== owner) return;
    this.session.positionMs = positionMs;
    // The player counts in seconds, so 1500 ms becomes 1.5. Without a player, the position stored
    // above is used when one is made.
    this.player?.seek?.(positionMs / 1000);
  }

  protected async prepare(request: PlaybackRequest, context: OperationContext): Promise<TestPlayer> {
    const { systemDevices } = this.instance;
    systemDevices.setAudioOutputTestStatus('idle');
    this.endPlayback('stopped');
    // A copy, since `setVolume` and `seek` change it, and its identity tells this request from a
    // later one with the same content.
    const session = { ...request };
    this.session = session;
    if (this.pendingStop) await this.pendingStop;
    // Another request or a stop may have come during the wait, so this is checked before a player
    // is created.
    context.checkCancellation();

    const isOwned = session.owner !== undefined;
    // Only owned sounds use the given factory. The speaker test takes the standard player, as does
    // an owned sound when no factory was given.
    const createPlayer: CreateTestPlayer = (isOwned && this.createOwnedPlayer) || createAudioPlayer;
    const player = createPlayer({
      url: session.soundUrl,
      sinkId: this.deviceId,
      strictSinkId: isOwned,
      volume: session.volume,
      onTimeUpdate: (seconds) => {
        // A player that is still stopping may report its time once more; that must not move the
        // position of the next sound.
        if (this.session === session) session.onTimeUpdate?.(seconds);
      },
    });
    this.player = player;
    // Done before `play`, so that the sound begins at the chosen position and not at its start.
    player.seek?.((session.positionMs ?? 0) / 1000);
    if (!isOwned) systemDevices.setAudioOutputTestStatus('playing');
    // Has to last until the sound is over, because `apply` follows and reports `ended`.
    await player.play();
    return player;
  }

  protected beforeApply(player: TestPlayer): TestPlayer {
    return player;
  }

  protected apply(): void {
    this.instance.systemDevices.setAudioOutputTestStatus('idle');
    this.endPlayback('ended');
  }

  protected override onError({ error }: { error: unknown }): void {
    this.failPlayback(error);
  }

  protected override onDispose(): void {
    this.endPlayback('stopped');
  }

  private get deviceId(): string | undefined {
    return this.instance.systemDevices.userDevices.audioOutputDevice.deviceId;
  }

  private mayControl(owner: MediaOwner): boolean {
    // Without an owner any sound may be controlled. With one, a sound of somebody else or no sound
    // at all gives false.
    return !this.isServiceDestroyed && (owner === undefined || owner === this.session?.owner);
  }

  private failPlayback(error: unknown): void {
    this.cancelOperation();
    // Read before `endPlayback` clears the session. The failure of an owned sound is told only
    // through `onSettled`.
    if (this.session?.owner === undefined) this.instance.systemDevices.setAudioOutputTestStatus('failed');
    this.endPlayback('failed');
    log('playback failed', { deviceId: this.deviceId, errorName: errorNameOf(error) });
  }

  private endPlayback(result: PlaybackResult): void {
    // Both fields are emptied before `onSettled` runs, so a second ending finds no session and
    // can't settle it again, and the callback may start another sound.
    const { player, session } = this;
    this.player = undefined;
    this.session = undefined;
    if (player) this.queueStop(player);
    session?.onSettled?.(result);
  }

  private queueStop(player: TestPlayer): void {
    const previous = this.pendingStop;
    // Players stop one after another: with A still stopping, B waits for A, and a new sound waits
    // for B.
    const stopInTurn = async () => {
      if (previous) await previous;
      await player.stop();
    };
    // The error is caught within the chain, so a player that fails to stop doesn't block the
    // sounds after it.
    const stopping: Promise<void> = stopInTurn()
      .catch((error: unknown) => log('failed to stop playback', { errorName: errorNameOf(error) }))
      .finally(() => {
        // If another stop was queued meanwhile, the field already holds that later promise and
        // must be kept.
        if (this.pendingStop === stopping) this.pendingStop = undefined;
      });
    this.pendingStop = stopping;
  }
}
