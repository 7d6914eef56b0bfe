export { ConnectionProfileAside } from './form/ConnectionProfileAside';
export { ConnectionProfilesList } from './list/ConnectionProfilesList';
