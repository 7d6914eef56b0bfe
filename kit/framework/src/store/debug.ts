import { createDebugChannel, createDebugLogger, type DebugLogger } from '@pelora/features';

export const frameworkDebug = createDebugChannel('@pelora/framework');

const loggers = new Map<string, DebugLogger>();

/** The logger named after an object's class. Few are ever written to, so each is made at its first use. */
export function debugLoggerOf(owner: object): DebugLogger {
  const { name } = owner.constructor;
  const logger = loggers.get(name) ?? createDebugLogger(name);
  loggers.set(name, logger);
  return logger;
}
