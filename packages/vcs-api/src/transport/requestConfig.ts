/*
 * Builds the settings for requests to the server: base address, headers and browser policies.
 * `createRequestConfig` hands only the token to `getHeaders`, so its headers carry the JSON
 * content type and no API key.
 */
import { toServerBaseUrl } from './address';

export type RequestHeaders = Readonly<Record<string, string>>;

type HeaderValues = { token?: string | undefined; apiKey?: string | undefined; contentType?: string };

/** The headers by which the server knows its client, and who asks. */
export function getHeaders({ token, apiKey, contentType = 'application/json' }: HeaderValues = {}): RequestHeaders {
  // An empty token or key counts as a missing one: its header is left out.
  return {
    'X-Pelora-Client': 'true',
    'Content-Type': contentType,
    ...(token ? { Authorization: `Bearer ${token}` } : {}),
    ...(apiKey ? { 'X-API-Key': apiKey } : {}),
  };
}

export type RequestConfig = {
  baseURL: string;
  headers: RequestHeaders;
  referrerPolicy?: ReferrerPolicy;
  credentials?: RequestCredentials;
  /** In ms; 10 s when left out. */
  timeout?: number;
};

export function createRequestConfig({ serverUrl, token }: { serverUrl: string; token?: string }): RequestConfig {
  return {
    baseURL: toServerBaseUrl(serverUrl),
    headers: getHeaders({ token }),
    referrerPolicy: 'no-referrer',
    credentials: 'same-origin',
  };
}
