import type { DesktopPage } from '@pelora/sdk';
import { FIRST_SCREEN, type ShellApi } from '@pelora/shell-bridge';

import { composeRoot, type Root } from '../root';
import { prefetchLateViews } from '../shared';
import { hideInitialLoader } from './hideInitialLoader';
import { startAnew } from './startAnew';

export function runMainModule(page: DesktopPage, shellApi: ShellApi): Root {
  const container = document.getElementById('root');
  if (!container) throw new Error('The page has no root element');
  const showFirstScreen = (immediately?: boolean) => {
    hideInitialLoader(immediately);
    performance.mark(FIRST_SCREEN);
    page.applicationPage.lifecycle.own(prefetchLateViews());
  };
  const root = composeRoot({ page, shellApi, container, hideInitialLoader: showFirstScreen, startAnew });
  root.show();
  // A hidden start lists no devices, so its loader stays until the window is shown. The client is ready all the same.
  if (!root.appState.isVisible) {
    performance.mark(FIRST_SCREEN);
    // Nobody sees it turn, and it would keep a processor busy for all that time.
    document.getElementById('initial-loader')?.style.setProperty('animation', 'none');
  }
  return root;
}
