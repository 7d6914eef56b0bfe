export { createDebugChannel, disableDebugChannels, enableDebugChannels, type DebugChannel } from './debugChannel';
export { createDebugLogger, createUserLogger, setConsoleLogging, type DebugLogger } from './debugLogger';
export { decodePin } from './decodePin';
export { createFeatureLogger, featuresLogger, wrapSanitizingLogger } from './featureLogger';
export { maskLogField, maskLogSecrets } from './maskLogSecrets';
export { sanitizeLogArguments, sanitizeLogValue } from './sanitizeLogValue';
export { writeLogLine } from './writeLogLine';
