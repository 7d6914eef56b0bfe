/*
 * One button switches the user's local pictures, the camera's self view and the view of the own
 * share. Both are turned into the same shape, so that one list decides the icon, the title and the
 * commands that a click executes.
 */
import { IconButton, useFormatMessage } from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import type { InCallStores, WithStores } from '../stores';

/** Those of the user's own pictures that there are. */
function getPreviews({ mediaDevicesStore, hasActiveShare }: InCallStores) {
  const { systemDevices, mediaSharing } = mediaDevicesStore.state;
  const { showSelfView, hideSelfView, showShareView, hideShareView } = mediaDevicesStore.executableActions;
  const camera = { isHidden: systemDevices.hasSelfViewHidden(), show: showSelfView, hide: hideSelfView };
  const share = { isHidden: mediaSharing.hasShareViewHidden(), show: showShareView, hide: hideShareView };
  return [
    ...(systemDevices.hasVideoEnabled() ? [camera] : []),
    ...(hasActiveShare() && !mediaSharing.hasShareViewUnavailable() ? [share] : []),
  ];
}

/** Shows whichever preview is hidden, and hides them all when none is. */
export const LocalPreviewAction = observer(function LocalPreviewAction({ stores }: WithStores) {
  const formatMessage = useFormatMessage();
  const previews = getPreviews(stores);
  const hidden = previews.filter(({ isHidden }) => isHidden);
  // An empty list has no hidden entry either, so `canHide` needs this check; otherwise the button
  // would look active with nothing to hide.
  const isDisabled = previews.length === 0;
  const canHide = !isDisabled && hidden.length === 0;
  const title = canHide ? texts.hideLocalPreviews : texts.showHiddenPreviews;
  // With the camera hidden and the share shown, a click shows the camera and leaves the share
  // alone; once neither is hidden, the next click hides both.
  const actions = canHide ? previews.map(({ hide }) => hide) : hidden.map(({ show }) => show);
  return (
    <IconButton
      size="medium"
      icon={canHide ? 'picture_in_picture_alt_inverted' : 'picture_in_picture_alt'}
      title={formatMessage(isDisabled ? texts.localPreviewsUnavailable : title)}
      active={canHide}
      disabled={isDisabled}
      onClick={() => actions.forEach((action) => action.execute())}
    />
  );
});
