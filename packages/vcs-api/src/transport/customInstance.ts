import type { AbortableRequest } from '@pelora/async';
import { fetchJson } from '@pelora/fetch-json';

import { type QueryFields, readBaseAddress, toQuery } from './address';
import type { RequestConfig } from './requestConfig';
import { mapRequest, startRequest } from './requests';

export type GeneratedResponse<Data = unknown> = { data: Data; status: number; headers: Headers };

export type InstanceOptions = Pick<RequestInit, 'method' | 'body' | 'headers' | 'referrerPolicy' | 'credentials'> & {
  params?: QueryFields;
  timeout?: number | undefined;
};

/** Sends a request after a look at its address, and takes the server's envelope off the answer. */
export function customInstance<Data = unknown>(
  url: string,
  { params = {}, timeout, ...options }: InstanceOptions = {},
): AbortableRequest<GeneratedResponse<Data>> {
  return startRequest(() => {
    checkBaseAddress(readBaseAddress(url));
    return mapRequest(fetchJson(url + toQuery(params), options, timeout), ({ json, response, headers }) => ({
      data: unwrap(json) as Data,
      status: response.status,
      headers,
    }));
  });
}

function checkBaseAddress(address: string): void {
  if (!address.trim()) throw new Error('customInstance: baseURL is required');
  if (!URL.canParse(address)) throw new Error('customInstance: baseURL must be a valid absolute URL');
  if (!['http:', 'https:'].includes(new URL(address).protocol))
    throw new Error('customInstance: baseURL must use http or https protocol');
}

/** Many answers, not all, come as {status, data}; an answer without a body comes as {data: undefined}. */
function unwrap(json: unknown): unknown {
  if (typeof json !== 'object' || json === null || !('data' in json)) return json;
  const isEmpty = json.data === undefined && Object.keys(json).length === 1;
  return 'status' in json || isEmpty ? json.data : json;
}

/** The data of an answer that the server calls a success; otherwise its message is thrown. */
export function requireSuccessData<Data>({ data, status }: GeneratedResponse<Data>): Data {
  if (status >= 200 && status <= 299) return data;
  throw new Error(readMessage(data) ?? toText(data));
}

export function readMessage(data: unknown): string | undefined {
  if (typeof data !== 'object' || data === null || !('message' in data)) return undefined;
  return String(data.message);
}

/** POST of a form to `baseURL` itself. Missing values are left out, and a list gives one pair for each element. */
export function postUrlEncodedForm<Data = unknown>(
  fields: Readonly<Record<string, unknown>>,
  { baseURL, headers, ...options }: RequestConfig,
): AbortableRequest<GeneratedResponse<Data>> {
  const pairs = Object.entries(fields)
    .filter(([, value]) => value != null)
    .flatMap(([name, value]) => (Array.isArray(value) ? value : [value]).map((item) => [name, toText(item)]));
  return customInstance(baseURL, {
    ...options,
    method: 'POST',
    headers: { ...headers, 'Content-Type': 'application/x-www-form-urlencoded' },
    // As an object, since a failure carries its request: as text, the tokens in it would stand in logs in the clear.
    body: new URLSearchParams(pairs),
  });
}

const toText = (value: unknown) => (typeof value === 'string' ? value : (JSON.stringify(value) ?? ''));
