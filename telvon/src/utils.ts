import { md5 } from '@noble/hashes/legacy.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';

const ALPHABET = 'abcdefghijklmnopqrstuvwxyz0123456789';

/** Random letters and digits that nobody can foresee: tags and Call-IDs tell one's own dialogs from a stranger's. */
export function createRandomToken(length: number): string {
  const bytes = crypto.getRandomValues(new Uint8Array(length));
  return Array.from(bytes, (byte) => ALPHABET[byte % ALPHABET.length]).join('');
}

export function newTag(): string {
  return createRandomToken(10);
}

/** Lower-case hexadecimal. Only for the digests of SIP's log-in, which knows no other. */
export function calculateMD5(text: string): string {
  return bytesToHex(md5(utf8ToBytes(text)));
}
