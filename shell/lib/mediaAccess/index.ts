export { processMediaAccess } from './processMediaAccess';
