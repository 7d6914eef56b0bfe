/** Owns the captures of screens and windows that a call shares. */
export interface MediaSharingManager {
  destroy(): void;
}
