/** Chromium's switches for a camera, a microphone and a screen that need no hardware and ask nobody for permission. */
export const inventedMedia = [
  '--use-fake-device-for-media-stream',
  '--use-fake-ui-for-media-stream',
  '--auto-select-desktop-capture-source=Entire',
  '--autoplay-policy=no-user-gesture-required',
  '--use-angle=swiftshader',
  '--enable-unsafe-swiftshader',
  // The imitated graphics card is for WebGL alone. To draw whole pages with it takes most of the processor.
  '--disable-gpu-compositing',
  '--disable-background-networking',
  // Calls find a way also on a computer without a network.
  '--allow-loopback-in-peer-connection',
];
