/*
 * Renders channels as rows of checkboxes or radio buttons for a selection that the parent owns. No
 * choice is stored here: a row looks its channel up in the selection, and a click changes that
 * same object, which the observer then draws again.
 */
import { Checkbox, Radio, RadioSwitch } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useId } from 'react';

import { useMessages } from '../../shared';
import type { InterpretationChannel } from '../../user-profile';
import type { ChannelsSelectionState } from './ChannelsSelectionState';

type Props = {
  label: string;
  channels: readonly InterpretationChannel[];
  selection: ChannelsSelectionState;
  isMultiple: boolean;
  hasQuieterSwitches: boolean;
};

export const InterpreterChannelsList = observer(function InterpreterChannelsList({
  label,
  channels,
  selection,
  isMultiple,
  hasQuieterSwitches,
}: Props) {
  const formatMessage = useMessages();
  // A name of its own for each mounted list keeps the radio buttons of two lists on one page from
  // unchecking each other.
  const name = useId();
  return (
    <ul className="channels-list" aria-label={label}>
      {channels.map((channel) => {
        // Undefined means not chosen, which leaves the row unchecked and without a quieter switch.
        const choice = selection.find(channel.id);
        const mark = { label: channel.title, checked: choice !== undefined };
        // The last checked box is locked so that the selection cannot be emptied: with choices [2]
        // row 2 is disabled, with [2, 3] both are free. The switch is on for louder, hence the
        // negation in both directions.
        return (
          <li key={channel.id} className="channels-list__row">
            <div className="channels-list__choice">
              {isMultiple ? (
                <Checkbox
                  {...mark}
                  disabled={mark.checked && selection.choices.length === 1}
                  onChange={() => selection.toggle(channel)}
                />
              ) : (
                <Radio {...mark} name={name} onChange={() => selection.selectOnly(channel)} />
              )}
            </div>
            {hasQuieterSwitches && choice && (
              <RadioSwitch
                labelOff={formatMessage(texts.quieter)}
                labelOn={formatMessage(texts.louder)}
                checked={!choice.isQuieter}
                onChange={(isLouder) => selection.setQuieter(channel.id, !isLouder)}
              />
            )}
          </li>
        );
      })}
    </ul>
  );
});
