/*
 * Builds the interpreter's channel settings: a checkbox for the private channel and two selectors,
 * one for the channels heard and one for those spoken into. A selector's selection state takes its
 * choices from the profile store through getSelection and reports changes through onChange, which
 * runs a store action. A local mode switches a selector between checkboxes and radio buttons, and
 * a dialog stands in between when it is not clear which channel is to stay.
 */
import './interpretation.css';

import { CheckboxField, Divider, IconText, IndentationContainer } from '@pelora/clients-ui';
import { type MessageDescriptor, messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';

import { Dialog, useMessages } from '../../shared';
import type { InterpretationChannel } from '../../user-profile';
import type { WithKeyboard, WithProfile } from '../contracts';
import { Section } from '../Section';
import { type ChannelChoice, ChannelsSelectionState, toChannelChoices } from './ChannelsSelectionState';
import { InterpreterChannelsList } from './InterpreterChannelsList';
import { SingleChannelModeModal } from './SingleChannelModeModal';

/**
 * Cuts a choice down to the two fields that the store actions are given.
 */
const toChosen = ({ id, isQuieter }: ChannelChoice) => ({ id, isQuieter });

type SelectorProps = WithKeyboard & {
  heading: string;
  channels: readonly InterpretationChannel[];
  hasQuieterSwitches?: boolean;
  getSelection: () => ChannelChoice[];
  onChange: (choices: ChannelChoice[]) => void;
};

const InterpreterChannelsSelector = observer(function InterpreterChannelsSelector({
  heading,
  channels,
  hasQuieterSwitches = false,
  actionsOrchestrator,
  getSelection,
  onChange,
}: SelectorProps) {
  const formatMessage = useMessages();
  // Built once per mount, so the getSelection and onChange of the first render stay in use. A
  // getSelection must therefore read the store when it is called, as both below do through
  // state.data, and not return a value captured at render.
  const [selection] = useState(() => new ChannelsSelectionState(getSelection, onChange));
  useEffect(() => selection.follow(), [selection]);
  // While asking, the list keeps its checkboxes and the field stays ticked, so cancelling has
  // nothing to undo but the mode itself.
  const [mode, setMode] = useState<'multiple' | 'asking' | 'single'>('multiple');
  const { choices } = selection;
  // The store may bring several choices while radio buttons are shown, which can mark just one.
  // Setting the state during render makes React draw this component again at once, and as the mode
  // is then multiple, the condition fails and there is no loop.
  if (mode === 'single' && choices.length > 1) setMode('multiple');

  // One choice can simply stay, so the mode changes at once. With none, or with two or more, the
  // dialog asks first.
  const leaveMultipleMode = () => setMode(choices.length === 1 ? 'single' : 'asking');
  return (
    <>
      <CheckboxField
        label={formatMessage(texts.chooseSeveral)}
        checked={mode !== 'single'}
        onChange={(isMultiple) => (isMultiple ? setMode('multiple') : leaveMultipleMode())}
      />
      <Divider />
      <InterpreterChannelsList
        label={heading}
        channels={channels}
        selection={selection}
        isMultiple={mode !== 'single'}
        hasQuieterSwitches={hasQuieterSwitches}
      />
      {mode === 'asking' && (
        <Dialog>
          <SingleChannelModeModal
            heading={heading}
            channels={channels}
            initialChoice={choices[0]}
            actionsOrchestrator={actionsOrchestrator}
            onCancel={() => setMode('multiple')}
            onApply={(kept) => {
              // The choices have to be down to one at most when single mode is drawn, or the check
              // during render would turn it back to multiple.
              selection.replace(kept);
              setMode('single');
            }}
          />
        </Dialog>
      )}
    </>
  );
});

export const InterpreterChannelsSettings = observer(function InterpreterChannelsSettings({
  profileStore,
  actionsOrchestrator,
}: WithProfile & WithKeyboard) {
  const formatMessage = useMessages();
  const { state, executableActions: actions } = profileStore;
  const { channelsSettings, privateAudioChannel, isUsingPrivateChannel } = state.data;
  // Both selectors offer the same channels and differ in heading, quieter switches and the store
  // fields they work on.
  const selector = { channels: channelsSettings.channels, actionsOrchestrator };
  const labelOf = (icon: string, text: MessageDescriptor) => (
    <IconText icon={icon} size="small">
      {formatMessage(text)}
    </IconText>
  );
  return (
    <IndentationContainer>
      <div className="device-settings">
        <Section label={labelOf('headset_mic', texts.translatorsCommunication)}>
          {privateAudioChannel && (
            <CheckboxField
              label={formatMessage(texts.privateChannel)}
              checked={isUsingPrivateChannel}
              onChange={(isUsing) => actions.setIsUsingPrivateChannel.execute(isUsing)}
            />
          )}
        </Section>
        <Section label={labelOf('call_received', texts.selectIncomingLanguage)}>
          <InterpreterChannelsSelector
            {...selector}
            hasQuieterSwitches
            heading={formatMessage(texts.selectInputChannel)}
            getSelection={() => toChannelChoices(state.data.channelsSettings.inputChannels)}
            onChange={(choices) => actions.setInputChannels.execute(choices.map(toChosen))}
          />
        </Section>
        <Section label={labelOf('call_made', texts.selectOutgoingLanguage)}>
          <InterpreterChannelsSelector
            {...selector}
            heading={formatMessage(texts.selectOutputChannel)}
            getSelection={() => toChannelChoices(state.data.channelsSettings.outputChannels)}
            onChange={(choices) => actions.setOutputChannels.execute(choices.map(toChosen))}
          />
        </Section>
      </div>
    </IndentationContainer>
  );
});
