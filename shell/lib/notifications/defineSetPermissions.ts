/*
 * Decides which permissions the page in the window gets, by handlers set on its session. Checks
 * and requests go through separate lists and must come from the main frame of this very page at an
 * address that matches the start address. Files have rules of their own, and devices are judged by
 * origin alone. A refusal is logged with a warning, and the returned function takes the handlers
 * away again.
 */
import type { PermissionDetails, ShellWindow } from '@pelora/desktop';

import { isAllowedNavigationURL, isTrustedOrigin } from '../../utils/ownAddresses';
import type { ShellLog } from '../../utils/shellLog';

const FILE_SYSTEM = 'fileSystem';

/**
 * Device kinds such as hid stand only here, so a request for them is refused. File access is
 * missing because isAllowedCheck settles it before it looks at this list.
 */
const ALLOWED_PERMISSION_CHECKS: ReadonlySet<string> = new Set([
  'hid',
  'media',
  'usb',
  'serial',
  'clipboard-read',
  'clipboard-sanitized-write',
  'fullscreen',
  'speaker-selection',
]);

const ALLOWED_PERMISSION_REQUESTS: ReadonlySet<string> = new Set([
  'media',
  'clipboard-read',
  'clipboard-sanitized-write',
  'fullscreen',
  'speaker-selection',
  'display-capture',
  FILE_SYSTEM,
]);

/**
 * Only a single file with a known path passes, for reading or writing. Missing details count as a
 * refusal.
 */
function hasAllowedFileAccessDetails({ fileAccess }: PermissionDetails): boolean {
  if (!fileAccess || fileAccess.isDirectory || fileAccess.path === '') return false;
  return ['readable', 'writable'].includes(fileAccess.kind);
}

interface Parameters {
  window: ShellWindow;
  /** Address of the client's own page. */
  startUrl: string;
  log: Pick<ShellLog, 'warn'>;
}

/** Grants the client's own page what a call needs, and everybody else nothing. Returns the end of it. */
export function defineSetPermissions({ window: { page }, startUrl, log }: Parameters): () => void {
  const isTrusted = (url: string | undefined) => url !== undefined && isTrustedOrigin(url, startUrl);
  const isFromOwnPage = (details: PermissionDetails) => details.page === page && details.isMainFrame;
  // The page may have moved on since it was opened, so its present address counts as well as that
  // of the asker.
  const isAllowedFileAccess = (details: PermissionDetails, url: string | undefined) =>
    !page.isDestroyed() &&
    isAllowedNavigationURL(page.getUrl(), startUrl) &&
    isTrusted(url) &&
    hasAllowedFileAccessDetails(details);

  function isAllowedCheck(details: PermissionDetails): boolean {
    const { permission, requestingUrl, requestingOrigin } = details;
    // Checks for files come without a page.
    if (permission === FILE_SYSTEM) return !details.page && isAllowedFileAccess(details, requestingOrigin);
    return (
      isFromOwnPage(details) &&
      isTrusted(requestingUrl ?? requestingOrigin) &&
      ALLOWED_PERMISSION_CHECKS.has(permission)
    );
  }

  function isAllowedRequest(details: PermissionDetails): boolean {
    const { permission, requestingUrl } = details;
    if (!isFromOwnPage(details) || !isTrusted(requestingUrl) || !ALLOWED_PERMISSION_REQUESTS.has(permission))
      return false;
    // Being on the list is enough for the other permissions. A file must also pass the test of its
    // details.
    return permission !== FILE_SYSTEM || isAllowedFileAccess(details, requestingUrl);
  }

  const warnUnless = (isAllowed: boolean, warning: string) => {
    if (!isAllowed) log.warn(warning);
    return isAllowed;
  };
  page.session.setPermissionHandlers({
    check: (details) => warnUnless(isAllowedCheck(details), `blocked permission check: ${details.permission}`),
    request: (details) => warnUnless(isAllowedRequest(details), `blocked permission request: ${details.permission}`),
    device: ({ requestingOrigin }) => warnUnless(isTrusted(requestingOrigin), 'blocked device permission request'),
  });
  return () => page.session.setPermissionHandlers(undefined);
}
