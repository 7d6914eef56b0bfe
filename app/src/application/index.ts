// The first module of the page: it brings the application up, and the main module after it.
import { shellApi } from './bridge';

import { startDesktopPage } from '@pelora/sdk';

const showFailure = async (error: unknown) => {
  // Loaded only now: it brings the texts of all languages.
  const { showStartNotice } = await import('./startNotice');
  showStartNotice(error, { storedLocale: localStorage.getItem('lang') ?? undefined, isOnDesktop: true });
};

const onFailure = (error: unknown) => void showFailure(error);

try {
  startDesktopPage({
    shellApi,
    environment: import.meta.env,
    loadMainModule: async (page) => {
      const { runMainModule } = await import('./mainModule');
      runMainModule(page, shellApi);
    },
    onFailure,
  });
} catch (error) {
  onFailure(error);
  throw error;
}
