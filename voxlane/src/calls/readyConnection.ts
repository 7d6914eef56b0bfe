/** In ms. With a delay of two seconds on the line, five never suffice. */
const READY_TIMEOUT = 30_000;

/** Resolves as soon as an offer can be made or has taken effect. */
export function waitForReadyConnection(connection: RTCPeerConnection, signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const listening = new AbortController();
    const timer = setTimeout(
      () => finish(new Error('Timed out waiting for stable signaling state and ready connection state')),
      READY_TIMEOUT,
    );
    const finish = (error?: Error) => {
      clearTimeout(timer);
      listening.abort();
      if (error) reject(error);
      else resolve();
    };
    const check = () => {
      const { signalingState, connectionState } = connection;
      if (signal.aborted) finish(signal.reason as Error);
      else if (connectionState === 'failed' || connectionState === 'closed')
        finish(new Error(`Peer connection in terminal state: ${connectionState}. Recovery is not possible.`));
      else if (signalingState === 'stable' && (connectionState === 'connected' || connectionState === 'new')) finish();
    };
    const options = { signal: listening.signal };
    connection.addEventListener('signalingstatechange', check, options);
    connection.addEventListener('connectionstatechange', check, options);
    signal.addEventListener('abort', check, options);
    check();
  });
}
