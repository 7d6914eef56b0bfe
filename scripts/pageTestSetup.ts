// Runs before each file of tests in Chromium. A call that a test leaves open would go on sending pictures, and each test
// after it would be slower than the one before.
import { afterEach, beforeEach } from 'vitest';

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
