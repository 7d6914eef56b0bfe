import { C } from '../constants';
import type { UserAgentServices } from '../userAgentServices';

/** The extensions that this user agent offers with a message of this method, as the Supported header lists them. */
export function optionTags(ua: UserAgentServices, method: string | null, hasBody: boolean): string[] {
  const tags: string[] = [];
  const isInvite = method === C.INVITE;
  const isUpdate = method === C.UPDATE;
  if (method === C.REGISTER) tags.push('path', 'gruu');
  if ((isInvite || isUpdate) && ua.configuration.session_timers) tags.push('timer');
  if (isInvite && (ua.contact.pub_gruu || ua.contact.temp_gruu)) tags.push('gruu');
  if (isInvite || (isUpdate && hasBody)) tags.push('ice');
  if (isInvite || isUpdate) tags.push('replaces');
  tags.push('outbound');
  return tags;
}
