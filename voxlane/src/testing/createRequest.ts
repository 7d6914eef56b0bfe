import { IncomingRequest, type UA } from '@pelora/telvon';

/** A received request with these headers and nothing else. */
export function createRequest(headers: Record<string, string>, method = 'INFO'): IncomingRequest {
  const request = new IncomingRequest(undefined as unknown as UA);
  request.method = method;
  for (const [name, value] of Object.entries(headers)) request.addHeader(name, value);
  return request;
}
