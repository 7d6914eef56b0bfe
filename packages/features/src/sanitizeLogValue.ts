const REDACTED_MARK = '[REDACTED]';
const TRUNCATED_MARK = '[TRUNCATED]';
const CIRCULAR_MARK = '[CIRCULAR]';
const UNAVAILABLE_MARK = '[UNAVAILABLE]';
const MAX_LOG_DEPTH = 5;
const SENSITIVE_LOG_KEY_PATTERN =
  /authorization|body|cookie|credential|headers?|jwt|pass(?:code|phrase|word)?|pswd|secret|token/i;

export type SanitizeContext = {
  depth?: number;
  key?: string;
  /** The objects that hold this value, to find one that holds itself. */
  seen?: Set<object>;
};

/**
 * A loggable copy without secrets. Only a text under a harmless key is kept: a bare one has no name to judge it by.
 */
export function sanitizeLogValue(value: unknown, { depth = 0, key, seen = new Set() }: SanitizeContext = {}): unknown {
  if (key !== undefined && SENSITIVE_LOG_KEY_PATTERN.test(key)) return REDACTED_MARK;
  if (typeof value === 'string') return key === undefined ? REDACTED_MARK : value;
  if (value == null || typeof value === 'number' || typeof value === 'boolean') return value;
  if (depth >= MAX_LOG_DEPTH) return TRUNCATED_MARK;
  if (typeof value !== 'object') return `[${typeof value}]`;
  if (seen.has(value)) return CIRCULAR_MARK;
  if (value instanceof Error) return { message: REDACTED_MARK, name: value.name };

  seen.add(value);
  try {
    if (Array.isArray(value)) return value.map((item) => sanitizeSafely(item, { depth: depth + 1, key, seen }));
    const prototype: unknown = Object.getPrototypeOf(value);
    if (prototype !== null && prototype !== Object.prototype) return `[${value.constructor.name}]`;
    return Object.fromEntries(
      Object.entries(value).map(([name, item]) => [
        name,
        sanitizeLogValue(item, { depth: depth + 1, key: name, seen }),
      ]),
    );
  } finally {
    seen.delete(value);
  }
}

/** Keeps a text in front, which is the message, and sanitizes every other argument of a log call. */
export function sanitizeLogArguments(values: readonly unknown[]): unknown[] {
  return values.map((value, index) => (index === 0 && typeof value === 'string' ? value : sanitizeSafely(value)));
}

function sanitizeSafely(value: unknown, context?: SanitizeContext): unknown {
  try {
    return sanitizeLogValue(value, context);
  } catch {
    return UNAVAILABLE_MARK;
  }
}
