/*
 * Shows a paused player on the local stream, and one whose address yields no playlist, so that its
 * loader stays.
 */
import { HlsVideoPlayer } from './HlsVideoPlayer';

const stream = new URL('./testStream/stream.m3u8', import.meta.url).href;

export const Streams = () => (
  <>
    <div style={{ width: 400, height: 260 }}>
      <HlsVideoPlayer src={stream} isMuted isPlaying={false} isOnAir={false} />
    </div>
    <div style={{ width: 400, height: 260 }}>
      <HlsVideoPlayer src="data:," isMuted isPlaying={false} isOnAir />
    </div>
  </>
);
