import { mediaStreamLogger } from './logger';
import { stopStreamTracks } from './tracks';

export const USER_MEDIA_WAIT_TIMEOUT = 20_000;

export type UserMediaOptions = {
  /** How long the user and the device may take, in ms. */
  waitTimeout?: number;
};

/** A stream that comes after the time limit is stopped: no caller would know of it. */
export function getUserMediaWithTimeout(
  constraints: MediaStreamConstraints,
  { waitTimeout = USER_MEDIA_WAIT_TIMEOUT }: UserMediaOptions = {},
): Promise<MediaStream> {
  const capture = Promise.resolve().then(() => navigator.mediaDevices.getUserMedia(constraints));
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      reject(new Error(`Waiting time is ending for constraints ${JSON.stringify(constraints)}`));
      capture.then(stopStreamTracks).catch((error: unknown) => mediaStreamLogger('late capture', error));
    }, waitTimeout);
    capture.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}
