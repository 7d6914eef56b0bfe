import { mayAnswerLater } from '@pelora/fetch-json';
import { BackoffRequester } from '@pelora/timeout-requester';
import { msPerHour, msPerMinute } from '@pelora/utils';

/** The server has said no. */
export const hasRefused = (error: unknown): boolean => !mayAnswerLater(error);

/**
 * For the next load after a refusal. An older server has nothing to give, and is asked ever more seldom; one that was just
 * starting has it a moment later.
 */
export const createRetryAfterRefusal = (): BackoffRequester => new BackoffRequester(msPerMinute, msPerHour);
