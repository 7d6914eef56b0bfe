import type { EffectKind, VideoProcessingNotifications } from '../core/notifications';
import { throttleWindow } from '../store/throttleWindow';

const LOW_FPS_THRESHOLD = 14;
const LOW_FPS_SHOW_THROTTLE_MS = 15_000;
const LOW_FPS_HIDE_THROTTLE_MS = 10_000;

type WarningOptions = {
  notifications: VideoProcessingNotifications;
  getMode(): EffectKind;
  /** The user has agreed to do without the effect. */
  onDeactivate(): void;
};

/** Warns when the frame rate stays low, and takes the warning back when it stays good. */
export class LowFrameRateWarning {
  /** The mode may have changed since, and each has a warning of its own. */
  private shownMode: EffectKind | undefined;
  private readonly showLater = throttleWindow((fps: number) => this.show(fps), LOW_FPS_SHOW_THROTTLE_MS);
  private readonly hideLater = throttleWindow(() => this.hide(), LOW_FPS_HIDE_THROTTLE_MS);

  constructor(private readonly options: WarningOptions) {}

  handleFps(fps: number): void {
    if (fps < LOW_FPS_THRESHOLD) {
      this.hideLater.cancel();
      this.showLater(fps);
    } else {
      this.showLater.cancel();
      this.hideLater();
    }
  }

  reset(): void {
    this.showLater.cancel();
    this.hideLater.cancel();
    this.hide();
  }

  private show(fps: number): void {
    const { notifications, getMode, onDeactivate } = this.options;
    const mode = getMode();
    if (mode !== this.shownMode) this.hide();
    this.shownMode = mode;
    notifications.publish({ mode, fps, onDeactivate });
  }

  private hide(): void {
    if (this.shownMode) this.options.notifications.clear(this.shownMode);
    this.shownMode = undefined;
  }
}
