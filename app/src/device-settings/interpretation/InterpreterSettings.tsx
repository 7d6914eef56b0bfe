/*
 * Lays out an interpreter's settings in three collapsible sections: sound output, sound input and
 * the two directions of translation. The device sections pass the store and the volume props on to
 * shared components, while the direction selects have their logic here. The two selects exclude
 * each other's channel, and a change first stops speaking into the channel that is being left and
 * then saves the new one.
 */
import { Divider, IndentationContainer, Select, SelectOption } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { useMessages } from '../../shared';
import { AudioInputDevicesList, AudioOutputDevicesList } from '../audio/AudioDevicesLists';
import { UserAudioInputLevel } from '../audio/UserAudioInputLevel';
import { VolumeAudioInput, VolumeAudioOutput } from '../audio/volumeSliders';
import type { WithAppVolume, WithDevices, WithProfile } from '../contracts';
import { Section } from '../Section';

/**
 * The select works with strings, so this value stands for no direction and becomes undefined again
 * before saving. A channel with this id could not be chosen.
 */
const NOT_SELECTED = '-1';

const TranslationDirections = observer(function TranslationDirections({ profileStore }: WithProfile) {
  const formatMessage = useMessages();
  const { executableActions: actions } = profileStore;
  const { channelsSettings } = profileStore.state.data;
  const { primaryTranslationDirection: primary, secondaryTranslationDirection: secondary } = channelsSettings;
  // Pairs each direction with its opposite, so that one piece of code renders both: in the second
  // entry, own is the secondary and other the primary.
  const directions = [
    { number: 1, own: primary, other: secondary, setDirection: actions.setPrimaryTranslationDirection },
    { number: 2, own: secondary, other: primary, setDirection: actions.setSecondaryTranslationDirection },
  ];
  return directions.map(({ number, own, other, setDirection }) => {
    // With channels 1, 2 and 3 and the other direction on 3, this select offers 1 and 2. If the
    // other is unset, nothing is left out.
    const channels = channelsSettings.channels.filter(({ id }) => id !== other?.id);
    const onChange = (id: string) => {
      // Otherwise the interpreter would go on speaking into a channel that has no button any more.
      if (own && channelsSettings.hasActiveOutputChannel(own.id)) actions.resetOutputChannels.execute();
      setDirection.execute(id === NOT_SELECTED ? undefined : id);
    };
    // With one channel or none left to offer, the select is disabled.
    return (
      <Select
        key={number}
        title={`${formatMessage(texts.directionOfTranslation)} ${number}`}
        value={own?.id ?? NOT_SELECTED}
        disabled={channels.length <= 1}
        onChange={onChange}
      >
        <SelectOption value={NOT_SELECTED}>{formatMessage(texts.notSelected)}</SelectOption>
        {channels.map(({ id, tag, title }) => (
          <SelectOption key={id} value={id}>{`${tag.toUpperCase()} - ${title}`}</SelectOption>
        ))}
      </Select>
    );
  });
});

/**
 * Reads no store state itself and so needs no observer; TranslationDirections observes the profile
 * by itself.
 */
export function InterpreterSettings({ store, profileStore, ...appVolume }: WithDevices & WithProfile & WithAppVolume) {
  const formatMessage = useMessages();
  return (
    <IndentationContainer>
      <div className="device-settings">
        <Section isCollapsible label={formatMessage(texts.audioOutputDevicesLabel)}>
          <AudioOutputDevicesList store={store} />
          <VolumeAudioOutput {...appVolume} />
        </Section>
        <Section isCollapsible label={formatMessage(texts.audioInputDevicesLabel)}>
          <AudioInputDevicesList store={store} />
          <Divider />
          <VolumeAudioInput store={store} />
          <UserAudioInputLevel store={store} />
        </Section>
        <Section isCollapsible label={formatMessage(texts.directionOfTranslation)}>
          <TranslationDirections profileStore={profileStore} />
        </Section>
      </div>
    </IndentationContainer>
  );
}
