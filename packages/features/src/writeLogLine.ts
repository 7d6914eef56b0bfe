import { maskLogSecrets } from './maskLogSecrets';

/** What the loggers need of the page's global `shellApi`. */
type LogBridge = { sendLogToFile(line: { moduleName: string; scope: string; appData: string }): void };

/** The values as one line of joined JSON texts, without secrets. */
export function formatLogLine(values: readonly unknown[]): string {
  return maskLogSecrets(values.map(toLogText).join(''));
}

/** Writes one masked line to the shell's log file. Does nothing where there is no shell, and never throws. */
export function writeLogLine({ moduleName, scope = '' }: { moduleName: string; scope?: string }, ...values: unknown[]) {
  const { shellApi } = globalThis as { shellApi?: LogBridge };
  if (!shellApi) return;
  try {
    shellApi.sendLogToFile({ moduleName, scope, appData: formatLogLine(values) });
  } catch {
    // Whoever logs must not fail because the shell is gone.
  }
}

function toLogText(value: unknown): string {
  try {
    return JSON.stringify(value) ?? 'undefined';
  } catch {
    return 'Failed to parse';
  }
}
