import { createCancelError, isCancelError } from '@pelora/async';

/** Carries a cancellation across the bridge, where an error keeps nothing but its text. */
export type CancelEnvelope<T> = { value: T; isCanceled: false } | { isCanceled: true };

/** The shell's side: a cancelled operation becomes an answer, any other failure stays one. */
export async function wrapIpcResponse<T>(operation: Promise<T>): Promise<CancelEnvelope<T>> {
  try {
    return { value: await operation, isCanceled: false };
  } catch (error) {
    if (isCancelError(error)) return { isCanceled: true };
    throw error;
  }
}

/** The bridge's side: a cancelled answer becomes the cancel error again. */
export async function unwrapIpcResponse<T>(response: Promise<CancelEnvelope<T>>): Promise<T> {
  const envelope = await response;
  // oxlint-disable-next-line typescript/only-throw-error -- a plain record is what callers recognise
  if (envelope.isCanceled) throw createCancelError('', response);
  return envelope.value;
}
