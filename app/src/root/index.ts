export { composeRoot, type Root } from './compose';
