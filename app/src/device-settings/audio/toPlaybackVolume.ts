/** The application's volume is a percentage; players take 0 to 1. */
export const toPlaybackVolume = (percent: number): number =>
  Number.isFinite(percent) ? Math.min(Math.max(percent / 100, 0), 1) : 0;
