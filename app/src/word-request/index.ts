export type { RequestWordPorts } from './RequestWord';
