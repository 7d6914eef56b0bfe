/** Sliders count in millionths of a second. */
export const SLIDER_TIME_SCALE = 1_000_000;

const toTwoDigits = (value: number) => String(value).padStart(2, '0');

/** How far behind the live edge: "-01:23", and "00:00" at the edge. `value` is that of a slider. */
export function formatPlaybackTime(value: number): string {
  const seconds = Math.floor(value / SLIDER_TIME_SCALE);
  const sign = value > 0 ? '-' : '';
  return `${sign}${toTwoDigits(Math.floor(seconds / 60))}:${toTwoDigits(seconds % 60)}`;
}

/** Up to which second the video is loaded without a gap from where it plays. */
export function getBufferedEnd({ buffered, currentTime }: Pick<HTMLMediaElement, 'buffered' | 'currentTime'>): number {
  for (let index = buffered.length - 1; index >= 0; index -= 1)
    if (Math.floor(buffered.start(index)) <= currentTime) return buffered.end(index);
  return 0;
}
