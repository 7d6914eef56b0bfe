import { createDebugChannel, type DebugChannel } from './debugChannel';
import { sanitizeLogArguments } from './sanitizeLogValue';

const FEATURES_LOGGER_NAMESPACE = '@pelora/features';

/** The same channel, and every one that extends it, writing nothing that may be a secret. */
export function wrapSanitizingLogger(channel: DebugChannel): DebugChannel {
  return new Proxy(channel, {
    apply(target, _this, values: unknown[]) {
      if (target.enabled) Reflect.apply(target, undefined, sanitizeLogArguments(values));
    },
    get(target, property) {
      if (property !== 'extend') return Reflect.get(target, property) as unknown;
      return (name: string, delimiter?: string) => wrapSanitizingLogger(target.extend(name, delimiter));
    },
  });
}

export const featuresLogger = wrapSanitizingLogger(createDebugChannel(FEATURES_LOGGER_NAMESPACE));

/** A channel named "@pelora/features:" and `name`. Of a text, it shows only the first argument: that is the message. */
export function createFeatureLogger(name: string): DebugChannel {
  return featuresLogger.extend(name);
}
