/*
 * Turns the caller's options into a full configuration, or throws a TypeError when the address or
 * the registration time can't be used.
 */
import { C } from '../constants';
import { Grammar } from '../messages/grammar';
import { URI } from '../messages/uri';
import type { UserAgentConfiguration, UserAgentOptions } from '../userAgentServices';
import { createRandomToken } from '../utils';

const DEFAULT_REGISTER_EXPIRES = 300;

/** Checks what the caller gave and fills in the rest. */
export function createConfiguration(options: UserAgentOptions): UserAgentConfiguration {
  const uri = typeof options.uri === 'string' ? Grammar.parse(options.uri, 'SIP_URI') : options.uri;
  // A string that doesn't parse and an address without a user both end here. The user is needed
  // below as the default for authorization_user.
  if (!(uri instanceof URI) || !uri.user) throw new TypeError(`Invalid value "${String(options.uri)}" for "uri"`);
  const registerExpires = options.register_expires ?? DEFAULT_REGISTER_EXPIRES;
  // Negated so that NaN is refused too, which a test for "<= 0" would let through.
  if (!(registerExpires > 0)) throw new TypeError(`Invalid value "${registerExpires}" for "register_expires"`);
  // The options come first, so the checked and completed values replace them. A given false, 0 or
  // empty string is kept; only null and undefined get a default.
  return {
    ...options,
    uri,
    authorization_user: options.authorization_user ?? uri.user,
    user_agent: options.user_agent ?? C.USER_AGENT,
    register: options.register ?? false,
    register_expires: registerExpires,
    session_timers: options.session_timers ?? false,
    session_timers_refresh_method: options.session_timers_refresh_method ?? C.UPDATE,
    connection_recovery_min_interval: options.connection_recovery_min_interval ?? C.CONNECTION_RECOVERY_MIN_INTERVAL,
    connection_recovery_max_interval: options.connection_recovery_max_interval ?? C.CONNECTION_RECOVERY_MAX_INTERVAL,
    // A page has no address of its own that others could reach.
    via_host: options.via_host ?? `${createRandomToken(12)}.invalid`,
    telvon_id: createRandomToken(5),
  };
}
