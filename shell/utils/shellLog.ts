export type LogLevel = 'error' | 'warn' | 'info' | 'verbose' | 'debug' | 'silly';

/** Where the lines end up. `label` says which part of the client wrote the line. */
export interface LogOutput {
  write(level: LogLevel, text: string, label?: string): void;
}

export interface ShellLog {
  /**
   * One line for each step of a life: connecting, connected, lost, back. The page shows it in its console too, unless
   * `isSendToClient` is false.
   */
  info(text: string, isSendToClient?: boolean): void;
  /** Something repaired itself, or the page was refused something. */
  warn(text: string): void;
  /** The user notices. */
  error(text: string): void;
  /** These three reach no file. */
  verbose(text: string): void;
  debug(text: string): void;
  silly(text: string): void;
  /** A log whose lines carry a label. */
  scope(label: string): ShellLog;
}

/** Every line names the version that wrote it, since a log file outlives updates. */
export function createShellLog(
  version: string,
  output: LogOutput,
  sendLogToClient: (text: string) => void = () => {},
): ShellLog {
  const createLog = (compose: (text: string) => string, send: (text: string) => void, label?: string): ShellLog => {
    const writeAt = (level: LogLevel) => (text: string) => output.write(level, compose(text), label);
    return {
      info(text, isSendToClient = true) {
        if (isSendToClient) send(text);
        output.write('info', compose(text), label);
      },
      warn: writeAt('warn'),
      error: writeAt('error'),
      verbose: writeAt('verbose'),
      debug: writeAt('debug'),
      silly: writeAt('silly'),
      scope: (name) =>
        createLog(
          (text) => text,
          () => {},
          `${version}, ${name}`,
        ),
    };
  };
  return createLog((text) => `${version}, ${text}`, sendLogToClient);
}
