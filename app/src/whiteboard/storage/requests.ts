import type { Bytes } from '@pelora/whiteboard-editor/scene';

export type Access = { token?: string };

/** A board that closes waits for its last requests, so none may hang for ever. */
const REQUEST_TIMEOUT_MS = 60_000;

/** The server wants this content type for binary bodies too. */
const createWhiteboardAuthHeaders = ({ token }: Access): Record<string, string> => ({
  'Content-Type': 'application/json',
  ...(token ? { Authorization: `Bearer ${token}` } : {}),
});

/** Ids come from other participants, and must not steer a request that carries the token. */
export function toPathValue(id: string): string {
  if (['', '.', '..'].includes(id)) throw new Error(`"${id}" is no id`);
  return encodeURIComponent(id);
}

export const request = (method: 'GET' | 'PUT' | 'POST', url: string, access: Access, body?: Bytes): Promise<Response> =>
  fetch(url, {
    method,
    ...(body && { body }),
    headers: createWhiteboardAuthHeaders(access),
    signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS),
  });

/** Rejects with the server's own words when it has refused. */
export async function readAnswer(response: Response): Promise<Bytes> {
  if (!response.ok) throw new Error(`The server answered ${response.status}: ${await response.text()}`);
  return new Uint8Array(await response.arrayBuffer());
}

export const toText = (bytes: Bytes): string => new TextDecoder().decode(bytes);
