const FAMILIES = [
  ['firefox', /Firefox\//],
  ['safari', /^(?!.*Chrom(e|ium)\/).*AppleWebKit\//],
] as const;

/**
 * Every browser that this client runs in speaks standard WebRTC, so only its name is left to tell. The shell's Chromium
 * goes by the client's own name.
 */
export default {
  // Asked only when needed: the package is also loaded where there is no browser.
  get browserDetails() {
    return { browser: FAMILIES.find(([, pattern]) => pattern.test(navigator.userAgent))?.[0] ?? 'chrome' };
  },
};
