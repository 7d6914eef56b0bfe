import { createConsoleStyle, type ConsoleMethod } from './consoleStyle';
import { formatLogLine, writeLogLine } from './writeLogLine';

export type DebugLogger = {
  (message: unknown, ...values: unknown[]): void;
  /** A function that logs this message with the values it is given; fits a `catch`. */
  resolveDebugByMessage(message: string): (...values: unknown[]) => void;
};

type DebugLoggerOptions = { method?: ConsoleMethod };

let hasConsoleOutput = false;

/** The build's debug switch: debug loggers then write to the console too. Off until called. */
export function setConsoleLogging(isOn: boolean): void {
  hasConsoleOutput = isOn;
}

/**
 * The page's ordinary logger. Each line goes to the shell's log file under the logger's name, with its secrets masked.
 */
export function createDebugLogger(name = '', { method = 'debug' }: DebugLoggerOptions = {}): DebugLogger {
  const styleLine = createConsoleStyle(name);
  const log = (...values: unknown[]) => {
    const loggable = values.map(toLoggable);
    writeLogLine({ moduleName: name }, ...loggable);
    if (hasConsoleOutput) console[method](...styleLine(formatLogLine(loggable)));
  };
  return Object.assign(log, {
    resolveDebugByMessage:
      (message: string) =>
      (...values: unknown[]) =>
        log(message, ...values),
  });
}

/** A bare console function with the name in front: always prints, unmasked, and never writes to the file. */
createDebugLogger.resolveAnyWay = (name = '', { method = 'debug' }: DebugLoggerOptions = {}) =>
  console[method].bind(console, name);

/** Records in the log file what the user changed, device settings for instance. Never writes to the console. */
export function createUserLogger(name: string): (...values: unknown[]) => void {
  return (...values) => writeLogLine({ moduleName: name, scope: 'user' }, ...values);
}

/** The fields of an error are not enumerable, so JSON text would lose them. */
function toLoggable(value: unknown): unknown {
  if (!(value instanceof Error)) return value;
  const { name, message, stack, cause } = value;
  return { name, message, stack, cause };
}
