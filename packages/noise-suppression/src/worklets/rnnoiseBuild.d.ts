declare module '@jitsi/rnnoise-wasm/dist/rnnoise-sync.js' {
  /** Compiles the bytes that the script carries, and gives the library at once: an audio worklet can't wait for it. */
  export default function createLibrary(): unknown;
}
