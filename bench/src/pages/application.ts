// The application without screens. At "/?idle" the page only loads the same code.
import { startDesktopPage, type DesktopPage } from '@pelora/sdk';
import { inertShellApi } from '@pelora/shell-bridge';

const SETTINGS_KEY = '14:appSettingsStore';
let started: DesktopPage | undefined;

const markReady = () => void performance.mark('ready');

if (location.search === '?idle') markReady();
else {
  startDesktopPage({
    shellApi: inertShellApi,
    loadMainModule(page) {
      started = page;
      markReady();
    },
  });
}

/** Changes a setting many times, waits until it is saved, and tells how often it was written. */
async function countWrites(changes: number): Promise<number> {
  const { setItem } = Storage.prototype;
  let writes = 0;
  Storage.prototype.setItem = function (key, text) {
    if (key === SETTINGS_KEY) writes += 1;
    setItem.call(this, key, text);
  };
  const { setWidthAside } = started!.getApplication().commands.appSettings;
  for (let width = 1; width <= changes; width += 1) await setWidthAside(width);
  await new Promise((resolve) => setTimeout(resolve, 1500));
  Storage.prototype.setItem = setItem;
  const { widthAside } = JSON.parse(localStorage.getItem(SETTINGS_KEY) ?? '{}') as { widthAside?: number };
  if (widthAside !== changes) throw new Error('The last change was not saved');
  return writes;
}

Object.assign(globalThis, { countWrites });
