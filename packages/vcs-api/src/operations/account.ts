/*
 * Finds out who the user is and gets the credentials for the server's API and for SIP. A login or
 * a server session yields tokens, and an access token then opens the user's own record and
 * profile, which are merged into one `ConnectedProfile`. The SIP name and password come from that
 * record, from the login check or from the OIDC exchange. Failures are handled differently:
 * `requestPermissions` hides them behind an empty user, `requestToken` may fall back to the login,
 * and the others pass them on.
 */
import type { AbortableRequest } from '@pelora/async';
import type { JsonAnswer } from '@pelora/fetch-json';

import { createError } from '../errors';
import { toServerBaseUrl } from '../transport/address';
import { type GeneratedResponse, requireSuccessData } from '../transport/customInstance';
import { abortable, generated, promised, replaceRun, type ServerCall } from '../transport/operation';
import { mapRequest, withDefault } from '../transport/requests';
import { type AuthorizationResult, tokenOperations } from './tokens';

const { requestApiToken, requestJwtToken } = tokenOperations;

export enum EPermissionTypes {
  TYPE_MODERATE = 'moderate',
}

export type Permission = { type: EPermissionTypes; conferenceNumbers: string[] };

export type Permissions = {
  type?: string;
  /** The user's number. */
  identity: string;
  /** With the identity, the login of the SIP account. */
  registrationPassword: string;
  roles: string[];
  permissions: Permission[];
  token?: string;
};

export type UserProfile = { allowGroupCall?: boolean; interpreter?: boolean };

/**
 * The part of the user's record that a connection needs; type, roles and token are left out.
 */
export type ConnectedProfile = Pick<Permissions, 'permissions' | 'identity' | 'registrationPassword'> & {
  profile: UserProfile;
};

export type SipCredentials = { name: string; password: string };

const requestSelf = generated('GET', '/api/v2/auth/self', {
  read: (answer: GeneratedResponse<Partial<Permissions>>): Permissions => {
    const data = requireSuccessData(answer);
    // The defaults fill in fields that are absent, so callers can loop over `roles` and
    // `permissions` unchecked. A null would pass through as it is.
    const { type, identity = '', registrationPassword = '', roles = [], permissions = [], token } = data;
    return { type, identity, registrationPassword, roles, permissions, token };
  },
});

/**
 * A function and not a constant, so that each failed request gets its own arrays and a change to
 * one answer can't show up in the next.
 */
const createNobody = (): Permissions => ({ roles: [], permissions: [], identity: '', registrationPassword: '' });

/** Whatever fails, the answer is then a user without any rights or number: the callers decide what that means. */
const requestPermissions = replaceRun(requestSelf, (call: ServerCall) =>
  withDefault(requestSelf(call), createNobody()),
);

const requestUserProfile = promised('GET', '/api/v1/profile', {
  read: ({ json }: JsonAnswer<{ data: { profile: UserProfile } }>) => json.data.profile,
});

/** Fails when either request does: half of an answer would be a user without a number, who can't be called. */
async function requestProfileConnected(call: ServerCall): Promise<ConnectedProfile> {
  // Both requests start at once, and the first failure rejects the whole. Nothing here aborts the
  // other one, which runs to its end unheeded.
  const [profile, { permissions, identity, registrationPassword }] = await Promise.all([
    requestUserProfile(call),
    requestSelf(call).promise,
  ]);
  return { profile, permissions, identity, registrationPassword };
}

type LoginCall = Omit<ServerCall, 'token'> & { name: string; password: string };

/** Signs in and reads at once who that is. */
async function requestJwtTokenConnected(
  call: LoginCall,
): Promise<ConnectedProfile & { token: string; refreshToken: string }> {
  // Has to finish first, because both profile requests need the access token.
  const { accessToken, refreshToken } = await requestJwtToken(call).promise;
  const { token } = accessToken;
  // Passes on just the address and the token, so the name and password stay out of the later
  // calls. If the profile fails, the tokens are lost to the caller although the login worked.
  return { token, refreshToken, ...(await requestProfileConnected({ serverUrl: call.serverUrl, token })) };
}

