/*
 * Shows the content of the chosen source tab, with a small spinner beside it while the view model
 * is loading.
 */
import { CircularProgress, LoaderWrapper } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';

import type { ShareViewProps } from './ShareContentPresenter';
import { ShareDesktopContent } from './ShareDesktopContent';
import { ShareVideoContent } from './ShareVideoContent';

export const ShareSourceArea = observer(function ShareSourceArea(view: ShareViewProps) {
  // The two tabs are different component types, so changing the tab unmounts one content and
  // mounts the other afresh.
  const ShareSourceContent = view.hasDesktopSourceTab() ? ShareDesktopContent : ShareVideoContent;
  return (
    <LoaderWrapper width="100%" height="100%">
      {view.hasLoading() && <CircularProgress active alignment="center" size="small" />}
      <ShareSourceContent {...view} />
    </LoaderWrapper>
  );
});
