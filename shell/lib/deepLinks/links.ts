import type { Clipboard } from '@pelora/desktop';

import { configuration } from '../../configuration';

const DEEP_LINK_PROTOCOL = `${configuration.deepLinkingProtocol}:`;
const DEEP_LINK_PROTOCOL_PREFIX = `${DEEP_LINK_PROTOCOL}//`;
const SECRET_CALLBACK_PATH = 'auth';

/** What the identity provider hands back through the browser. */
export interface SecretCallbackData {
  code?: string;
  state?: string;
  origin?: string;
}

/** Some desktops take a bare number for an address, and hand over "0.0.11.185" for 3001. No server has such a one. */
const NUMBER_AS_ADDRESS = /^0\.(\d+)\.(\d+)\.(\d+)(?=[/?#]|$)/;

const toNumber = (_address: string, ...parts: string[]) =>
  String(parts.slice(0, 3).reduce((number, part) => number * 256 + Number(part), 0));

/** A link without its scheme, the form in which it travels on: "pelora://server/#7" gives "server#7". */
function parseUrl({ url, protocol }: { url: string; protocol: string }): string {
  return (
    url
      .replace(`${protocol}://`, '')
      .replace(NUMBER_AS_ADDRESS, toNumber)
      // A slash after the "?" is the end of a value, of a sign-in's code say.
      .replace(/^([^?]*)\/$/s, '$1')
      .replace('/#', '#')
  );
}

export function getUrlFromArgv({ protocol, argv }: { protocol?: string; argv: readonly string[] }): string | undefined {
  if (!protocol) return undefined;
  const url = argv.find((argument) => argument.startsWith(`${protocol}://`));
  return url === undefined ? undefined : parseUrl({ url, protocol });
}

export async function getUrlFromClipboard({
  protocol,
  clipboard,
}: {
  protocol?: string;
  clipboard: Pick<Clipboard, 'readText'>;
}): Promise<string | undefined> {
  return protocol ? getUrlFromArgv({ protocol, argv: [await clipboard.readText()] }) : undefined;
}

/** Takes a link without its scheme. One that names another scheme keeps it. */
function parseDeepLinkUrl(url: string): URL | undefined {
  const link = /^[a-z][\d+.a-z-]*:\/\//i.test(url) ? url : DEEP_LINK_PROTOCOL_PREFIX + url;
  return URL.canParse(link) ? new URL(link) : undefined;
}

function getDeepLinkPath({ host, pathname }: URL): string {
  return host || (pathname.replace(/^\//, '').split('/')[0] ?? '');
}

/** Whether the link answers a sign-in and is no call. */
export function hasSecretDeepLink(url: string): boolean {
  const parsed = parseDeepLinkUrl(url);
  return parsed?.protocol === DEEP_LINK_PROTOCOL && getDeepLinkPath(parsed) === SECRET_CALLBACK_PATH;
}

export function parseSecretDeepLinkData(url: string): SecretCallbackData {
  const parameters = parseDeepLinkUrl(url)?.searchParams;
  const read = (name: string) => parameters?.get(name) ?? undefined;
  return { code: read('code'), state: read('state'), origin: read('origin') };
}
