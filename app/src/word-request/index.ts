export { AskedRoom } from './AskedRoom';
export type { RequestWordPorts } from './RequestWord';
