export { CommandSearch, type CommandSearchProps } from './CommandSearch';
