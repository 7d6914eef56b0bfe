import './application.css';

import type { DesktopPage } from '@pelora/sdk';
import type { ShellApi } from '@pelora/shell-bridge';
import { reaction } from 'mobx';
import { createRoot } from 'react-dom/client';

import { ServerStatusStore, Welcome } from '../welcome';
import { hideInitialLoader } from './hideInitialLoader';
import { Messages } from './Messages';
import { Preferences } from './Preferences';

/** What the page shows as long as there is nothing to call with: its version, its server, and the first settings. */
export function showMainScreen({ applicationPage, getApplication }: DesktopPage, shellApi: ShellApi): void {
  const container = document.querySelector('#root');
  if (!container) throw new Error('The page has no root element');
  const application = getApplication();
  const server = new ServerStatusStore(findServerUrl(applicationPage, shellApi));

  const { serverIsNotResponding } = application.commands.notifications.notificator.connection.errors;
  applicationPage.bindings.effect(() =>
    reaction(
      () => server.status,
      (status) => {
        if (status === 'silent') void serverIsNotResponding.show();
        if (status === 'answers') void serverIsNotResponding.hide();
      },
    ),
  );

  const root = createRoot(container);
  applicationPage.lifecycle.own(() => root.unmount());
  root.render(
    <>
      <Welcome version={shellApi.getAppVersion() ?? ''} isInShell={!shellApi.isMocked} server={server} />
      <Preferences application={application} />
      <Messages application={application} />
    </>,
  );
  hideInitialLoader();
}

/** The chosen profile's server, else the provided one. Whoever serves the page without a shell passes its requests on. */
function findServerUrl({ storage }: DesktopPage['applicationPage'], { clientSettingsFromShell }: ShellApi): string {
  const { currentConnectionProfile = '', connectionProfiles } = storage?.read('connectionSettings') ?? {};
  const profile = connectionProfiles?._items?.[currentConnectionProfile];
  return profile?.sipServerUrl || clientSettingsFromShell?.profile?.serverUrl?.value || location.host;
}
