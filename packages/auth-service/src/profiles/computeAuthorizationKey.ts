import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';

import type { AuthorizationKey, ProfileParameters } from '../contracts';

/** Another server, login or password gives another key, and so the token of the old ones is never used for them. */
export function computeAuthorizationKey({
  profileId,
  serverUrl,
  login,
  password,
}: ProfileParameters): AuthorizationKey {
  const parts = password === undefined ? [profileId, serverUrl] : [profileId, serverUrl, login, password];
  return bytesToHex(sha256(utf8ToBytes(JSON.stringify(parts))));
}
