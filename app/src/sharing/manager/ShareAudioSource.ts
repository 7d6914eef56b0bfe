/*
 * Picks the stream whose sound goes to the mix and keeps the observable flags in step with it. A
 * reaction on the call and the share, the desktop audio methods and the track events of the chosen
 * stream all end in syncTrack, which compares the first live audio track with the one sent last.
 * Desktop audio arrives asynchronously, so an operation id decides whether a late stream is still
 * wanted. Desktop audio wins over the share's own stream, and without an active call there is no
 * source.
 */
import { OperationRelevance, watchReaction } from '@pelora/framework';
import { stopStreamTracks, stopTrack } from '@pelora/mediastream';
import { action, observable, runInAction } from 'mobx';

import type { MediaSharingDependencies } from '../contracts';
import { log } from './runSharingCommand';
import { ShareAudioMix } from './ShareAudioMix';

type Flags = { isCaptured: boolean; isPending: boolean; deferredStart: { run(): void } | undefined };

const TRACK_CHANGES = ['addtrack', 'removetrack'] as const;

const logStopFailure = (error: unknown) => log('failed to stop desktop audio tracks', error);

/** Decides what the mix carries during a call: the system's sound where that is captured, else the share's own. */
export class ShareAudioSource {
  readonly mix: ShareAudioMix | undefined;
  /**
   * The values are held by reference because deep is false: replacing deferredStart notifies
   * observers, while the object inside it stays plain.
   */
  readonly flags = observable.object<Flags>(
    { isCaptured: false, isPending: false, deferredStart: undefined },
    undefined,
    {
      deep: false,
    },
  );
  /** The volume at which the share's own sound begins. */
  getAudioVolume: (() => number) | undefined;
  private readonly relevance = new OperationRelevance();
  private readonly stopWatching: () => void;
  private stream: MediaStream | undefined;
  private track: MediaStreamTrack | undefined;
  private desktopStream: MediaStream | undefined;

  constructor(private readonly dependencies: MediaSharingDependencies) {
    const { mediaDevicesStore, callState } = dependencies;
    this.mix = callState && new ShareAudioMix(mediaDevicesStore.state.audioProcessor);
    this.stopWatching = watchReaction(
      () => [this.isCallActive, this.sharing.getMedia(), this.sharing.getCaptureStream()],
      () => {
        // A running request or a deferred start counts as desktop audio too, so the end of a call
        // also drops work that has not yet given a stream.
        const hasDesktopAudio = this.desktopStream || this.flags.isPending || this.flags.deferredStart;
        if (hasDesktopAudio && !this.isCallActive) this.stopDesktopAudio();
        this.chooseSource();
      },
      { compare: 'shallow', fireImmediately: true },
    );
  }

  async startDesktopAudio(sourceId: string): Promise<void> {
    const { desktopAudioCapture } = this.dependencies;
    if (!desktopAudioCapture || !this.mix) throw new Error('Desktop audio capture is unavailable');
    // The id is read after stopDesktopAudio, since that call cancels the operations before it. The
    // batch keeps reactions from seeing isPending go false and true again.
    const id = runInAction(() => {
      this.stopDesktopAudio();
      this.flags.isPending = true;
      return this.relevance.getCurrentOperationId();
    });
    try {
      const stream = await desktopAudioCapture.requestShare(sourceId);
      // A stream that comes after a later start, a stop or the end of the call is not stored, so
      // its tracks must be stopped here: no field would hold them for a later stop.
      if (this.relevance.hasCurrent(id) && this.isCallActive) this.desktopStream = stream;
      else await stopStreamTracks(stream).catch(logStopFailure);
    } finally {
      // A newer operation owns isPending by now, so an outdated one leaves it alone. This also
      // runs when the request rejects, and the rejection still reaches the caller.
      if (this.relevance.hasCurrent(id))
        runInAction(() => {
          this.flags.isPending = false;
          this.chooseSource();
        });
    }
  }

  readonly stopDesktopAudio = action(() => {
    // The tracks are gathered before the field is cleared, and stopped only after chooseSource has
    // moved the mix to another source.
    const tracks = this.desktopStream?.getTracks() ?? [];
    this.flags.deferredStart = undefined;
    this.relevance.cancelOperations();
    this.flags.isPending = false;
    this.dependencies.desktopAudioCapture?.cancelRequest();
    this.desktopStream = undefined;
    this.chooseSource();
    const shared = this.sharing.getCaptureStream()?.getTracks() ?? [];
    // A track that is also in the capture stream is still used by the share. With desktop tracks a
    // and b, and b in the capture stream too, only a is stopped.
    for (const track of tracks) if (!shared.includes(track)) stopTrack(track).catch(logStopFailure);
  });

  readonly deferDesktopAudio = action((run: () => void) => {
    // Outside these conditions the request to defer is dropped silently. A later one replaces the
    // earlier.
    if (this.dependencies.desktopAudioCapture && this.isCallActive && this.sharing.hasScreenShareAvailable())
      this.flags.deferredStart = { run };
  });

  readonly runDeferredStart = action(() => {
    const { deferredStart } = this.flags;
    // Cleared before the run, because the run may defer again and clearing afterwards would wipe
    // out that new start.
    this.flags.deferredStart = undefined;
    deferredStart?.run();
  });

  destroy(): void {
    // Stopping desktop audio can fall back to the capture stream, so the source is set to
    // undefined once the watch has ended, and the mix goes last.
    this.stopDesktopAudio();
    this.stopWatching();
    this.setSource(undefined);
    this.mix?.destroy();
  }

  private get sharing() {
    return this.dependencies.mediaDevicesStore.state.mediaSharing;
  }

  private get isCallActive(): boolean {
    return this.dependencies.callState?.hasCallActive() ?? false;
  }

  private chooseSource(): void {
    this.setSource(this.isCallActive ? (this.desktopStream ?? this.sharing.getCaptureStream()) : undefined);
  }

  private setSource(stream: MediaStream | undefined): void {
    // Removing before adding leaves one listener for each event even when the same stream is
    // chosen again.
    for (const change of TRACK_CHANGES) {
      this.stream?.removeEventListener(change, this.syncTrack);
      stream?.addEventListener(change, this.syncTrack);
    }
    this.stream = stream;
    this.syncTrack();
  }

  private readonly syncTrack = action(() => {
    const { mix, stream, desktopStream } = this;
    if (!mix) return;
    const [first] = stream?.getAudioTracks() ?? [];
    const track = first?.readyState === 'ended' ? undefined : first;
    if (track !== this.track) {
      this.track?.removeEventListener('ended', this.syncTrack);
      track?.addEventListener('ended', this.syncTrack);
      this.track = track;
      // The mix is told only when the track changes. A volume goes along only with the share's own
      // sound; desktop audio and a missing track pass undefined.
      mix.maybeSendShareAudioTrack(track && stream, track && !desktopStream ? this.getAudioVolume?.() : undefined);
    }
    // Where desktop capture exists, the share's own track does not count as captured; where it
    // does not exist, a live track of the share is enough.
    this.flags.isCaptured = Boolean(track && (desktopStream || !this.dependencies.desktopAudioCapture));
    if (!track) return;
    if (this.sharing.hasEnabledCaptureAudio()) mix.unmuteShareAudioTrack();
    else mix.muteShareAudioTrack();
  });
}
