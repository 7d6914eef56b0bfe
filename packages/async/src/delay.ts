import { createCancelError } from './cancelError';

export type CancelableDelay = Promise<void> & { cancel(): void };

/** A pause of `ms`. Its `cancel` rejects it with the cancel error; once the pause is over, it changes nothing. */
export function createCancelableDelay(ms: number): CancelableDelay {
  let cancel = () => {};
  const promise = new Promise<void>((resolve, reject) => {
    const timer = setTimeout(resolve, ms);
    cancel = () => {
      clearTimeout(timer);
      reject(createCancelError('', promise));
    };
  });
  return Object.assign(promise, { cancel });
}
