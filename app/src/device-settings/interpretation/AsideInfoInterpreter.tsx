/*
 * Shows a bar with what an interpreter is doing now, taken from the profile's channel settings.
 * Without output channels it names the language being heard; with them it shows the microphone's
 * state, the language spoken into and a running time. The whole bar is a button to the
 * interpreter's settings, disabled while that route isn't available.
 */
import './interpretation.css';

import { AsideInfoContainer, BlockInfo, IconBadge } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { getTimer } from '@pelora/utils';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';

import type { NavigationHelpers } from '../../navigation';
import { useMessages } from '../../shared';
import type { WithDevices, WithProfile } from '../contracts';

/**
 * In ms. Four updates a second keep the shown second from lagging noticeably.
 */
const TICK = 250;

/** Counts from the moment that it appears. */
function SpeakingTime() {
  const [time, setTime] = useState<string>();
  useEffect(() => {
    // The time is measured from this start and not by counting ticks, so delayed ticks in a busy
    // page don't add up to an error.
    const startedAt = performance.now();
    const ticker = setInterval(() => setTime(getTimer({ durationMS: performance.now() - startedAt })), TICK);
    // Stops the ticker when the badge goes. The next speaking turn mounts a new one, which starts
    // from zero.
    return () => clearInterval(ticker);
  }, []);
  return <IconBadge icon="schedule" color="red" title={time ?? '00:00'} />;
}

const InterpreterActions = observer(function InterpreterActions({ store, profileStore }: WithDevices & WithProfile) {
  const { channelsSettings, isUsingPrivateChannel } = profileStore.state.data;
  // No output channel means that the interpreter is only listening. Just the first input channel
  // is named, and without a tag there is no badge. For a tag "EN" the private channel makes it "EN
  // + TM".
  if (channelsSettings.isEmptyOutputChannels) {
    const tag = channelsSettings.inputChannels[0]?.channel?.tag;
    return tag ? <IconBadge icon="headphones" title={isUsingPrivateChannel ? `${tag} + TM` : tag} /> : null;
  }
  // Any one of these three is enough to show the microphone as off, even while an output channel
  // is chosen.
  const { isMutedAudio, isMutedAudioByServer, isFakeMic } = store.state.systemDevices.getUserMediaSettings();
  return (
    <>
      <IconBadge
        icon={isMutedAudio || isMutedAudioByServer || isFakeMic ? 'mic_off' : 'mic'}
        color="red"
        title={channelsSettings.outputChannels[0]?.channel?.tag}
      />
      <SpeakingTime />
    </>
  );
});

type Props = WithDevices &
  WithProfile & { navigation: Pick<NavigationHelpers, 'toInterpreter' | 'hasAvailableInterpreterRoute'> };

/** What the interpreter hears, or speaks into and for how long. It leads to the interpreter's settings. */
export const AsideInfoInterpreter = observer(function AsideInfoInterpreter({ navigation, ...stores }: Props) {
  const title = useMessages()(texts.interpreterSettings);
  const isAvailable = navigation.hasAvailableInterpreterRoute();
  return (
    <div className="interpreter-bar">
      <BlockInfo
        tooltipTitle={title}
        interactive={isAvailable}
        disabled={!isAvailable}
        media={
          <AsideInfoContainer active={!stores.profileStore.state.data.channelsSettings.isEmptyOutputChannels}>
            <InterpreterActions {...stores} />
          </AsideInfoContainer>
        }
        onClick={() => navigation.toInterpreter()}
      />
    </div>
  );
});
