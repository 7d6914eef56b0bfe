/*
 * Draws the vertical volume slider, from 0 to 100, whose moves go to the app settings at once
 * while the separate save command runs when the change is complete, so a drag does not save at
 * every step.
 */
import { Slider } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { useMessages } from '../../shared';
import { createCommandRunner } from '../commands';
import type { WithStores } from '../stores';

const run = createCommandRunner('CallActionsAppVolume');

export const CallActionsAppVolume = observer(function CallActionsAppVolume({
  stores: { appSettingsState, appSettingsCommands },
}: WithStores) {
  return (
    <Slider
      isVertical
      min={0}
      max={100}
      value={appSettingsState.volumeAudio}
      title={useMessages()(texts.setVolumeAudio)}
      onChange={(volume) => run(() => appSettingsCommands.setVolumeAudio(volume))}
      onChangeComplete={() => run(appSettingsCommands.saveVolumeAudio)}
    />
  );
});
