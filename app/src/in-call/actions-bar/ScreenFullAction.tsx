/*
 * Toggles full screen with one button: `active` in the app state picks the icon, the title and the
 * command together, so a click by itself changes nothing on the button until that state follows.
 */
import { IconButton } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { useMessages } from '../../shared';
import { createCommandRunner } from '../commands';
import type { WithStores } from '../stores';

const run = createCommandRunner('ScreenFullAction');

export const ScreenFullAction = observer(function ScreenFullAction({
  stores: { appState, appStateCommands },
}: WithStores) {
  const { active } = appState.screenFull;
  return (
    <IconButton
      size="medium"
      icon={active ? 'fullscreen_exit' : 'fullscreen'}
      title={useMessages()(active ? texts.exitFullScreen : texts.fullScreen)}
      onClick={() => run(active ? appStateCommands.deactivateFullscreen : appStateCommands.activateFullscreen)}
    />
  );
});
