/*
 * Sends one nested value through encoding and decoding, and checks what comes out.
 */
import { expect, test } from 'vitest';

import { decodeValue, encodeValue } from './wire';

test('bytes and missing arguments survive the way between shell and page', () => {
  const bytes = Uint8Array.from({ length: 33_000 }, (_, index) => index % 256);
  const values = ['a', undefined, null, { file: Buffer.from(bytes), gone: undefined, list: [undefined, 1] }];
  const received = decodeValue(encodeValue(values));
  expect(received).toEqual(['a', undefined, null, { file: bytes, list: [undefined, 1] }]);
  // `toEqual` overlooks keys that hold undefined, so only this line shows that `gone` has been
  // dropped.
  expect(Object.keys((received as object[])[3] ?? {})).toEqual(['file', 'list']);
});
