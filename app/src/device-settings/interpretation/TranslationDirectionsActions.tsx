/*
 * Draws a microphone button for each direction that is set and turns presses into output actions
 * on the profile store. The red colour follows the store's active output channels, not a local
 * state, so it also shows changes made elsewhere. An effect stops the use of the private channel
 * once the interpreter speaks.
 */
import './interpretation.css';

import { Button } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';
import { useEffect, useEffectEvent } from 'react';

import type { InterpretationChannel } from '../../user-profile';
import type { WithKeyboard, WithProfile } from '../contracts';

/** A button for each language that the interpreter speaks into. Alt+L changes to the other one. */
export const TranslationDirectionsActions = observer(function TranslationDirectionsActions({
  profileStore,
  actionsOrchestrator,
}: WithProfile & WithKeyboard) {
  const { executableActions: actions } = profileStore;
  const { channelsSettings, privateAudioChannel } = profileStore.state.data;
  const directions = [
    channelsSettings.primaryTranslationDirection,
    channelsSettings.secondaryTranslationDirection,
  ].filter((direction) => direction !== undefined);
  const isSpeaking = ({ id }: InterpretationChannel) => channelsSettings.hasActiveOutputChannel(id);
  const speaking = directions.find(isSpeaking);

  // Pressing the active direction stops it, as does a press when there is no private channel.
  // Otherwise the outputs are replaced by a pair: direction 3 with a private channel 10 sends ids
  // 3 and 10.
  const press = (direction: InterpretationChannel) => {
    if (isSpeaking(direction) || !privateAudioChannel) actions.resetOutputChannels.execute();
    else actions.setOutputChannels.execute([{ id: direction.id }, { id: privateAudioChannel.id }]);
  };
  // Works only as a change-over: with nobody speaking, or with a single direction set, it does
  // nothing.
  const onAltL = useEffectEvent(() => {
    const other = speaking && directions.find((direction) => direction !== speaking);
    if (other) press(other);
  });
  useEffect(() => actionsOrchestrator.setKeyAltLUpNextAction(() => onAltL()), [actionsOrchestrator]);

  // Nobody can speak while hearing the partner.
  const speakingIds = directions
    .filter(isSpeaking)
    .map(({ id }) => id)
    .join();
  // The joined string lets React compare by value, where a new array would run the effect after
  // each render. A change from 3 to 2 runs it again.
  useEffect(() => {
    if (speakingIds) actions.setIsUsingPrivateChannel.execute(false);
  }, [actions, speakingIds]);

  return (
    <div className="interpreter-bar">
      {directions.map((direction) => (
        <Button
          key={direction.id}
          raised
          isUnfocused
          size="small"
          icon="mic"
          color={isSpeaking(direction) ? 'red' : 'gray'}
          title={direction.title}
          onClick={() => press(direction)}
        >
          {direction.tag}
        </Button>
      ))}
    </div>
  );
});
