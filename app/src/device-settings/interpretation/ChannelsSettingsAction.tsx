/*
 * Shows a conference listener a language button with a menu of channels to hear. A picked row goes
 * through the selection state to saveListenerChoice, which writes input and output channels to the
 * profile store, and the button and the list read back from that store. The exported component
 * decides first whether there is something to choose and renders nothing otherwise. Whether the
 * menu is open is kept in the store too, so a pick can close it from inside the list.
 */
import { Icon, IconButton, IconLanguage, List, ListItem, Menu } from '@pelora/clients-ui';
import { watchReaction } from '@pelora/framework';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';

import type { ConnectionState } from '../../connection';
import { useMessages } from '../../shared';
import type { InterpretationChannel, UserProfile } from '../../user-profile';
import type { WithProfile } from '../contracts';
import {
  type ChannelChoice,
  ChannelsSelectionState,
  toChannelChoices,
  toListenerChannelsForSave,
} from './ChannelsSelectionState';

/** The channel that a listener has picked: the floor, when it is only heard beneath it, stands first. */
function getConfigurableInput({ state }: UserProfile) {
  // Inputs [floor, A] give A, [A] gives A, and an empty list gives undefined, which both callers
  // allow for.
  const [first, second] = state.data.channelsSettings.inputChannels;
  return second ?? first;
}

/**
 * Reads the floor's id at call time, so saving the same choices again after the floor has changed
 * works with the new id.
 */
function saveListenerChoice({ state, executableActions }: UserProfile, choices: ChannelChoice[]): void {
  const { input, output } = toListenerChannelsForSave(choices, state.data.channelsSettings.floorChannel?.id);
  executableActions.setInputChannels.execute(input);
  executableActions.setOutputChannels.execute(output);
}

const ListenerChannelsList = observer(function ListenerChannelsList({
  profileStore,
  onChosen,
}: WithProfile & { onChosen: () => void }) {
  // The lazy initialiser builds the selection once per mount, so later renders keep the same
  // object together with its two callbacks.
  const [selection] = useState(
    () =>
      new ChannelsSelectionState(
        () => {
          // Hands over one choice at most: a floor heard beneath the picked channel is left out,
          // so it does not show as a second chosen row.
          const input = getConfigurableInput(profileStore);
          return toChannelChoices(input ? [input] : []);
        },
        (choices) => {
          // The pick closes the menu first and is saved afterwards.
          onChosen();
          saveListenerChoice(profileStore, choices);
        },
      ),
  );
  // The arrow hands the result of follow to React as the effect's cleanup; braces without a return
  // would drop it.
  useEffect(() => selection.follow(), [selection]);
  // What is saved depends on the floor's id, so a new floor saves the present choices again. This
  // path skips onChosen, and the menu stays as it is.
  useEffect(
    () =>
      watchReaction(
        () => profileStore.state.data.channelsSettings.floorChannel?.id,
        () => saveListenerChoice(profileStore, selection.choices),
      ),
    [profileStore, selection],
  );
  return (
    <List dense compact>
      {profileStore.state.data.channelsSettings.channels.map((channel) => {
        const isChosen = selection.find(channel.id) !== undefined;
        return (
          <ListItem
            key={channel.id}
            selected={isChosen}
            graphic={
              <Icon
                icon={isChosen ? 'radio_button_checked' : 'radio_button_unchecked'}
                color={isChosen ? 'primary' : 'gray'}
              />
            }
            meta={!channel.floor && <IconLanguage>{channel.tag}</IconLanguage>}
            onClick={() => selection.selectOnly(channel)}
          >
            {channel.title}
          </ListItem>
        );
      })}
    </List>
  );
});

type AnchorProps = { channel: InterpretationChannel | undefined; isOpen: boolean; onToggle: () => void };

function ChannelsSettingsAnchor({ channel, isOpen, onToggle }: AnchorProps) {
  const title = useMessages()(texts.audioChannelsSettings);
  // The floor and a missing channel both end up without a tag, and the button then falls back to
  // the language icon.
  const tag = channel?.floor ? undefined : channel?.tag;
  return (
    <IconButton
      size="medium"
      title={title}
      icon={tag ? undefined : 'language'}
      content={
        tag && (
          <IconLanguage hoverable active={isOpen}>
            {tag}
          </IconLanguage>
        )
      }
      active={isOpen}
      onClick={onToggle}
    />
  );
}

/** Lets a listener in an interpreted conference pick a language. */
export const ChannelsSettingsAction = observer(function ChannelsSettingsAction({
  profileStore,
  connection,
}: WithProfile & { connection: ConnectionState }) {
  const { channelsSettings, isInterpreter, isAuthorized } = profileStore.state.data;
  const isInConference = connection.state.hasCallActive() && !connection.state.hasPeerToPeerCall();
  const hasChoice = channelsSettings.isAvailable && channelsSettings.channels.length > 1;
  // An interpreter who is not authorized still gets this menu; one who is authorized does not. A
  // single channel leaves nothing to choose, so it hides the button as well.
  if (!isInConference || !hasChoice || (isInterpreter && isAuthorized)) return null;

  const setVisible = (isVisible: boolean) =>
    profileStore.executableActions.setChannelsSettingsVisible.execute(isVisible);
  const channel = getConfigurableInput(profileStore)?.channel;
  return (
    <Menu
      placement="top-start"
      offsetAlong={30}
      parentOpen={channelsSettings.isVisibleChannelsSettings}
      setParentOpen={setVisible}
      renderAnchor={({ isActive, toggle }) => (
        <ChannelsSettingsAnchor channel={channel} isOpen={isActive} onToggle={toggle} />
      )}
    >
      <ListenerChannelsList profileStore={profileStore} onChosen={() => setVisible(false)} />
    </Menu>
  );
});
