import type { AbortableRequest } from '@pelora/async';

type AnyRequest = (...parameters: never[]) => AbortableRequest<unknown>;

/** What an action over one server operation takes: nothing when the operation takes nothing. */
export type RequestParameters<Request extends AnyRequest> =
  Parameters<Request> extends [] ? void : Parameters<Request>[0];
export type RequestResult<Request extends AnyRequest> =
  ReturnType<Request> extends AbortableRequest<infer Result> ? Result : never;
