/*
 * Turns two arrow-key shortcuts into steps of the stored volume, and hands the flash that stored
 * value together with the direction of the last key press.
 */
import { VolumeFlash } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';

import { createCommandRunner } from '../commands';
import type { WithStores } from '../stores';
import { useShortcut } from '../useShortcut';

const STEP = 10;

const run = createCommandRunner('ActionVolumeAudio');

/** Takes the volume keys, and shows each change of the volume, whoever made it. */
export const ActionVolumeAudio = observer(function ActionVolumeAudio({
  stores: { appSettingsState, appSettingsCommands, actionsOrchestrator },
}: WithStores) {
  const [isVolumeDown, setIsVolumeDown] = useState(false);
  // Reads the volume at the moment of the press, not at render: at 50, the up key saves 60 and the
  // down key 40.
  const changeBy = (step: number) => () => {
    setIsVolumeDown(step < 0);
    run(() => appSettingsCommands.setAndSaveVolumeAudio(appSettingsState.volumeAudio + step));
  };
  useShortcut(actionsOrchestrator.setArrowUpUpNextAction, changeBy(STEP));
  useShortcut(actionsOrchestrator.setArrowDownUpNextAction, changeBy(-STEP));
  return <VolumeFlash volume={appSettingsState.volumeAudio} volumeDown={isVolumeDown} />;
});
