/*
 * Shows a poll put together from its header, content and footer, with two answers and a vote
 * button.
 */
import { Button } from '../../buttons/Button/Button';
import { RadioField } from '../../controls/Radio/RadioField';
import { PollCard } from './PollCard';

/**
 * Both radio fields get the same name, as the answers to one question do.
 */
export const Poll = () => (
  <div style={{ width: 320 }}>
    <PollCard>
      <PollCard.Header title="When shall we meet?" subtitle="One answer" meta="Poll" metaCounter={12} />
      <PollCard.Content>
        <RadioField checked name="day" label="On Monday" />
        <RadioField name="day" label="On Friday" />
      </PollCard.Content>
      <PollCard.Footer>
        <Button raised size="small">
          Vote
        </Button>
      </PollCard.Footer>
    </PollCard>
  </div>
);
