/*
 * Picks the link for a connection: `PeerLink` when `loadWrtc` gives something, `SilentLink`
 * otherwise.
 */
import type { MediaLink } from './mediaLink';
import { type LinkOptions, PeerLink } from './peerLink';
import { SilentLink } from './silentLink';
import { loadWrtc } from './wrtc';

export function createLink(options: LinkOptions): MediaLink {
  const wrtc = loadWrtc();
  return wrtc ? new PeerLink(wrtc, options) : new SilentLink();
}
