/*
 * Derives the stream to preview from the active share and the media store. The same
 * getMediaStream() serves the view's properties and the condition for the shortcut, so both depend
 * on one rule.
 */
import { StaticPropsViewBuilder } from '@pelora/framework';
import type { KeyboardActionsOrchestrator } from '@pelora/sdk';

import type { MediaDevices } from '../../media-devices';
import { keepWhile } from '../keepWhile';

export type PreviewInputs = {
  store: MediaDevices;
  /** Either connection presents. */
  hasActiveShare: () => boolean;
  actionsOrchestrator: KeyboardActionsOrchestrator;
};

/** Says when the user's own presented screen is shown to them, and lets Alt+9 hide it and bring it back. */
export class LocalPreviewShareAction extends StaticPropsViewBuilder<MediaDevices> {
  constructor(private readonly inputs: PreviewInputs) {
    super(inputs);
  }

  override init(): () => void {
    const toggle = () => this.store.executableActions.toggleShareView.execute();
    // The condition leaves out the hidden flag, so a hidden preview still has its stream here and
    // Alt+9 can bring it back.
    return keepWhile(
      () => this.getMediaStream() !== undefined,
      () => this.inputs.actionsOrchestrator.setKeyAlt9NextAction(toggle),
    );
  }

  createPropsView() {
    const { state, executableActions } = this.store;
    return {
      getMediaStream: () => this.getMediaStream(),
      hasPreviewHidden: state.mediaSharing.hasShareViewHidden,
      onHide: () => executableActions.hideShareView.execute(),
      onShow: () => executableActions.showShareView.execute(),
    };
  }

  private getMediaStream(): MediaStream | undefined {
    const { mediaSharing } = this.store.state;
    // Media may hold a stream that is no presentation of either connection, so the active share is
    // checked first.
    if (!this.inputs.hasActiveShare() || mediaSharing.hasShareViewUnavailable()) return undefined;
    const media = mediaSharing.getMedia();
    return media.status === 'available' ? media.presentationStream : undefined;
  }
}
