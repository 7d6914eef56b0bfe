import { Logger } from '../logger';

/** One channel for all parts of a call. */
export const logger = new Logger('RTCSession');
