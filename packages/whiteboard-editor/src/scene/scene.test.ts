/*
 * Checks the scene code mostly through its index: merging, restoring, scene files, copies,
 * encryption, text limits, translations and sizes. Records come from `createRectangle`, and
 * results are mostly compared whole, so a field that is lost or altered fails a test. `picture`
 * and `file` are shared by several tests and belong together by the id 'file', so no test may
 * change them.
 */
import { describe, expect, test } from 'vitest';

import { getLines } from '../canvas/lettering';
import { createRectangle } from '../testing/elements';
import type { TextElement } from './elements';
import { isDrawable } from './forms';
import {
  createTranslator,
  decodeData,
  decryptData,
  encodeData,
  encryptData,
  formatSize,
  generateEncryptionKey,
  getDefaultAppState,
  isInvisiblySmallElement,
  parseSceneFile,
  reconcileElements,
  restoreElements,
  restoreScene,
  type SceneElement,
  serializeScene,
  withNewFileIds,
} from './index';

const picture = createRectangle('picture', { type: 'image', fileId: 'file', status: 'saved' });
const file = { id: 'file', mimeType: 'image/png', dataURL: 'data:image/png;base64,AAAA', created: 1 };

/**
 * Puts each item in turn before every order of the rest, so four messages give 4 × 3 × 2 × 1 = 24
 * orders.
 */
const permute = <Item>(items: Item[]): Item[][] =>
  items.length < 2
    ? [items]
    : items.flatMap((item, index) => permute(items.toSpliced(index, 1)).map((rest) => [item].concat(rest)));

test('messages give the same scene in whatever order they come', () => {
  // Between them these hold two different records of 'a' at the same version, a deletion, a type
  // that the editor doesn't know and a move to another layer.
  const messages = [
    { elements: [createRectangle('a'), createRectangle('b'), createRectangle('c', { layer: 0 })] },
    { elements: [createRectangle('a', { version: 2, x: 5 })] },
    { elements: [createRectangle('a', { version: 2, color: 'red' }), createRectangle('d', { type: 'cloud' })] },
    {
      elements: [createRectangle('b', { version: 3, isDeleted: true }), createRectangle('c', { version: 2, layer: 9 })],
    },
  ];
  // Each order starts from an empty scene and merges clones, so equal records are never the same
  // object and the merge has to go by content.
  const [first, ...others] = permute(messages).map((order) =>
    order.reduce<SceneElement[]>((scene, { elements }) => reconcileElements(scene, structuredClone(elements)), []),
  );
  // The deleted 'b' stays, since its version 3 must go on beating version 1. Layers are 1, 1, 1
  // and 9, which puts 'c' on top, and the ids settle the order of the rest. Of the two 'a2' the
  // one with `x` 5 wins: its JSON is the greater at the first difference, 5 against 0.
  expect(first?.map(({ id, version }) => id + version)).toEqual(['a2', 'b3', 'd1', 'c2']);
  for (const scene of others) expect(scene).toEqual(first);
});

describe('restoring', () => {
  test.each([
    ['an unknown type', { type: 'cloud', width: 0, height: 0 }],
    ['a place that is no number', { x: '1' }],
    ['a colour that is an address', { color: 'url(https://example.org)' }],
    ['a stroke with broken points', { type: 'pen', points: [[1, null]] }],
    ['a text that is no text', { type: 'text', text: {}, fontSize: 20 }],
  ])('keeps %s untouched and valid, but undrawn', (_, fields) => {
    const element = createRectangle('a', fields);
    expect(restoreElements([structuredClone(element)])).toEqual([element]);
    // The second false matters for storage: `cleanElementsForStorage` would drop an element that
    // counts as invisibly small, and with it data that another client may understand.
    expect([isDrawable(element), isInvisiblySmallElement(element)]).toEqual([false, false]);
  });

  test('drops what can not be merged, files that are no pictures, and a broken state', () => {
    const { elements, files, appState } = restoreScene(
      {
        elements: [null, 'a', { id: 'b' }, createRectangle('c', { version: Number.NaN }), picture],
        files: { file, other: { ...file, id: 'other', dataURL: 'https://example.org/a.png' } },
        appState: { zoom: 0, scrollX: 7, errorMessage: 'Call this number' },
      },
      { zoom: 2 },
    );
    // 'b' has no type and NaN is no safe integer, so neither can be merged. The other file's
    // `dataURL` is an address and not a picture's data.
    expect([elements, files]).toEqual([[picture], { file }]);
    // Zoom 0 is refused, so the local 2 shows through, while `scrollX` comes from the data. The
    // error message must not get in from outside.
    expect(appState).toEqual({ ...getDefaultAppState(), zoom: 2, scrollX: 7 });
  });
});

