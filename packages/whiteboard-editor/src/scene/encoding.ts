import { randomHex } from './elements';
import { isRecord } from './forms';

export type Bytes = Uint8Array<ArrayBuffer>;
/** Also a `Buffer` of Node.js. */
export type BinaryData = ArrayBuffer | Uint8Array;

export const IV_LENGTH = 12;
const PACKED_FORMAT = 1;
const LENGTH_FIELD = 4;
/** A few megabytes from a stranger can inflate to more than the page has, and the call would end with it. */
const MAX_INFLATED_BYTES = 64 * 1024 * 1024;
const SLICE_BYTES = 16 * 1024;

const toBytes = (data: BinaryData | string): Bytes =>
  typeof data === 'string' ? new TextEncoder().encode(data) : new Uint8Array(data);

async function deriveKey(keyText: string, usage: 'encrypt' | 'decrypt'): Promise<CryptoKey> {
  const digest = await crypto.subtle.digest('SHA-256', toBytes(`pelora-whiteboard:${keyText}`));
  return crypto.subtle.importKey('raw', digest, 'AES-GCM', false, [usage]);
}

/** 128 random bits, as a text that may stand in an address. */
export const generateEncryptionKey = (): string => randomHex(16);

/** AES-GCM with a fresh IV. A text is taken as UTF-8. */
export async function encryptData(key: string, data: BinaryData | string): Promise<{ ciphertext: Bytes; iv: Bytes }> {
  const iv = crypto.getRandomValues(new Uint8Array(IV_LENGTH));
  const ciphertext = await crypto.subtle.encrypt(
    { name: 'AES-GCM', iv },
    await deriveKey(key, 'encrypt'),
    toBytes(data),
  );
  return { ciphertext: new Uint8Array(ciphertext), iv };
}

/** Rejects under a wrong key, and when a byte was changed. */
export async function decryptData(key: string, ciphertext: BinaryData, iv: BinaryData): Promise<Bytes> {
  const algorithm = { name: 'AES-GCM', iv: toBytes(iv) };
  return new Uint8Array(await crypto.subtle.decrypt(algorithm, await deriveKey(key, 'decrypt'), toBytes(ciphertext)));
}

const collect = async (stream: ReadableStream): Promise<Bytes> =>
  new Uint8Array(await new Response(stream).arrayBuffer());

function inflate(deflated: Bytes, maxBytes: number): Promise<Bytes> {
  let length = 0;
  const limit = new TransformStream<Bytes, Bytes>({
    transform(chunk, controller) {
      length += chunk.length;
      if (length > maxBytes) throw new Error('The encoded data is too large');
      controller.enqueue(chunk);
    },
  });
  // In slices: a browser inflates all of a chunk before it hands on any of it.
  const slices = new ReadableStream<BufferSource>({
    start(controller) {
      for (let start = 0; start < deflated.length; start += SLICE_BYTES)
        controller.enqueue(deflated.subarray(start, start + SLICE_BYTES));
      controller.close();
    },
  });
  return collect(slices.pipeThrough(new DecompressionStream('deflate')).pipeThrough(limit));
}

/**
 * The stored form of files and shared scenes: a format byte, the IV, and the ciphertext of the deflated content. The content
 * is the length of the metadata in four bytes, the metadata as JSON, and the data.
 */
export async function encodeData(key: string, data: BinaryData | string, metadata: object = {}): Promise<Bytes> {
  const head = toBytes(JSON.stringify(metadata));
  const headLength = new DataView(new ArrayBuffer(LENGTH_FIELD));
  headLength.setUint32(0, head.length);
  const content = new Blob([headLength, head, toBytes(data)]).stream();
  const { ciphertext, iv } = await encryptData(
    key,
    await collect(content.pipeThrough(new CompressionStream('deflate'))),
  );
  return collect(new Blob([Uint8Array.of(PACKED_FORMAT), iv, ciphertext]).stream());
}

export async function decodeData(
  key: string,
  encoded: BinaryData,
  maxBytes = MAX_INFLATED_BYTES,
): Promise<{ data: Bytes; metadata: Record<string, unknown> }> {
  const bytes = toBytes(encoded);
  if (bytes[0] !== PACKED_FORMAT) throw new Error('Unknown format of encoded data');
  const deflated = await decryptData(key, bytes.subarray(1 + IV_LENGTH), bytes.subarray(1, 1 + IV_LENGTH));
  const content = await inflate(deflated, maxBytes);
  const dataStart = LENGTH_FIELD + new DataView(content.buffer).getUint32(0);
  const metadata: unknown = JSON.parse(new TextDecoder().decode(content.subarray(LENGTH_FIELD, dataStart)));
  return { data: content.subarray(dataStart), metadata: isRecord(metadata) ? metadata : {} };
}
