export const LOCAL_SAVE_DEBOUNCE_MS = 300;
/** How long somebody who joins waits for the others' scene before taking the stored one. */
export const SCENE_FALLBACK_MS = 5000;
export const FILE_UPLOAD_THROTTLE_MS = 300;
export const IMAGE_LOAD_THROTTLE_MS = 500;
export const FULL_SYNC_THROTTLE_MS = 20_000;
/** How long a board that closes gives others who leave with it to finish their save, before it looks for its own. */
export const LOOK_AGAIN_DELAY_MS = 500;
/** The shutdown doesn't wait for more. */
export const MOST_LOOKS = 4;
export const REFRESH_DEBOUNCE_MS = 50;
export const POINTER_THROTTLE_MS = 33;
export const STORAGE_SIZE_DEBOUNCE_MS = 500;
/** How long a deletion is still passed on, and an unused picture still kept. */
export const RETENTION_MS = 86_400_000;
export const FILE_MAX_BYTES = 3_145_728;
