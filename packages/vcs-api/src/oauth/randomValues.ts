import { base64url } from 'jose';

/** Text that nobody can guess. */
export function generateRandomValue(length = 32): string {
  return base64url.encode(crypto.getRandomValues(new Uint8Array(length)));
}

/** What the server sees of the verifier before the code is exchanged. */
export async function generateCodeChallenge(verifier: string): Promise<string> {
  return base64url.encode(await digest(verifier));
}

export async function digest(text: string): Promise<Uint8Array> {
  return new Uint8Array(await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text)));
}
