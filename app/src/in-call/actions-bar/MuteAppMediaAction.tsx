/*
 * Turns the app's sound off or on with one button, whose icon, color and command follow
 * `isMutedAudio`. The pointer handlers are passed through, so that the popup around it can open on
 * hover.
 */
import { IconButton, type IconButtonProps } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { useMessages } from '../../shared';
import { createCommandRunner } from '../commands';
import type { InCallStores } from '../stores';

type Props = Pick<InCallStores, 'appSettingsState' | 'appSettingsCommands'> &
  Pick<IconButtonProps, 'onMouseEnter' | 'onMouseLeave'>;

const run = createCommandRunner('MuteAppMediaAction');

/** Switches off and on all that the client plays. */
export const MuteAppMediaAction = observer(function MuteAppMediaAction({
  appSettingsState: { isMutedAudio, isDisabledAudio },
  appSettingsCommands,
  ...hover
}: Props) {
  const formatMessage = useMessages();
  // This title names what a click does, so it is the opposite of the state. It gives way to an
  // explanation while the audio is disabled, when the button is disabled too.
  const title = isMutedAudio ? texts.turnOnSound : texts.turnOffSound;
  return (
    <IconButton
      {...hover}
      size="medium"
      icon={isMutedAudio ? 'volume_off' : 'volume_up'}
      color={isMutedAudio ? 'error' : 'gray'}
      title={formatMessage(isDisabledAudio ? texts.conferenceAudioIsMutedWhileSystemAudioIsInUse : title)}
      disabled={isDisabledAudio}
      onClick={() => run(isMutedAudio ? appSettingsCommands.unmuteAudio : appSettingsCommands.muteAudio)}
    />
  );
});
