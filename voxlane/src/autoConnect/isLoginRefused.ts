const REFUSED_LOGIN_STATUS_CODES: unknown[] = [401, 403];

/** The server has refused the user or the password. */
export function isLoginRefused(error: unknown): boolean {
  const { response } = (error ?? {}) as { response?: { status_code?: unknown } | null };
  return REFUSED_LOGIN_STATUS_CODES.includes(response?.status_code);
}
