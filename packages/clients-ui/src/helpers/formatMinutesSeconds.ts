/** "1:05"; minutes go on counting after an hour. */
export function formatMinutesSeconds(ms: number): string {
  const seconds = Math.floor(ms / 1000) % 60;
  return `${Math.floor(ms / 60_000)}:${String(seconds).padStart(2, '0')}`;
}
