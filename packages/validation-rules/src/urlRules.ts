import { VALIDATION_ERROR_CODE } from './errorCodes';

const MAX_HOST_LENGTH = 253;

const LABEL = String.raw`\w(?:[\w-]*\w)?`;
const DOMAIN = String.raw`(?:${LABEL}\.)+[a-z]{2,}`;
const BYTE = String.raw`(?:25[0-5]|2[0-4]\d|[01]?\d?\d)`;
const IP_ADDRESS = String.raw`${BYTE}(?:\.${BYTE}){3}`;
const PORT = String.raw`(?::\d+)?`;
// Only on this machine may something follow the port.
const LOCAL_PATH = String.raw`(?:/[a-z\-%+._~]*)*(?:\?[a-z\-%&+.;=_~]*)?(?:#[a-z\-_]*)?`;
const SERVER_ADDRESS = new RegExp(
  `^(?:https?://)?(?:(?:${DOMAIN}|${IP_ADDRESS})${PORT}|localhost${PORT}${LOCAL_PATH})$`,
  'i',
);

function parseUrl(text: string): URL | undefined {
  try {
    return new URL(text);
  } catch {
    return undefined;
  }
}

function isServerAddress(value: unknown): boolean {
  if (typeof value !== 'string') return false;
  // The parser also refuses ports that there can't be.
  const hostLength = parseUrl(value.includes('://') ? value : `https://${value}`)?.hostname.length ?? 0;
  return hostLength > 0 && hostLength <= MAX_HOST_LENGTH && SERVER_ADDRESS.test(value.trim());
}

/** A server: its name or IPv4 address, perhaps with a scheme in front and a port behind. */
export function urlRule(value: unknown): string | undefined {
  return isServerAddress(value) ? undefined : VALIDATION_ERROR_CODE.URL_NOT_VALID;
}

/** A whole web address. An empty value fails too: put `requiredFieldRule` first to have that named as such. */
export function httpUrlRule(value: unknown): string | undefined {
  const protocol = typeof value === 'string' ? parseUrl(value)?.protocol : undefined;
  return protocol === 'http:' || protocol === 'https:' ? undefined : VALIDATION_ERROR_CODE.URL_NOT_VALID;
}
