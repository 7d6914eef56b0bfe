/*
 * Checks that an address comes out of parsing, cloning and writing letter for letter, that the
 * user part is unescaped when read and escaped when written, and that a dialled target turns into
 * a full address or into nothing.
 */
import { expect, test } from 'vitest';

import { normalizeTarget } from '../userAgent/normalizeTarget';
import { NameAddrHeader } from './nameAddrHeader';
import { URI } from './uri';

test.each([
  'sip:bo@server.test',
  'sips:%75ser%3Bx:pass%20word@[2001:db8::1]:5061;transport=ws;lr?Replaces=a%3Bto-tag%3Db&X=',
  'sip:server.test:5060',
  'sip:%ff@server.test',
  'tel:+1-201;phone-context=x',
  'urn:service:sos',
])('%s is written again as it came', (text) => {
  expect(URI.parse(text)?.toString()).toBe(text);
  expect(URI.parse(text)?.clone().toString()).toBe(text);
  expect(NameAddrHeader.parse(`"A" <${text}>;tag=1`)?.toString()).toBe(`"A" <${text}>;tag=1`);
});

test('the user is read without escapes and written with them', () => {
  const uri = URI.parse('sip:%D0%B0%20b:secret@server.test')!;
  expect(uri.user).toBe('а b');
  // Setting the user replaces the password too, since both sit in one field. The lone surrogate
  // has no UTF-8 form and encodeURIComponent would throw on it, so it is first made U+FFFD,
  // written %EF%BF%BD.
  uri.user = 'x@y;z\r\n\ud800';
  expect(uri.toString()).toBe('sip:x%40y;z%0D%0A%EF%BF%BD@server.test');
});

test.each([
  ['sip:100@10.0.0.1', 'sip:100@10.0.0.1'],
  ['100', 'sip:100@server.test'],
  ['tel:+1201', 'sip:+1201@server.test'],
  ['sip:зал 1%20a@10.0.0.1', 'sip:%D0%B7%D0%B0%D0%BB%201%20a@10.0.0.1'],
  // Whatever a link holds, the call goes to the host that the caller named last.
  ['sip:1@evil.test;x=@10.0.0.1', 'sip:1%40evil.test;x=@10.0.0.1'],
  ['sip:1@', undefined],
  ['sip:@server.test', undefined],
  ['', undefined],
  [undefined, undefined],
])('the target %j means %s', (target, address) => {
  expect(normalizeTarget(target, 'server.test')?.toString()).toBe(address);
});
