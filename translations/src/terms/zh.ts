import type { Texts } from '../catalogue';
import type { en } from './en';

// The two missing texts come from the application channel.
export const zh = {} satisfies Partial<Texts<typeof en, 'callWindowSettings' | 'theConferenceWasSuccessfullyExtended'>>;
