export { getConfigORMAFromFile } from './getConfigORMAFromFile';
