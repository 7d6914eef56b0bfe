import { createDebugLogger, decodePin } from '@pelora/features';
import { cleanCopied, narrowText } from '@pelora/utils';

import { isValidPin } from '../../connection-profiles';
import type { DialedValueError } from '../contracts';

/** A part that is absent was not begun. One that is empty has its "@" or "#" already. */
export type DialedParts = {
  conference?: string;
  sipServerUrl?: string;
  pin?: string;
  /** Behind a second "@" stands yet another server: a link to the one would call the other. */
  hasTwoServers?: boolean;
};

export const OWN_SCHEME = 'pelora://';
const REMOVED_CHARACTERS = /[!"$'()*+,;^{}|’”]/g;
const MAX_SERVER_LENGTH = 255;

// Looser than the rule for a profile's server: it only has to tell an address from a number.
const STARTS_WITH_HOST = /^(?:https?:\/\/)?(?:(?:\w(?:[\w-]*\w)?\.)+[a-z]{2,}|(?:\d{1,3}\.){3}\d{1,3})/i;
const ENDS_WITH_LOCALHOST = /localhost(?::\d+)?(?:\/[a-z\-%+._~]*)*(?:\?[a-z\-%&+.;=_~]*)?(?:#[a-z\-_]*)?$/i;
const CONFERENCE = /^[\w[\\\]^`.-]+$/;

const debug = createDebugLogger('parseDialedValue');

export const normalizeDialedValue = (text: string): string =>
  narrowText(text)
    .replace(OWN_SCHEME, '')
    .replaceAll(REMOVED_CHARACTERS, '')
    .replaceAll(/\s{2,}/g, ' ');

/**
 * Turns a conference's web link into conference@server#PIN, and leaves other texts alone. Nothing is left of a broken link,
 * unless it names a server: then the text stays, and is found to be wrong.
 */
export function conferenceUrlToDialedValue(text: string): string {
  if (!/^https?:\/\//.test(text)) return text;
  try {
    const { host, searchParams, hash } = new URL(text);
    const conference = searchParams.get('conference');
    const pin = decodePin(searchParams.get('pin')) ?? decodePin(hash.slice(1));
    return `${conference ? `${conference}@` : ''}${host}${pin ? `#${pin}` : ''}`;
  } catch (error) {
    debug('error', error);
    return isServerAddress(text) ? text : '';
  }
}

export const parseDialedValue = (text: string): string =>
  conferenceUrlToDialedValue(cleanCopied(text))
    .replace(' ', '')
    .replace(/^(?:h323|sip):/, '');

export function isServerAddress(text: string): boolean {
  const address = text.trim();
  return STARTS_WITH_HOST.test(address) || ENDS_WITH_LOCALHOST.test(address);
}

/** There is no port 99999, for one. */
const canBeAsked = (address: string) => URL.canParse(address.includes('://') ? address : `https://${address}`);

export function splitDialedValue(parsed: string): DialedParts {
  const [target = '', ...afterTarget] = parsed.split('#');
  const pin = afterTarget.length > 0 ? afterTarget.join('#') : undefined;
  if (target.includes('@')) {
    const [conference, sipServerUrl, ...others] = target.split('@');
    const hasTwoServers = others.some((other) => other.toLowerCase() !== sipServerUrl?.toLowerCase());
    return { conference, sipServerUrl, pin, hasTwoServers };
  }
  return isServerAddress(target) ? { sipServerUrl: target, pin } : { conference: target, pin };
}

/** For a text that isn't to be called, or not yet. */
export const readDialedValue = (text: string): DialedParts =>
  splitDialedValue(parseDialedValue(normalizeDialedValue(text)));

export function findDialedValueError({
  conference,
  sipServerUrl,
  pin,
  hasTwoServers,
}: DialedParts): DialedValueError | undefined {
  if (conference && !CONFERENCE.test(conference.trim())) return 'invalidConferenceNumber';
  if (sipServerUrl && sipServerUrl.length > MAX_SERVER_LENGTH) return 'domainNameTooLong';
  const isGoodServer = sipServerUrl === undefined || (isServerAddress(sipServerUrl) && canBeAsked(sipServerUrl));
  if (hasTwoServers || !isGoodServer) return 'serverURLInvalid';
  if (pin !== undefined && !isValidPin(pin.trim())) return 'pinIsNotValid';
  return conference || sipServerUrl ? undefined : 'fieldIsRequired';
}