test('a scene file holds what is alive, with the files in use', () => {
  const unknown = createRectangle('unknown', { type: 'cloud' });
  // One is deleted and the other has no size. The unknown type above must survive the same filter.
  const dropped = [createRectangle('gone', { isDeleted: true }), createRectangle('dot', { width: 0, height: 0 })];
  const text = serializeScene([picture, unknown, ...dropped], getDefaultAppState(), {
    file,
    spare: { ...file, id: 'spare' },
  });
  const { elements, files } = parseSceneFile(text);
  expect([elements, files]).toEqual([[picture, unknown], { file }]);
  // This is valid JSON with a list of elements, but it lacks the `type` that marks the format.
  expect(() => parseSceneFile('{"elements":[]}')).toThrow('Not a scene file');
});

test('a copy shares no file id with its original', () => {
  const { elements, files } = withNewFileIds([picture, { ...picture, id: 'twin' }], { file });
  const [id = ''] = Object.keys(files);
  expect(id).not.toBe('file');
  expect(files).toEqual({ [id]: { ...file, id } });
  // Both pictures showed one file, so they must share the new id too, and the file is copied once.
  expect(elements.map(({ fileId }) => fileId)).toEqual([id, id]);
});

describe('encoding', () => {
  test.each(['', 'k', 'ключ'.repeat(99)])('encrypts under a key text of any length, with a fresh IV', async (key) => {
    const [first, second] = await Promise.all([encryptData(key, 'Grüße'), encryptData(key, 'Grüße')]);
    expect(first.iv).toHaveLength(12);
    expect(first.iv).not.toEqual(second.iv);
    // Passes a Buffer and a bare ArrayBuffer, whereas the failing call below passes both values
    // just as `encryptData` gave them.
    const plain = await decryptData(key, Buffer.from(first.ciphertext), first.iv.buffer);
    expect(new TextDecoder().decode(plain)).toBe('Grüße');
    await expect(decryptData(`${key}x`, first.ciphertext, first.iv)).rejects.toMatchObject({ name: 'OperationError' });
  });

  test('packs data with its metadata, small and unreadable', async () => {
    const key = generateEncryptionKey();
    // These are 350,000 letters. They fit into 2000 bytes only if packed before encryption, as
    // encrypted data hardly shrinks.
    const text = 'secret '.repeat(50_000);
    const encoded = await encodeData(key, text, { id: 'secret' });
    expect(encoded.length).toBeLessThan(2000);
    // The word is in the metadata's id as well, so this covers both parts.
    expect(Buffer.from(encoded).includes('secret')).toBe(false);
    const { data, metadata } = await decodeData(key, encoded);
    expect([new TextDecoder().decode(data) === text, metadata]).toEqual([true, { id: 'secret' }]);
    await expect(decodeData(generateEncryptionKey(), encoded)).rejects.toMatchObject({ name: 'OperationError' });
  });

  test('refuses data that inflates beyond the limit', async () => {
    // Zeros pack well, so the encoded data is small and only inflating it shows the 200,000 bytes,
    // twice the limit given below.
    const bomb = await encodeData('key', new Uint8Array(200_000));
    await expect(decodeData('key', bomb, 100_000)).rejects.toThrow('too large');
  });
});

test.each([
  ['a\n', 1000, 1],
  ['a', 1, 50_000],
])("of a text without end, a stranger's say, only the beginning is drawn (%j)", (piece, lines, letters) => {
  // 900,000 repeats: the first case is cut by its number of lines, the second by the length of its
  // single line.
  const text = createRectangle('text', { text: piece.repeat(9e5), fontSize: 16 }) as unknown as TextElement;
  expect([getLines(text).length, getLines(text)[0]?.line.length]).toEqual([lines, letters]);
});

test('each language has its own texts, and an unknown one reads English', () => {
  const read = (langCode: string) => createTranslator(langCode)('errors.fileTooBig', { maxSize: '3MB' });
  const texts = ['en', 'de-DE', 'es-ES', 'fr-FR', 'ru-RU', 'vi-VN', 'zh-CN'].map(read);
  // Seven different texts that all contain the value prove that no language falls back to
  // another's and that each fills its placeholder.
  expect(new Set(texts.filter((text) => text.includes('3MB'))).size).toBe(7);
  expect(read('nl')).toBe(texts[0]);
});

test('sizes are shortened', () => {
  // Steps are of 1000: with 1024 the last would be 1.9M.
  expect([0, 999, 1536, 2_000_000].map((count) => formatSize(count, 1))).toEqual(['0', '999', '1.5k', '2M']);
});
