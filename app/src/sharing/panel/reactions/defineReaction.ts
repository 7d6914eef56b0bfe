import { reactionOf } from '@pelora/framework';

import type { ShareContext } from '../context';

export const AT_START = { fireImmediately: true };

/** `begin` returns the end of what it began. */
export const defineReaction = reactionOf<ShareContext>;
