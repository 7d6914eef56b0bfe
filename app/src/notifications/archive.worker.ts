/*
 * Zips each posted record of files at level 4 and transfers the result's buffer back, so the
 * finished archive isn't copied between threads.
 */
import { zipSync } from 'fflate';

self.addEventListener('message', ({ data }: MessageEvent<Record<string, Uint8Array>>) => {
  const archive = zipSync(data, { level: 4 });
  self.postMessage(archive, { transfer: [archive.buffer] });
});
