/*
 * Draws the bar with which an interpreter controls what is heard: a button with a hover menu for
 * one channel and, if a private channel exists, a quieter switch and a button for it. The channel
 * last picked is remembered locally, while the profile store tells what is heard now, so a channel
 * can be switched off and on again without being picked anew. Clicks and Alt+M become store
 * actions, chosen by flags computed at render.
 */
import './interpretation.css';

import { Button, ChannelsVolumeSwitch, Divider, HoverMenu, Icon, List, ListItem } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useEffect, useEffectEvent, useState } from 'react';

import { useMessages } from '../../shared';
import type { InterpretationChannel } from '../../user-profile';
import type { WithKeyboard, WithProfile } from '../contracts';

/** What the interpreter listens to: one channel, and the private one that is shared with the partner. */
export const InputChannelActions = observer(function InputChannelActions({
  profileStore,
  actionsOrchestrator,
}: WithProfile & WithKeyboard) {
  const formatMessage = useMessages();
  const { executableActions: actions } = profileStore;
  const { channelsSettings, isUsingPrivateChannel, privateAudioChannel } = profileStore.state.data;
  const { channels, inputChannels, isEmptyOutputChannels } = channelsSettings;
  // The store supplies just the starting value. Afterwards this keeps the channel even when the
  // inputs have become empty, and without an input at mount it stays undefined until a pick.
  const [current, setCurrent] = useState(inputChannels[0]?.channel);
  // After a switch-off the channel is still remembered but no longer listed as an input, so this
  // turns false.
  const isActive = current !== undefined && channelsSettings.hasActiveInputChannel(current.id);
  // Only then may one of the two be switched off or made quieter.
  const hearsBoth = isActive && isUsingPrivateChannel;

  const listenTo = (channel: InterpretationChannel) => {
    setCurrent(channel);
    actions.setInputChannels.execute([{ id: channel.id }]);
  };
  // With both heard, a press empties the inputs and leaves the private channel. In the other cases
  // it listens to the remembered channel, so the last source cannot be switched off here; with
  // none remembered nothing happens.
  const toggleChannel = () => {
    if (hearsBoth) actions.setInputChannels.execute([]);
    else if (current) listenTo(current);
  };
  // Negates hearsBoth and not isUsingPrivateChannel: when the private channel is heard alone, this
  // sends true again and does not leave the interpreter in silence.
  const togglePrivateChannel = () => {
    actions.setIsUsingPrivateChannel.execute(!hearsBoth);
    if (hearsBoth) actions.setQuieterActiveChannel.execute(false);
  };
  // An effect event sees the values of the latest render, so the handler registered below need not
  // be replaced when the channel or the flags change.
  const onAltM = useEffectEvent(() => {
    if (current) actions.setIsUsingPrivateChannel.execute(!hearsBoth);
  });
  useEffect(() => actionsOrchestrator.setKeyAltMUpNextAction(() => onAltM()), [actionsOrchestrator]);

  return (
    <div className="interpreter-bar">
      <HoverMenu
        placement="bottom-start"
        offsetMain={4}
        renderAnchor={() => (
          <Button
            raised
            isUnfocused
            color={isActive ? 'blue' : 'gray'}
            title={formatMessage(texts.selectInputChannel)}
            onClick={toggleChannel}
          >
            {current?.tag}
          </Button>
        )}
      >
        <List compact>
          {channels.map((channel) => (
            <ListItem
              key={channel.id}
              meta={channel.id === current?.id && <Icon icon="check" color="primary" />}
              onClick={() => listenTo(channel)}
            >{`${channel.tag} - ${channel.title}`}</ListItem>
          ))}
        </List>
        <Divider />
        <List compact>
          <ListItem textColor={isActive ? 'red' : 'blue'} onClick={toggleChannel}>
            {formatMessage(isActive ? texts.channelOff : texts.channelOn)}
          </ListItem>
        </List>
      </HoverMenu>
      {privateAudioChannel && (
        <>
          <ChannelsVolumeSwitch
            title={formatMessage(texts.quieter)}
            checked={inputChannels[0]?.isQuieter}
            disabled={!isEmptyOutputChannels || !hearsBoth}
            onChange={(isQuieter) => actions.setQuieterActiveChannel.execute(isQuieter)}
          />
          <Button
            raised
            isUnfocused
            color={isUsingPrivateChannel ? 'blue' : 'gray'}
            title={formatMessage(texts.privateChannel)}
            disabled={!isEmptyOutputChannels}
            onClick={togglePrivateChannel}
          >
            {privateAudioChannel.tag}
          </Button>
        </>
      )}
    </div>
  );
});
