/*
 * Draws the preview of the user's own shared screen. The container joins the properties from
 * LocalPreviewShareAction with those of its surroundings, the view below it draws nothing without
 * a stream, and PreviewTile puts the video into the given Tile. Hiding and floating the preview
 * set the same hidden flag in the store, and a local isOpen flag tells the two apart.
 */
import { useFormatMessage } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { usePropsView } from '@pelora/framework';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { getBrowserInfo } from '@pelora/utils';
import { observer, useLocalObservable } from 'mobx-react-lite';

import { SelfViewPip, type VideoPositioningSmart } from '../../in-call';
import type { RequestPictureInPicture } from '../../shared';
import { LocalPreviewShareAction, type PreviewInputs } from './LocalPreviewShareAction';

type Surroundings = {
  Tile: VideoPositioningSmart;
  requestPictureInPicture: RequestPictureInPicture;
  isAvailablePIP: boolean;
  hasCompactOrSuperCompactMode: () => boolean;
};
type ViewProps = Surroundings & ReturnType<LocalPreviewShareAction['createPropsView']>;

const log = createDebugLogger('ScreenShareMedia');

const PreviewTile = observer(function PreviewTile({ Tile, stream, ...view }: ViewProps & { stream: MediaStream }) {
  const formatMessage = useFormatMessage();
  // Observable like the hidden flag, so that no drawing comes between the two and takes the video from its window.
  const pip = useLocalObservable(() => ({
    isOpen: false,
    // useLocalObservable binds its methods, so they can be handed on as bare callbacks below and
    // `this` is still the observable.
    handleOpened() {
      this.isOpen = true;
      view.onHide();
    },
    handleClosed() {
      view.onShow();
      this.isOpen = false;
    },
  }));
  const isHidden = view.hasPreviewHidden();
  // Hidden with isOpen false draws no video. Hidden with isOpen true keeps it drawn for the
  // floating window, although the tile is hidden.
  const video = (!isHidden || pip.isOpen) && (
    <SelfViewPip
      isSecondary
      transparent
      mediaStream={stream}
      isEnabledPip={view.isAvailablePIP && !view.hasCompactOrSuperCompactMode() && !getBrowserInfo().isMobileDevice}
      requestPictureInPicture={view.requestPictureInPicture}
      hideTitle={formatMessage(texts.hideScreenSharePreview)}
      errorHandle={log}
      onPipOpened={pip.handleOpened}
      onPipClosed={pip.handleClosed}
      onHide={view.onHide}
    />
  );
  return (
    <Tile
      isDisabled
      isFullCycle
      id="screenShareMediaId"
      positionBase="secondary-position"
      positionAfterCall="secondary-position"
      isHidden={isHidden}
      renderVideo={() => video}
    />
  );
});

const ScreenShareMediaView = observer(function ScreenShareMediaView(view: ViewProps) {
  // When the stream goes, PreviewTile is unmounted and its isOpen with it, so a later share starts
  // with that flag false.
  const stream = view.getMediaStream();
  return stream && <PreviewTile {...view} stream={stream} />;
});

export function ScreenShareMediaContainer({
  store,
  hasActiveShare,
  actionsOrchestrator,
  ...rest
}: PreviewInputs & Surroundings) {
  const view = usePropsView(LocalPreviewShareAction, { store, hasActiveShare, actionsOrchestrator });
  return <ScreenShareMediaView {...rest} {...view} />;
}
