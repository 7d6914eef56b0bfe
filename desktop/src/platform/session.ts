import type { AbortableRequest } from '@pelora/async';

import type { Unsubscribe } from './events';
import type { Page } from './page';

export interface ResponseSummary {
  url: string;
  method: string;
  /** Each Set-Cookie header as it came. */
  setCookies: string[];
}

export interface CookieDetails {
  url: string;
  name: string;
  value: string;
  secure?: boolean;
  sameSite?: 'no_restriction' | 'lax' | 'strict';
}

export interface PermissionDetails {
  /** "media", "clipboard-read", "fullscreen", "display-capture", "fileSystem", … */
  permission: string;
  /** Absent when the platform names no page. */
  page?: Page;
  isMainFrame: boolean;
  requestingUrl?: string;
  requestingOrigin?: string;
  /** With "fileSystem" only. */
  fileAccess?: { path: string; isDirectory: boolean; kind: 'readable' | 'writable' };
}

/**
 * Who may do what. A platform may ask while the page runs, or once for each permission and keep the answers until the
 * handlers change.
 */
export interface PermissionHandlers {
  /** Does the page hold the permission? */
  check(details: PermissionDetails): boolean;
  /** The page asks for it. */
  request(details: PermissionDetails): boolean;
  /** The page asks for one USB, HID or serial device. */
  device(details: { requestingOrigin: string }): boolean;
}

/** Network, cookies and permissions of a window's page. */
export interface PageSession {
  /** Told of each response that sets cookies and whose address fits `pattern` ("*" stands for any text). */
  onResponse(pattern: string, listener: (response: ResponseSummary) => void): Unsubscribe;
  setCookie(cookie: CookieDetails): Promise<void>;
  /** Forgets the addresses of all host names. */
  clearHostCache(): Promise<void>;
  /** `undefined` refuses everything again. */
  setPermissionHandlers(handlers: PermissionHandlers | undefined): void;
}

export interface VerifiedCertificate {
  hostname: string;
  fingerprint256: string;
  /** "net::OK" or the error's name. */
  verificationResult: string;
}

/**
 * A network session of its own, in memory: no cookies, no sign-in, no cache, and no trust taken from or given to the
 * windows.
 */
export interface ProbeSession {
  /** Told of each certificate that a request meets; it decides nothing. */
  onCertificate(listener: (certificate: VerifiedCertificate) => void): Unsubscribe;
  /**
   * Resolves with the status of the first answer, also that of a redirect, which is not followed. Rejects with an
   * `Error` whose message is the network stack's error, "net::ERR_CERT_AUTHORITY_INVALID" say.
   */
  request(url: string): AbortableRequest<{ status: number }>;
}
