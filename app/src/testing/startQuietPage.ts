import { when } from 'mobx';

import { IN_WORKSPACE, startTestPage, type TestPage, type TestPageOptions } from './startTestPage';

/** The whole page, without what a first start tells about the devices that it has chosen. */
export async function startQuietPage(options?: TestPageOptions): Promise<TestPage> {
  const started = await startTestPage({ stored: options?.signedInAs ? {} : IN_WORKSPACE, ...options });
  const { appState, application } = started.root;
  await when(() => appState.isLoaded);
  await application.commands.notifications.removeAll();
  started.show();
  return started;
}
