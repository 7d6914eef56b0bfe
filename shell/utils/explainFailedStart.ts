interface FailedStart {
  /** What ended the start. Nothing where the client ended itself, and told its log why. */
  error?: unknown;
  logPath: string;
  /** What kept the log from being written. */
  logFailure?: unknown;
}

const DISK_FULL = /ENOSPC|EDQUOT|No space left/;
const NO_SANDBOX = /No usable sandbox|SUID sandbox helper|Failed to move to new namespace/;

const toText = (error: unknown) => (error instanceof Error ? error.message : '');

/** What the terminal says after "could not start": the cause, and what helps where that is known. */
export function explainFailedStart({ error, logPath, logFailure }: FailedStart): string {
  if (DISK_FULL.test(toText(error) + toText(logFailure))) return 'the disk is full. Make room and start it again.';
  if (NO_SANDBOX.test(toText(error)))
    return "Chromium's sandbox doesn't work here, so install it (chromium-sandbox on Debian) or allow user namespaces.";
  if (error !== undefined) return toText(error) || JSON.stringify(error);
  return logFailure === undefined ? `${logPath} tells why.` : `its log can't be written (${toText(logFailure)}).`;
}
