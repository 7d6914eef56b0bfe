// The first module of the page in a browser tab. It starts the same root and screens as the desktop, over the web kernel.
import '../bridge';

import { disableDebugChannels, setConsoleLogging } from '@pelora/features';
import { declareSilent, followLanguage } from '@pelora/sdk/web';

import { connectWebModules } from './connectWebModules';
import { createWebPage } from './createWebPage';
import { forgetReload, reloadThroughWorker } from './reloadThroughWorker';
import { showStartFailure } from './showStartFailure';
import { takeAddress } from './takeAddress';

async function start(): Promise<void> {
  const web = createWebPage(takeAddress(), import.meta.env);
  setConsoleLogging(web.configuration.DEBUG);
  disableDebugChannels();
  try {
    const result = await web.kernel.start();
    if (result.status !== 'started') throw new AggregateError(result.errors, 'Web SDK startup failed');
    const { page, shellApi, conference } = web.createRootPage();
    followLanguage(page);
    const { runMainModule } = await import('../mainModule');
    const root = runMainModule(page, shellApi);
    connectWebModules(root, conference);
    web.allowSuspension(() => !root.hasBusyOutgoingCall());
    forgetReload();
  } catch (error) {
    // It may be ending already, and then has its own report.
    await web.kernel.shutdown().catch(() => {});
    throw error;
  }
}

start().catch((error: unknown) => {
  console.error('Web startup failed', error);
  if (reloadThroughWorker(error)) return;
  showStartFailure(error);
  // From here on it must keep no other tab from starting or changing to a new build.
  declareSilent().catch(() => {});
});