type TokenCall = Omit<ServerCall, 'token'> & { isRegisteredUser: boolean; name?: string; password?: string };

/** The tokens of the server's session, or else those of the login. */
async function requestToken({
  isRegisteredUser,
  name,
  password,
  ...call
}: TokenCall): Promise<{ token: string; refreshToken: string; sessionId?: string }> {
  const toPair = ({ accessToken, refreshToken }: AuthorizationResult) => ({ token: accessToken.token, refreshToken });
  try {
    // The session comes first even when a name and password are given. `sessionId` is set on this
    // path alone, so its absence tells that the tokens came from the login.
    const session = await requestApiToken(call);
    return { ...toPair(session), sessionId: session.sessionId };
  } catch (error) {
    // Without a full set of login data the session's own error is thrown. Otherwise that error is
    // dropped, and if the login fails too, the caller sees the login's error.
    if (!isRegisteredUser || !name || !password) throw error;
    return toPair(await requestJwtToken({ ...call, name, password }).promise);
  }
}

type LoginAnswer = { status: string; message: string; data: { isLDAP?: boolean; number: string; secret: string } };

function readLogin({ json }: JsonAnswer<LoginAnswer>): LoginAnswer['data'] {
  // The HTTP status isn't enough: the body has a status of its own, and a refusal carries its
  // reason in `message`.
  if (json.status !== 'success') throw createError(json.message);
  return json.data;
}

const toCredentials = ({ number, secret }: LoginAnswer['data']): SipCredentials => ({ name: number, password: secret });

const requestLdapAuthFromOidc = abortable('POST', '/auth/ws/oidc', {
  hasReferrer: true,
  read: (answer: JsonAnswer<LoginAnswer>) => toCredentials(readLogin(answer)),
});

type CheckedLogin = Omit<ServerCall, 'token'> & SipCredentials;
type LoginCheckPath = { CHECK_AUTH_API_URL: string };

/** Makes the login check for a path of the server. Its answer is the login for SIP. */
export function checkAuth({ CHECK_AUTH_API_URL }: LoginCheckPath) {
  const check = abortable('POST', CHECK_AUTH_API_URL, {
    // Names no Content-Type: for a FormData body the platform has to write it, since it contains
    // the boundary between the parts.
    headers: () => ({}),
    hasReferrer: true,
    form: ({ name, password }: SipCredentials) => {
      const form = new FormData();
      form.append('password', password);
      form.append('username', name);
      return form;
    },
    read: readLogin,
  });
  // For an LDAP user the typed login isn't the SIP one, so the number and secret of the answer
  // replace it. For others the typed name and password are returned unchanged, whatever number the
  // answer holds.
  return ({ name, password, ...call }: CheckedLogin): AbortableRequest<SipCredentials> =>
    mapRequest(check({ ...call, name, password }), (data) => (data.isLDAP ? toCredentials(data) : { name, password }));
}

/**
 * Describes the request of `checkAuth` without sending it. The base and the path are joined as
 * they are, so the path must bring its own leading slash if the base doesn't end in one.
 */
export const getParametersRequestCheckAuth = ({
  serverUrl,
  CHECK_AUTH_API_URL,
}: { serverUrl: string } & LoginCheckPath) => ({
  method: 'POST',
  url: toServerBaseUrl(serverUrl) + CHECK_AUTH_API_URL,
});

export const accountOperations = {
  requestPermissions,
  requestUserProfile,
  requestProfileConnected,
  requestJwtTokenConnected,
  requestToken,
  requestLdapAuthFromOidc,
  /** A key for the API, as the text that its header takes. */
  requestApiKey: promised('POST', '/api/v2/apiKeys', {
    body: ({ title }: { title: string }) => ({ title }),
    // An id of 7 with the secret 'abc' gives '7.abc'; a numeric id simply becomes text.
    read: ({ json }: JsonAnswer<{ secret: string; apiKey: { id: string | number } }>) =>
      `${json.apiKey.id}.${json.secret}`,
  }),
};
