import { parseUrl } from '../tokens/origins';

const parseServerUrl = (serverUrl: string) => parseUrl(`https://${serverUrl.replace(/^[a-z]+:\/\//i, '')}`);

/** With the port, where that isn't the default one. */
export const toServerHost = (serverUrl: string): string | undefined => parseServerUrl(serverUrl)?.host;

const toHostName = (serverUrl: string) => parseServerUrl(serverUrl)?.hostname.replace(/\.$/, '');

/** The browser keeps an exception for a certificate by the host's name, whatever the port. */
export function isSameHostName(first: string, second: string): boolean {
  const name = toHostName(first);
  return name !== undefined && name === toHostName(second);
}
