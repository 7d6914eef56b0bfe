export const SERVICE_CHANNEL_OPEN_TIMEOUT_MS = 30_000;
export const SERVICE_CHANNEL_LOGIN_ATTEMPTS = 5;
export const SERVICE_CHANNEL_LOGIN_INTERVAL_MS = 1000;
/** Of a connection that never closed with a code of its own. */
export const SERVICE_CHANNEL_CLOSE_CODE = 1000;

/** What every connection raises beside the server's events. */
export const LIFECYCLE_EVENTS = ['connecting', 'connected', 'login-success', 'login-error', 'connect-error'] as const;
