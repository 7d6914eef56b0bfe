/*
 * Lists the cameras and lets the user choose one. The presenter turns the video devices into
 * options and reads the current selection, while the drawing is left to the shared `DevicesList`.
 * A choice is logged and handed to the store, and the selection shown is again the one the store
 * reports.
 */
import { useFormatMessage } from '@pelora/clients-ui';
import { createUserLogger } from '@pelora/features';
import { StaticPropsViewBuilder, usePropsView } from '@pelora/framework';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import type { MediaDevices } from '../../media-devices';
import { DevicesList, type DevicesListProps, toDeviceOptions } from '../DevicesList';

const log = createUserLogger('VideoDevicesList');

class VideoDevicesListPresenter extends StaticPropsViewBuilder<MediaDevices> {
  createPropsView() {
    // Takes out the getters, not their results: calling them here would fix devices and selection
    // at the moment the props are built.
    const { getDevices, getSelections } = this.store.state.systemDevices;
    return {
      getItems: () => toDeviceOptions(getDevices().video),
      getSelectedId: () => getSelections().video.currentDeviceId,
      onChange: (deviceId: string) => {
        log('Device changed', deviceId);
        this.store.executableActions.selectVideoDevice.execute(deviceId);
      },
    };
  }
}

export const VideoDevicesList = observer(function VideoDevicesList({ store, withoutLine }: DevicesListProps) {
  const formatMessage = useFormatMessage();
  const { getItems, getSelectedId, onChange } = usePropsView(VideoDevicesListPresenter, { store });
  return (
    <DevicesList
      store={store}
      kind="video"
      title={formatMessage(texts.camera)}
      hint={formatMessage(texts.videoDevicesAreNotAvailable)}
      items={getItems()}
      selectedId={getSelectedId()}
      withoutLine={withoutLine}
      onChange={onChange}
    />
  );
});
