import type { AbortableRequest } from '@pelora/async';

import { HttpStatus } from './httpStatus';
import { createAbortedError, createNetworkError, createTimeoutError, type RequestError } from './requestError';
import { hasNotSupportedStatusResponse, whenNotSupportedError } from './responseError';

/** A successful answer. `json` is `{ data: undefined }` when the answer has no body. */
export type JsonAnswer<Json = unknown> = {
  json: Json;
  headers: Headers;
  response: Response;
  url: string;
  options: RequestInit;
};

const DEFAULT_TIMEOUT = 10_000;

/**
 * Sends one request and reads the answer as JSON. Every failure, a status of 400 or more included, rejects with a
 * `RequestError`. The time limit (in ms) is for the head of the answer: a long body may take its time.
 */
export function fetchJson<Json = unknown>(
  url: string,
  options: RequestInit = {},
  timeout = DEFAULT_TIMEOUT,
): AbortableRequest<JsonAnswer<Json>> {
  const controller = new AbortController();
  const { signal } = controller;
  let isTimedOut = false;
  const timer = setTimeout(() => {
    isTimedOut = true;
    controller.abort();
  }, timeout);

  async function request(): Promise<JsonAnswer<Json>> {
    let failure: RequestError;
    try {
      // Answers hold tokens and passwords, which the browser would keep on disk.
      const response = await fetch(url, { cache: 'no-store', ...options, signal });
      clearTimeout(timer);
      if (!hasNotSupportedStatusResponse(response)) {
        const json = (hasEmptyBody(response) ? { data: undefined } : await response.json()) as Json;
        return { json, headers: response.headers, response, url, options };
      }
      failure = await whenNotSupportedError({ response, url, options });
      signal.throwIfAborted(); // given up while the error's body was read
    } catch (error) {
      clearTimeout(timer);
      const fields = { error, url, options };
      if (!signal.aborted) failure = createNetworkError(fields);
      else failure = isTimedOut ? createTimeoutError(fields) : createAbortedError(fields);
    }
    throw failure;
  }

  return {
    promise: request(),
    abort() {
      clearTimeout(timer);
      controller.abort();
    },
  };
}

/** A 201 needn't say that it has no body: it may just say nothing about one. */
function hasEmptyBody({ status, headers }: Response): boolean {
  if (status === HttpStatus.NO_CONTENT_204) return true;
  if (status !== HttpStatus.CREATED_201) return false;
  const length = headers.get('content-length');
  if (length === '0') return true;
  return !(Number(length) > 0) && !headers.has('transfer-encoding') && !headers.has('content-type');
}
