export { composeRoot, type Root, type RootInputs } from './compose';
