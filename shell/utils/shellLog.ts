export type LogLevel = 'error' | 'warn' | 'info';

/** Where the lines end up. `label` says which part of the client wrote the line. */
export interface LogOutput {
  write(level: LogLevel, text: string, label?: string): void;
}

export interface ShellLog {
  /** One line for each step of a life: connecting, connected, lost, back. */
  info(text: string): void;
  /** Something repaired itself, or the page was refused something. */
  warn(text: string): void;
  /** The user notices. */
  error(text: string): void;
  /** A log whose lines carry a label. */
  scope(label: string): ShellLog;
}

/** Every line names the version that wrote it, since a log file outlives updates. */
export function createShellLog(version: string, output: LogOutput): ShellLog {
  const createLog = (compose: (text: string) => string, label?: string): ShellLog => ({
    info: (text) => output.write('info', compose(text), label),
    warn: (text) => output.write('warn', compose(text), label),
    error: (text) => output.write('error', compose(text), label),
    scope: (name) => createLog((text) => text, `${version}, ${name}`),
  });
  return createLog((text) => `${version}, ${text}`);
}
