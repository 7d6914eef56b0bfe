// Polls and votes travel as ordinary messages. Every client of a conference reads them, so their form is fixed.
import { createDebugLogger } from '@pelora/features';
import { isValidObject, removeDirectionMarks } from '@pelora/utils';

import type { Poll, Vote } from '../contracts';

const POLL_MESSAGE_PREFIX = '[POLL]';
const VOTE_MESSAGE_PREFIX = '[VOTE]';
// Ten times what can be written here. Without a limit, one message could stop everybody's window.
const LONGEST_TEXT = 5000;
const MOST_OPTIONS = 50;

export type ChatMessageContent = { type: 'plain' } | ({ type: 'poll' } & Poll) | ({ type: 'vote' } & Vote);

const PLAIN = { type: 'plain' } as const;
const debug = createDebugLogger('decodeChatText');

export const buildPollMessage = ({ pollId, question, options, mode }: Poll) =>
  POLL_MESSAGE_PREFIX + JSON.stringify({ pollId, question, options, mode });

export const buildVoteMessage = ({ pollId, optionIndex }: Vote) =>
  VOTE_MESSAGE_PREFIX + JSON.stringify({ pollId, optionIndex });

const isText = (value: unknown) => typeof value === 'string';

function readBody(text: string, prefix: string): Record<string, unknown> | undefined {
  if (!text.startsWith(prefix)) return undefined;
  try {
    const body: unknown = JSON.parse(text.slice(prefix.length).trim());
    return isValidObject(body) ? body : undefined;
  } catch {
    return undefined;
  }
}

function readPoll({ pollId, question, options, mode }: Record<string, unknown>): ChatMessageContent {
  if (!isText(pollId) || !isText(question) || !Array.isArray(options) || !options.every(isText)) return PLAIN;
  if (options.length > MOST_OPTIONS) return PLAIN;
  return {
    type: 'poll',
    pollId,
    question: removeDirectionMarks(question),
    options: options.map(removeDirectionMarks),
    mode: mode === 'single' ? 'single' : 'multiple',
  };
}

function readVote({ pollId, optionIndex }: Record<string, unknown>): ChatMessageContent {
  const isIndex = typeof optionIndex === 'number' && Number.isInteger(optionIndex) && optionIndex >= 0;
  return isText(pollId) && isIndex ? { type: 'vote', pollId, optionIndex } : PLAIN;
}

/** What is neither a sound poll nor a sound vote is plain text. */
export function parseChatMessageContent(text: string): ChatMessageContent {
  const trimmed = text.trim();
  const poll = readBody(trimmed, POLL_MESSAGE_PREFIX);
  if (poll) return readPoll(poll);
  const vote = readBody(trimmed, VOTE_MESSAGE_PREFIX);
  return vote ? readVote(vote) : PLAIN;
}

export const shortenText = (text: string) => (text.length > LONGEST_TEXT ? `${text.slice(0, LONGEST_TEXT)}…` : text);

/** Makes escaped characters readable. "%20" stays, since a blank would cut a link in two. */
export function decodeChatText(text: string): string {
  if (!text.includes('%')) return text;
  try {
    return text.split('%20').map(decodeURI).join('%20');
  } catch (error) {
    debug('Failed to decode URI:', error);
    return text;
  }
}
