// The first module of the page: it brings the application up, and the main module after it.
import { shellApi } from './bridge';

import { startDesktopPage } from '@pelora/sdk';

startDesktopPage({
  shellApi,
  environment: import.meta.env,
  loadMainModule: async (page) => {
    const { runMainModule } = await import('./mainModule');
    runMainModule(page, shellApi);
  },
});
