import './poll.css';

import {
  Button,
  CheckboxField,
  createBlock,
  isRepeatedClick,
  RadioField,
  StepperProgress,
  useFormatMessage,
} from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';

import type { PollFeedItem } from '../contracts';
import { PollPercentageCalculator, PollPercentageFormatter } from './percentages';

type ChoiceProps = {
  poll: PollFeedItem;
  /** The answers that are ticked and not yet sent, in the order of ticking. */
  chosen: readonly number[];
  onChoose: (chosen: readonly number[]) => void;
};

type PollVotingOrResultsProps = ChoiceProps & {
  isVoted: boolean;
  hasResetVote: boolean;
  onVote: (pollId: string, optionIndex: number) => void;
  onResetVote: (pollId: string) => void;
};

type PollResultRowProps = { option: string; count: number; total: number; tenths: number | undefined };

const block = createBlock('chat-poll');

// Answers may be alike and never move, so their position is their key.
/* oxlint-disable react/no-array-index-key */

function PollSingleChoiceVoting({ poll, chosen, onChoose }: ChoiceProps) {
  return (
    <div role="radiogroup" aria-label={poll.question}>
      {poll.options.map((option, index) => (
        <RadioField
          key={index}
          name={poll.pollId}
          label={option}
          checked={chosen.includes(index)}
          onChange={() => onChoose([index])}
        />
      ))}
    </div>
  );
}

function PollMultipleChoiceVoting({ poll, chosen, onChoose }: ChoiceProps) {
  return (
    <div role="group" aria-label={poll.question}>
      {poll.options.map((option, index) => (
        <CheckboxField
          type="reversed"
          key={index}
          label={option}
          checked={chosen.includes(index)}
          onChange={(isChecked) => onChoose(isChecked ? [...chosen, index] : chosen.filter((other) => other !== index))}
        />
      ))}
    </div>
  );
}

function PollResultRow({ option, count, total, tenths }: PollResultRowProps) {
  return (
    <div>
      <div className={block.element('result-text')}>
        <span>{count > 0 ? `${option} (${count})` : option}</span>
        <span className={block.element('share')}>{tenths !== undefined && PollPercentageFormatter.format(tenths)}</span>
      </div>
      <StepperProgress color="blue" label={option} current={count} total={total} />
    </div>
  );
}

function PollResults({ options, votesByOptionIndex }: Pick<PollFeedItem, 'options' | 'votesByOptionIndex'>) {
  const counts = options.map((_, index) => votesByOptionIndex.get(index)?.length ?? 0);
  const total = counts.reduce((sum, count) => sum + count, 0);
  const shares = PollPercentageCalculator.calculate(counts);
  return (
    <div className={block.element('results')}>
      {options.map((option, index) => (
        <PollResultRow key={index} option={option} count={counts[index] ?? 0} total={total} tenths={shares[index]} />
      ))}
    </div>
  );
}

export function PollVotingOrResults({
  isVoted,
  hasResetVote,
  onVote,
  onResetVote,
  ...choice
}: PollVotingOrResultsProps) {
  const formatMessage = useFormatMessage();
  const { poll, chosen, onChoose } = choice;
  const Voting = poll.mode === 'single' ? PollSingleChoiceVoting : PollMultipleChoiceVoting;
  const resetVote = formatMessage(texts.chatResetVote);
  const vote = () => {
    for (const index of chosen) onVote(poll.pollId, index);
    onChoose([]);
  };
  return (
    <div className={block()}>
      {isVoted ? <PollResults {...poll} /> : <Voting {...choice} />}
      {!isVoted && (
        <Button size="wide" raised disabled={chosen.length === 0} onClick={vote}>
          {formatMessage(texts.pollVote)}
        </Button>
      )}
      {hasResetVote && (
        <Button
          size="small"
          title={resetVote}
          onClick={(event) => {
            if (!isRepeatedClick(event)) onResetVote(poll.pollId);
          }}
        >
          {resetVote}
        </Button>
      )}
    </div>
  );
}
