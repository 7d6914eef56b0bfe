/*
 * Checks in a real browser that a double click on the button of a poll already voted on resets the
 * vote once.
 */
import { mount } from '@pelora/clients-ui/testing';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import type { PollFeedItem } from '../contracts';
import { PollVotingOrResults } from './PollVotingOrResults';

const poll: PollFeedItem = {
  type: 'poll',
  messageId: '1',
  author: 'Anna',
  timestamp: 0,
  isDeletable: false,
  pollId: 'a',
  question: 'Lunch?',
  options: ['Yes', 'No'],
  mode: 'single',
  votesByOptionIndex: new Map([[0, ['Ben']]]),
};

test('the second click on "Vote" takes back nothing, though "Reset vote" has come to its place', async () => {
  const onResetVote = vi.fn();
  const ignore = () => {};
  mount(
    <PollVotingOrResults
      isVoted
      hasResetVote
      poll={poll}
      chosen={[]}
      onChoose={ignore}
      onVote={ignore}
      onResetVote={onResetVote}
    />,
  );
  // Nothing rerenders with new props here, so the same button gets both clicks, and one of the two
  // must go unanswered.
  await page.getByRole('button').dblClick();
  expect(onResetVote).toHaveBeenCalledTimes(1);
});
