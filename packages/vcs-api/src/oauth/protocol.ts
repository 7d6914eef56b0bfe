/** What is agreed with the server's identity provider: OpenID Connect with an authorization code and PKCE. */
export const DEFAULT_SCOPE = 'openid profile email roles pelora quillo';
export const RESPONSE_TYPE = 'code';
export const CODE_CHALLENGE_METHOD = 'S256';
export const AUTHORIZATION_CODE_GRANT = 'authorization_code';
export const REFRESH_TOKEN_GRANT = 'refresh_token';
export const ID_TOKEN_ALGORITHM = 'RS256';

/** In seconds: how far the clocks of client and server may differ. */
export const CLOCK_TOLERANCE = 300;

/** Where a login ends: the client's own links. */
export const REDIRECT_PROTOCOL = 'pelora:';
export const REDIRECT_HOST = 'auth';
