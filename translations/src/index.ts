export * from './actions';
export { LOCALES, type DescriptorTable, type Locale, type TextTable } from './catalogue';
export * from './commandSearch';
export * from './dateTime';
export * from './errors';
export * from './featureTour';
export * from './kit';
export { type MessageDescriptor, type MessageValues, toTextIdName } from './messageDescriptor';
export {
  createFormatterCache,
  createMessageFormatter,
  type FormatMessage,
  type IntlReporters,
} from './messageFormatter';
export * from './messages';
export * from './navigation';
export { format, formatMessage } from './plainFormatter';
export * from './settings';
export * from './statistics';
export * from './terms';
export * from './ui';
