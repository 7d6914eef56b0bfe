/*
 * Follows a request from a row such as `abortable('GET', '/api')` to `fetch` and back: values go
 * into the path, the address is checked, the answer loses its envelope. Bad input is expected as a
 * rejected `promise`, not as an exception from the call. The list kept by `stubServer` proves that
 * refused requests were never sent.
 */
import { hasNetworkError } from '@pelora/fetch-json';
import { afterEach, describe, expect, test, vi } from 'vitest';

import { stubServer } from '../testServer';
import { customInstance, postUrlEncodedForm, requireSuccessData } from './customInstance';
import { abortable, generated } from './operation';

afterEach(() => vi.unstubAllGlobals());

const serverUrl = 'conf.example';

describe('a value of the path', () => {
  // `parameters` shows the address without sending; `operation` below is there for the values that
  // must be refused.
  const { parameters } = abortable('GET', '/api/:conference/of/:account');
  const operation = abortable('DELETE', '/api/:conference');

  // In the second row the slashes become %2F, and ? and # are encoded as well. The dots stay, but
  // no longer form segments of their own.
  test.each([
    ['3001', '3001'],
    ['a/../../admin?x=1#y', 'a%2F..%2F..%2Fadmin%3Fx%3D1%23y'],
    ['anna@conf.example', 'anna%40conf.example'],
  ])('%s stays one segment', (conference, segment) => {
    const { url } = parameters({ serverUrl, conference, account: 7 });
    expect(url).toBe(`https://conf.example/api/${segment}/of/7`);
  });

  // Encoding leaves dots as they are, and URL parsing would resolve them: "/api/.." would become
  // "/". So `fillPath` throws instead.
  test.each(['.', '..'])('%s is refused without a request', async (conference) => {
    const sent = stubServer({});
    await expect(operation({ serverUrl, conference, token: 'secret' }).promise).rejects.toThrow(conference);
    expect(sent).toEqual([]);
  });
});

test('a missing server address is no host named like the path', async () => {
  const call = { serverUrl: '', token: 'secret' };
  // The two ways of sending fail differently: the plain one reports a missing host like an
  // unreachable server, while `customInstance` refuses it with a message of its own.
  expect(hasNetworkError(await abortable('GET', '/api')(call).promise.catch((error: unknown) => error))).toBe(true);
  await expect(generated('GET', '/api')(call).promise).rejects.toThrow('baseURL must be a valid absolute URL');
});

// One row for each check, in their order: " /api" has only a blank before the path, "conf.example"
// alone doesn't parse as a URL, and the ftp address parses but has the wrong scheme.
test.each([
  [' /api', 'customInstance: baseURL is required'],
  ['conf.example/api', 'customInstance: baseURL must be a valid absolute URL'],
  ['ftp://conf.example/api', 'customInstance: baseURL must use http or https protocol'],
])('"%s" is refused', async (url, message) => {
  const sent = stubServer({});
  await expect(customInstance(url).promise).rejects.toThrow(message);
  expect(sent).toEqual([]);
});

// `data` is taken out only when `status` stands beside it, so the second and third answers stay
// whole. The text "1.0" must not turn into a number.
test.each([
  [{ status: 'success', data: { a: 1 } }, { a: 1 }],
  [
    { data: null, more: 1 },
    { data: null, more: 1 },
  ],
  [{ data: { a: 1 } }, { data: { a: 1 } }],
  ['1.0', '1.0'],
])('%j gives %j', async (json, data) => {
  stubServer({ 'GET /api': { json } });
  expect((await customInstance('https://conf.example/api', { method: 'GET' }).promise).data).toEqual(data);
});

test("a redirect's message is thrown", () => {
  const headers = new Headers();
  // Any status outside 200 to 299 throws, with the `message` of the data if there is one, or else
  // the data as text.
  expect(() => requireSuccessData({ status: 304, data: { message: 'Moved' }, headers })).toThrow('Moved');
  expect(() => requireSuccessData({ status: 304, data: 'Elsewhere', headers })).toThrow('Elsewhere');
});

test('a form leaves out what is missing and repeats lists', async () => {
  const sent = stubServer({ 'POST /token': {} });
  const fields = { a: 'b c', none: undefined, nothing: null, list: [1, { x: 2 }], record: { y: 3 } };
  await postUrlEncodedForm(fields, { baseURL: 'https://conf.example/token', headers: {} }).promise;
  // Parsed back into pairs, so the check doesn't depend on how the space in "b c" is encoded.
  expect([...new URLSearchParams(sent[0]?.body as string)]).toEqual([
    ['a', 'b c'],
    ['list', '1'],
    ['list', '{"x":2}'],
    ['record', '{"y":3}'],
  ]);
  expect(sent[0]?.headers).toEqual({ 'Content-Type': 'application/x-www-form-urlencoded' });
});
