/*
 * Draws the level of the microphone from a private copy of the preview track. While the presenter
 * lives, followPreviewCopy writes each new copy into an observable box, and the component reads it
 * from there, drawing nothing as long as the box is empty.
 */
import { AudioInputLevel } from '@pelora/clients-ui';
import { StaticPropsViewBuilder, usePropsView } from '@pelora/framework';
import { action, observable } from 'mobx';
import { observer } from 'mobx-react-lite';

import type { MediaDevices } from '../../media-devices';
import type { WithDevices } from '../contracts';
import { followPreviewCopy } from './followPreviewCopy';

class AudioInputPreviewPresenter extends StaticPropsViewBuilder<MediaDevices> {
  /**
   * Only the exchange of the track is observed, not changes within it.
   */
  readonly #copy = observable.box<MediaStreamTrack | undefined>(undefined, { deep: false });

  override init() {
    const { state, executableActions: actions } = this.store;
    // The function returned here ends it all: it stops the last copy, empties the box and releases
    // the preview for the same owner. The box is written from a reaction, hence the action around
    // the callback.
    return followPreviewCopy(
      {
        acquireAudioInputPreview: (owner) => actions.acquireAudioInputPreview.execute(owner),
        releaseAudioInputPreview: (owner) => actions.releaseAudioInputPreview.execute(owner),
      },
      () => state.systemDevices.getAudioInputPreview().track,
      action((copy: MediaStreamTrack | undefined) => this.#copy.set(copy)),
    );
  }

  createPropsView() {
    return { getTrack: () => this.#copy.get() };
  }
}

/** Moves with the user's voice, also while the microphone is muted. */
export const UserAudioInputLevel = observer(function AudioInputLevelIndicator({ store }: WithDevices) {
  const track = usePropsView(AudioInputPreviewPresenter, { store }).getTrack();
  return track ? <AudioInputLevel audioTrack={track} /> : null;
});
