import { Grammar } from '../messages/grammar';
import { escapeUser, unescape, URI } from '../messages/uri';

/**
 * The address that a caller means: a whole one, "user@domain", or a user or phone number of `domain`. What is typed or
 * comes with a link may hold any character, so the user part is escaped. Nothing when no address can be made of it.
 */
export function normalizeTarget(target: string | URI | undefined, domain: string): URI | undefined {
  if (target instanceof URI) return target;
  if (typeof target !== 'string' || !target) return undefined;
  const [, scheme = 'sip', rest = ''] = /^(?:(sips?|tel):)?([^]*)$/i.exec(target)!;
  const at = rest.lastIndexOf('@');
  const user = at === -1 ? rest : rest.slice(0, at);
  if (!user) return undefined;
  const host = at === -1 ? domain : rest.slice(at + 1);
  const sipScheme = scheme.toLowerCase() === 'sips' ? 'sips' : 'sip';
  return Grammar.parse(`${sipScheme}:${escapeUser(unescape(user))}@${host}`, 'SIP_URI');
}
