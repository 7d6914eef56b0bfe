interface FailedStart {
  /** What ended the start. Nothing where the client ended itself, and told its log why. */
  error?: unknown;
  logPath: string;
  /** What kept the log from being written. */
  logFailure?: unknown;
}

const DISK_FULL = /ENOSPC|EDQUOT|No space left/;
const NO_SANDBOX = /No usable sandbox|SUID sandbox helper|Failed to move to new namespace/;
/** Which file it couldn't make stands in an earlier line, and only the last ones are kept. */
const CLOSED_FOLDER = /Failed to create a ProcessSingleton/;
const FORBIDDEN = /remote debugging is disallowed|Target\.attachToTarget: Not allowed/;

const toText = (error: unknown) => (error instanceof Error ? error.message : '');

/** What the terminal says after "could not start": the cause, and what helps where that is known. */
export function explainFailedStart({ error, logPath, logFailure }: FailedStart): string {
  if (DISK_FULL.test(toText(error) + toText(logFailure))) return 'the disk is full. Make room and start it again.';
  if (NO_SANDBOX.test(toText(error)))
    return "Chromium's sandbox doesn't work here, so install it (chromium-sandbox on Debian) or allow user namespaces.";
  if (CLOSED_FOLDER.test(toText(error)))
    return "Chromium can't write into the client's folder. Ubuntu's own, a snap, never can: install Google Chrome, or name another browser in the setting PELORA_CHROMIUM.";
  if (FORBIDDEN.test(toText(error)))
    return "an administrator has forbidden Chromium's remote debugging or developer tools, and the client can't do without them. The policies are RemoteDebuggingAllowed and DeveloperToolsAvailability.";
  if (error !== undefined) return toText(error) || JSON.stringify(error);
  return logFailure === undefined ? `${logPath} tells why.` : `its log can't be written (${toText(logFailure)}).`;
}
