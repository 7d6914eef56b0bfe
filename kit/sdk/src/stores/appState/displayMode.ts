import { getParameter } from '@pelora/utils';

const DISPLAY_MODE_STANDALONE_QUERY = '(display-mode: standalone)';

/** Whether the page runs as an application that the user has installed, and not in a tab of the browser. */
function hasPwaDisplay(): boolean {
  if (getParameter('source')?.toLowerCase() === 'pwa') return true;
  // An application from the store that only shows our page doesn't count either.
  const isInstalledElsewhere = document.referrer.startsWith('android-app://');
  const isInTab = window.matchMedia('(display-mode: browser)').matches;
  if (isInstalledElsewhere || isInTab) return false;
  const { standalone = false } = navigator as { standalone?: boolean };
  return standalone || window.matchMedia(DISPLAY_MODE_STANDALONE_QUERY).matches;
}

/** Tells `listener` now and after each change. Returns the end of it. */
export function watchPwaDisplay(listener: (isPwa: boolean) => void): () => void {
  const query = window.matchMedia(DISPLAY_MODE_STANDALONE_QUERY);
  const tell = () => listener(hasPwaDisplay());
  tell();
  query.addEventListener('change', tell);
  return () => query.removeEventListener('change', tell);
}
