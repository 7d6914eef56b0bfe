import webRtcAdapter from './webRtcAdapter';

type AdapterModule = { default?: { browserDetails?: { browser?: unknown } } };

/** The outcome of the first load holds for the life of the page, also a failure. */
export function createWebRtcAdapterLoader(load: () => Promise<AdapterModule>): () => Promise<void> {
  let loading: Promise<void> | undefined;
  return () => {
    if (typeof window === 'undefined') {
      return Promise.reject(new Error('WebRTC initialization requires a browser window'));
    }
    loading ??= load().then((module) => {
      if (typeof module.default?.browserDetails?.browser === 'string') return;
      throw new Error('WebRTC adapter did not initialize browser details');
    });
    return loading;
  };
}

/** Ours is so small that it comes with the page instead of in a request of its own. */
export const loadWebRtcAdapter = createWebRtcAdapterLoader(() => Promise.resolve({ default: webRtcAdapter }));
