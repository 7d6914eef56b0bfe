import { createRequire } from 'node:module';

import type * as wrtc from '@roamhq/wrtc';

export type Wrtc = typeof wrtc;

let loaded: Wrtc | null | undefined;

/** The library behind all media. It is a native one, and not every computer has its binary: then there is none. */
export function loadWrtc(): Wrtc | null {
  if (loaded !== undefined) return loaded;
  try {
    loaded = createRequire(import.meta.url)('@roamhq/wrtc') as Wrtc;
    // The library crashes when a process that has received media just runs out.
    process.once('beforeExit', () => process.exit());
  } catch {
    loaded = null;
    console.warn('Practice server: calls have no picture and no sound, since @roamhq/wrtc has no binary here.');
  }
  return loaded;
}

/** Resolves once the local description names all ways to reach this end. */
export function gatherCandidates(connection: RTCPeerConnection): Promise<void> {
  return new Promise((resolve) => {
    const check = () => {
      if (connection.iceGatheringState !== 'complete') return;
      connection.removeEventListener('icegatheringstatechange', check);
      resolve();
    };
    connection.addEventListener('icegatheringstatechange', check);
    check();
  });
}
