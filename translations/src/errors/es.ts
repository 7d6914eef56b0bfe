import type { Texts } from '../catalogue';
import type { en } from './en';

// No screen shows the missing text.
export const es = {} satisfies Partial<Texts<typeof en, 'conferenceErrorServerNotRespondingOrUnavailable'>>;
