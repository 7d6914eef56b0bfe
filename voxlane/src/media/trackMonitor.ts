/**
 * Watches one sender at a time by polling its track's size and by wrapping its replaceTrack
 * method. A changed size or a new track calls onChange and brings the polling back to the base
 * interval; otherwise the wait doubles up to 16 times that, from 1000 to 16000 ms by default.
 * Unsubscribing ends the polling and takes the wrapper off.
 */
const MAX_INTERVAL_FACTOR = 16;

/**
 * Tells when the picture that a sender sends changes its size, or when the sender gets another track. Browsers announce
 * neither, so the size is polled, less and less often while it stays.
 */
export class TrackMonitor {
  private sender: RTCRtpSender | undefined;
  private releaseSender = () => {};
  private timer: ReturnType<typeof setTimeout> | undefined;
  private width: number | undefined;
  private height: number | undefined;

  constructor(private readonly pollInterval = 1000) {}

  /** Watching the same sender once more changes nothing. */
  subscribe(sender: RTCRtpSender | undefined, onChange: () => void): void {
    if (sender && sender === this.sender) return;
    this.unsubscribe();
    if (!sender) return;

    this.sender = sender;
    const { replaceTrack } = sender;
    const watchedReplaceTrack = async (track: MediaStreamTrack | null) => {
      await replaceTrack.call(sender, track);
      // The subscription may have ended or moved to another sender during the wait, and must not
      // start polling again.
      if (this.sender !== sender) return;
      this.watchTrack(track, onChange);
      onChange();
    };
    sender.replaceTrack = watchedReplaceTrack;
    this.releaseSender = () => {
      // If something else has wrapped the method since, putting the old one back would throw that
      // wrapper away.
      if (sender.replaceTrack === watchedReplaceTrack) sender.replaceTrack = replaceTrack;
    };
    this.watchTrack(sender.track, onChange);
  }

  unsubscribe(): void {
    clearTimeout(this.timer);
    this.releaseSender();
    this.releaseSender = () => {};
    this.sender = undefined;
  }

  private watchTrack(track: MediaStreamTrack | null, onChange: () => void): void {
    clearTimeout(this.timer);
    if (!track) return;
    // Notes the starting size, so that the first poll doesn't report it as a change.
    this.remember(track);
    this.schedulePoll(track, onChange, this.pollInterval);
  }

  private remember(track: MediaStreamTrack): boolean {
    const { width, height } = track.getSettings();
    const hasChanged = width !== this.width || height !== this.height;
    this.width = width;
    this.height = height;
    return hasChanged;
  }

  private schedulePoll(track: MediaStreamTrack, onChange: () => void, interval: number): void {
    this.timer = setTimeout(() => {
      const hasChanged = this.remember(track);
      const longest = this.pollInterval * MAX_INTERVAL_FACTOR;
      // Scheduled before onChange runs, so that an unsubscribe made in there clears this timer
      // too.
      this.schedulePoll(track, onChange, hasChanged ? this.pollInterval : Math.min(interval * 2, longest));
      if (hasChanged) onChange();
    }, interval);
  }
}
