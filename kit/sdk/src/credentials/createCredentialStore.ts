import { xchacha20poly1305 } from '@noble/ciphers/chacha.js';
import { bytesToHex, bytesToUtf8, hexToBytes, managedNonce, utf8ToBytes } from '@noble/ciphers/utils.js';

import type { CredentialStore } from '../contracts/storage';
import { listStorageKeys } from '../storage/storageKeys';

export interface CredentialStoreOptions {
  /** Who owns the entries. Nobody sees or removes those of another. */
  space: string;
  /** From the shell, as 64 hexadecimal digits. Without it the passwords live as long as the page. */
  key: string | undefined;
  storage?: Storage;
}

const encrypt = managedNonce(xchacha20poly1305);

/** Keeps passwords in the page's storage, readable only with the key that the shell keeps elsewhere. */
export function createCredentialStore({ space, key, storage = localStorage }: CredentialStoreOptions): CredentialStore {
  if (key === undefined) return createMemoryCredentialStore();
  const secret = hexToBytes(key);
  const prefix = `credentials:${space}:`;
  // The name is sealed with the text, so that one entry can't be passed off as another.
  const cipherFor = (name: string) => encrypt(secret, utf8ToBytes(prefix + name));
  return {
    set: (name, password) => storage.setItem(prefix + name, bytesToHex(cipherFor(name).encrypt(utf8ToBytes(password)))),
    get(name) {
      const text = storage.getItem(prefix + name);
      if (text === null) return undefined;
      try {
        return bytesToUtf8(cipherFor(name).decrypt(hexToBytes(text)));
      } catch {
        return undefined; // of another key: the user has to type the password again
      }
    },
    remove: (name) => storage.removeItem(prefix + name),
    keys: () =>
      listStorageKeys(storage)
        .filter((name) => name.startsWith(prefix))
        .map((name) => name.slice(prefix.length)),
  };
}

function createMemoryCredentialStore(): CredentialStore {
  const passwords = new Map<string, string>();
  return {
    set: (name, password) => void passwords.set(name, password),
    get: (name) => passwords.get(name),
    remove: (name) => void passwords.delete(name),
    keys: () => [...passwords.keys()],
  };
}
