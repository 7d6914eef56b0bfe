import { has401Error, isServerTrouble } from '@pelora/fetch-json';
import { BackoffRequester } from '@pelora/timeout-requester';
import { msPerHour, msPerMinute } from '@pelora/utils';

/** The server has said no. A token that it has forgotten is no reason: that is being replaced. */
export const hasRefused = (error: unknown): boolean => !(isServerTrouble(error) || has401Error(error));

/**
 * For the next load after a refusal. An older server has nothing to give, and is asked ever more seldom; one that was just
 * starting has it a moment later.
 */
export const createRetryAfterRefusal = (): BackoffRequester => new BackoffRequester(msPerMinute, msPerHour);
