// Runs before each file of tests in Chromium.
import { afterEach, beforeEach } from 'vitest';

// Chromium keeps two megabytes of shared memory, and a file descriptor, for every module that a page has loaded. One
// file's page loads a thousand, and without this they add up until the browser runs out of descriptors or disk, and dies.
(globalThis as { gc?: () => void }).gc?.();

// A call that a test leaves open would go on sending pictures, and each test after it would be slower than the one before.
const opened = new Set<RTCPeerConnection>();
const Native = globalThis.RTCPeerConnection;
globalThis.RTCPeerConnection = class RTCPeerConnection extends Native {
  constructor(configuration?: RTCConfiguration) {
    super(configuration);
    opened.add(this);
  }
};

// Those from before the first test belong to the whole file.
beforeEach(() => opened.clear());
afterEach(() => {
  for (const connection of opened) connection.close();
});
