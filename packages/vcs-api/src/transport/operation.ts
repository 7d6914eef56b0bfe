import type { AbortableRequest } from '@pelora/async';
import { fetchJson, type JsonAnswer } from '@pelora/fetch-json';

import { fillPath, type QueryFields, readBaseAddress, toQuery, toServerBaseUrl } from './address';
import { customInstance, type GeneratedResponse } from './customInstance';
import { getHeaders, type RequestHeaders } from './requestConfig';
import { mapRequest, startRequest } from './requests';

/** What every call may name. `ServerApi` fills the token in. */
export type ServerCall = {
  /** Host and perhaps port, without a scheme. */
  serverUrl: string;
  token?: string | undefined;
  /** In ms, for the head of the answer. */
  timeout?: number | undefined;
};

/** In ms. For what the server answers only once it has rung people, or made room for them. */
export const RINGING_TIMEOUT = 30_000;

type RequestParameters = { method: Method; url: string };

type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';

type Flat<T> = { [Key in keyof T]: T[Key] };

type PathNames<Path extends string> = Path extends `${string}/:${infer Rest}`
  ? Rest extends `${infer Name}/${infer More}`
    ? Name | PathNames<`/${More}`>
    : Rest
  : never;

type PathValues<Path extends string> = Readonly<Record<PathNames<Path>, string | number>>;

/** One request that the server answers, as a function of the values that it needs. */
export interface Operation<Path extends string, Values, Answer> {
  (call: Flat<ServerCall & PathValues<Path> & Values>): Answer;
  /** Method and address that a call with these values asks. Sends nothing. */
  parameters(call: Flat<{ serverUrl: string } & PathValues<Path> & Partial<Values>>): RequestParameters;
}

/** A row of the tables in `operations`. Each function takes the call's values; its type says which there are. */
type Details<Values, Answer, Result> = {
  query?: (call: Values) => QueryFields;
  /** Names of query fields whose lists give one pair for each element. */
  repeated?: readonly string[];
  /** Sent as JSON. */
  body?: (call: Values) => unknown;
  form?: (call: Values) => FormData;
  /** In place of the client's own headers with the token. */
  headers?: (call: Values) => RequestHeaders;
  /** Leaves it to the platform to name the page that asks. */
  hasReferrer?: boolean;
  /** In ms, unless the call gives its own. */
  timeout?: number;
  /** Without it the answer isn't read. */
  read?: (answer: Answer) => Result;
};

/** An operation that can be aborted. */
export function abortable<const Path extends string, Values = unknown, Json = unknown, Result = void>(
  method: Method,
  path: Path,
  details: Details<Values, JsonAnswer<Json>, Result> = {},
): Operation<Path, Values, AbortableRequest<Result>> {
  return createOperation(method, path, details, sendPlainly);
}

/** An operation that runs to its end. */
export function promised<const Path extends string, Values = unknown, Json = unknown, Result = void>(
  method: Method,
  path: Path,
  details: Details<Values, JsonAnswer<Json>, Result> = {},
): Operation<Path, Values, Promise<Result>> {
  const operation = createOperation(method, path, details, sendPlainly<Json>);
  return Object.assign((call: Parameters<typeof operation>[0]) => operation(call).promise, {
    parameters: operation.parameters,
  });
}

/** An abortable operation that goes through `customInstance`. */
export function generated<const Path extends string, Values = unknown, Data = unknown, Result = void>(
  method: Method,
  path: Path,
  details: Details<Values, GeneratedResponse<Data>, Result> = {},
): Operation<Path, Values, AbortableRequest<Result>> {
  return createOperation(method, path, details, (url, options, timeout) =>
    customInstance<Data>(url, { ...options, timeout }),
  );
}

type SentOptions = Omit<RequestInit, 'signal'>;
type Send<Answer> = (url: string, options: SentOptions, timeout?: number) => AbortableRequest<Answer>;

/** An address without a host fails like one that can't be reached. */
function sendPlainly<Json>(url: string, options: SentOptions, timeout?: number): AbortableRequest<JsonAnswer<Json>> {
  const address = readBaseAddress(url);
  return fetchJson<Json>(URL.canParse(address) ? url : address, options, timeout);
}

function createOperation<Path extends string, Values, Answer, Result>(
  method: Method,
  path: Path,
  details: Details<Values, Answer, Result>,
  send: Send<Answer>,
): Operation<Path, Values, AbortableRequest<Result>> {
  function parameters(call: { serverUrl: string }): RequestParameters {
    const query = toQuery(details.query?.(call as Values) ?? {}, details.repeated);
    return { method, url: toServerBaseUrl(call.serverUrl) + fillPath(path, call) + query };
  }

  function run(call: ServerCall): AbortableRequest<Result> {
    const values = call as ServerCall & Values;
    return startRequest(() => {
      const body = details.body ? JSON.stringify(details.body(values)) : details.form?.(values);
      const options: SentOptions = {
        method,
        headers: details.headers?.(values) ?? getHeaders({ token: call.token }),
        credentials: 'same-origin',
        ...(details.hasReferrer ? {} : { referrerPolicy: 'no-referrer' }),
        ...(body === undefined ? {} : { body }),
      };
      const request = send(parameters(call).url, options, call.timeout ?? details.timeout);
      return mapRequest(request, (answer) => details.read?.(answer) as Result);
    });
  }

  return Object.assign(run, { parameters });
}

/** `run` in place of `operation`, which still tells method and address. */
export function replaceRun<Run extends (...values: never[]) => unknown, Builder>(
  operation: { parameters: Builder },
  run: Run,
): Run & { parameters: Builder } {
  return Object.assign(run, { parameters: operation.parameters });
}
