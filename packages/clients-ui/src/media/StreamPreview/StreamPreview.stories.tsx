/*
 * Shows two previews in a narrow column, an active one and one with a longer title.
 */
import { StreamPreview } from './StreamPreview';

/**
 * Encoded, because the markup's angle brackets, quotes and spaces can't stand as they are in an
 * address.
 */
const picture = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 9"><rect width="16" height="9" fill="steelblue"/><circle cx="8" cy="4.5" r="2" fill="white"/></svg>',
)}`;

export const Streams = () => (
  <div style={{ width: 360 }}>
    <StreamPreview src={picture} title="Quarterly meeting" subtitle="120 viewers" active />
    <StreamPreview src={picture} title="An introduction to the new building and its rooms" subtitle="4 viewers" />
  </div>
);
