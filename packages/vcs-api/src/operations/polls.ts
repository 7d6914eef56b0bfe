/*
 * Requests for listing, creating and deleting polls, for voting, and for starting and closing a
 * vote. Bodies go out as the caller gives them.
 */
import type { GeneratedResponse } from '../transport/customInstance';
import { generated } from '../transport/operation';

/**
 * Hands on the whole answer, status included.
 */
const read = (answer: GeneratedResponse) => answer;
const body = ({ data }: { data: Readonly<Record<string, unknown>> }) => data;

export const pollOperations = {
  requestListPolls: generated('GET', '/api/v2/pollings/polls', {
    // Without `params` the query is an empty object.
    query: ({ params = {} }: { params?: Readonly<Record<string, unknown>> }) => params,
    read,
  }),
  requestCreatePoll: generated('POST', '/api/v2/pollings/polls', { body, read }),
  requestDeletePoll: generated('DELETE', '/api/v2/pollings/polls/:poll', { read }),
  requestSubmitPollVotes: generated('POST', '/api/v2/pollings/polls/:poll/votes', { body, read }),
  requestStartPollVoting: generated('POST', '/api/v2/pollings/polls/:poll/starts', { read }),
  requestClosePollVoting: generated('POST', '/api/v2/pollings/polls/:poll/closes', { read }),
};
