/*
 * Offers the camera's resolutions as a group of radio buttons. The presenter takes visibility,
 * items and selection from the video settings and passes a choice on to the store, while the
 * component translates each label and splits it into title and subtitle.
 */
import { RadioButtonGroup, RadioButtonGroupItem, useFormatMessage } from '@pelora/clients-ui';
import { createUserLogger } from '@pelora/features';
import { StaticPropsViewBuilder, usePropsView } from '@pelora/framework';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { getBrowserInfo } from '@pelora/utils';
import { observer } from 'mobx-react-lite';

import type { MediaDevices } from '../../media-devices';
import type { WithDevices } from '../contracts';

const log = createUserLogger('ResolutionsListCamera');

/** "720p (HD)" is the title "720p" over "HD". */
const formatResolutionLabel = (label: string) => ({
  title: label.replace(/ \(.*/, ''),
  subtitle: /\(([^)]*)\)/.exec(label)?.[1],
});

class ResolutionsListPresenter extends StaticPropsViewBuilder<MediaDevices> {
  createPropsView() {
    // Taken off its object and called on its own below, so this getter can't rely on `this`.
    const { getVideoDeviceSettings } = this.store.state.systemDevices;
    return {
      // Both conditions must hold: a mobile browser gets no list even when video settings are
      // available.
      getIsVisible: () => getVideoDeviceSettings().isAvailable && !getBrowserInfo().isMobileDevice,
      getItems: () => getVideoDeviceSettings().resolutions,
      getSelectedId: () => getVideoDeviceSettings().resolutionId,
      onChange: (id: string) => {
        log('Resolution changed', id);
        this.store.executableActions.selectVideoResolution.execute(id);
      },
    };
  }
}

export const ResolutionsList = observer(function ResolutionsList({
  store,
  disabled,
}: WithDevices & { disabled: boolean }) {
  const formatMessage = useFormatMessage();
  const view = usePropsView(ResolutionsListPresenter, { store });
  // The return comes after the hooks, because React needs the same hooks in each render, whether
  // the list is visible or not.
  if (!view.getIsVisible()) return null;
  return (
    <RadioButtonGroup title={formatMessage(texts.resolution)}>
      {view.getItems().map(({ id, translationId }) => (
        <RadioButtonGroupItem
          key={id}
          {...formatResolutionLabel(formatMessage(texts[translationId]))}
          id={id}
          active={id === view.getSelectedId()}
          disabled={disabled}
          onChange={view.onChange}
        />
      ))}
    </RadioButtonGroup>
  );
});
