/*
 * Shows the buttons that start, stop or delete a conference, and connects them to a store made for
 * this component. The store decides which buttons apply and runs the action behind each; the
 * presenter turns its actions into click handlers. A successful action ends in onSuccess, through
 * which the owner learns of it.
 */
import './ConferencePowerActions.css';

import { Button, useFormatMessage } from '@pelora/clients-ui';
import { PropsViewBuilder, usePropsView } from '@pelora/framework';
import { type MessageDescriptor, uiMessagesDescriptors as texts } from '@pelora/translations';
import { useState } from 'react';

import { type ConferencePowerSources, createConferencePowerStore } from './createConferencePowerStore';

type PowerStore = ReturnType<typeof createConferencePowerStore>;

class ConferencePowerPresenter extends PropsViewBuilder<PowerStore> {
  constructor(private readonly props: { store: PowerStore; onSuccess: () => void }) {
    super(props);
  }

  createPropsView() {
    // Takes the action's name first and gives back the click handler, so nothing runs while the
    // view is built. onSuccess is looked up when the action succeeds, not when the button is
    // clicked.
    const run = (name: keyof PowerStore['executableActions']) => () =>
      this.store.executableActions[name].execute(undefined, { onSuccess: () => this.props.onSuccess() });
    return {
      ...this.store.state,
      onStartConference: run('startConference'),
      onStopConference: run('stopConference'),
      onStopAndDeleteConference: run('stopAndDeleteConference'),
      onDeleteConference: run('deleteConference'),
    };
  }
}

export function ConferencePowerActions({ onSuccess, ...sources }: ConferencePowerSources & { onSuccess: () => void }) {
  const formatMessage = useFormatMessage();
  // The initialiser runs for the first render only, so sources passed in later renders don't reach
  // the store.
  const [store] = useState(() => createConferencePowerStore(sources));
  const power = usePropsView(ConferencePowerPresenter, { store, onSuccess });
  const button = (text: MessageDescriptor, onClick: () => void, color?: 'dark-gray') => (
    <Button unelevated rounded size="medium" color={color} onClick={onClick}>
      {formatMessage(text)}
    </Button>
  );
  // Stopping a temporary conference deletes it too, so it gets its own text and action. The choice
  // is made in advance and used only while the conference is active.
  const stopButton = power.hasTemporary()
    ? button(texts.stopAndDeleteConference, power.onStopAndDeleteConference, 'dark-gray')
    : button(texts.stopConference, power.onStopConference, 'dark-gray');
  return (
    <div className="conference-power">
      {power.hasActive() ? stopButton : button(texts.startConference, power.onStartConference)}
      {power.hasNotStartedScheduleConference() && button(texts.remove, power.onDeleteConference, 'dark-gray')}
    </div>
  );
}
