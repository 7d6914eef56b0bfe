/*
 * Shows the switch that mirrors the user's own picture. The presenter reads the flag from the
 * video settings and sends a change to the store after logging it; the component keeps no copy, so
 * the switch is given what the settings say.
 */
import { ToggleSwitch, useFormatMessage } from '@pelora/clients-ui';
import { createUserLogger } from '@pelora/features';
import { StaticPropsViewBuilder, usePropsView } from '@pelora/framework';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import type { MediaDevices } from '../../media-devices';
import type { WithDevices } from '../contracts';

const log = createUserLogger('MirrorViewMode');

class MirrorViewModePresenter extends StaticPropsViewBuilder<MediaDevices> {
  createPropsView() {
    return {
      // Stays a function so that the flag is read while the observer renders. Read here directly,
      // it would be fixed when the props are built.
      getIsActive: () => this.store.state.systemDevices.getVideoDeviceSettings().isActiveMirrorViewMode,
      onChange: (isActive: boolean) => {
        log(`Mirror view mode ${isActive ? 'activated' : 'deactivated'}`);
        this.store.executableActions.setMirrorViewMode.execute(isActive);
      },
    };
  }
}

/** Changes only how users see themselves, never what a call sends. */
export const MirrorViewMode = observer(function MirrorViewMode({ store }: WithDevices) {
  const label = useFormatMessage()(texts.mirrorView);
  const { getIsActive, onChange } = usePropsView(MirrorViewModePresenter, { store });
  return <ToggleSwitch name="mirrorViewMode" label={label} checked={getIsActive()} onChange={onChange} />;
});
