import { join } from 'node:path';

import type { Tray } from '@pelora/desktop';
import type { TrayIconState } from '@pelora/shell-bridge';
import { createIntervalRequester } from '@pelora/timeout-requester';

import type { OsInfo } from '../../utils/osInfo';

const LINUX_TRAY_FIX_INTERVAL_MS = 3000;
/** The panel of one system loses the icon now and then while it starts, so it is set that many times. */
const LINUX_TRAY_ICON_OFFSET = 10;

/** Each has larger ones for dense displays beside it, "icon@2x.png" say. */
export const resolveTrayIcons = (folder: string) => ({
  iconTrayBase: join(folder, 'blue/icon.png'),
  /** One colour, which the system replaces by its own. */
  iconTrayTemplate: join(folder, 'white/icon.png'),
  iconTrayCallActive: join(folder, 'call-active.png'),
  iconTrayShareInProgress: join(folder, 'share-active.png'),
});

interface Parameters {
  tray: Tray;
  icons: ReturnType<typeof resolveTrayIcons>;
  osInfo: Pick<OsInfo, 'isMac' | 'isAltLinux10'>;
}

/** Shows in the tray whether a call or a share is in progress. */
export class TrayProcessor {
  #state: TrayIconState = { isCallActive: false, isShareInProgress: false };
  #shiftCount = 0;
  readonly #fix = createIntervalRequester({
    request: async () => {
      this.#apply();
      this.#shiftCount += 1;
      if (this.#shiftCount === LINUX_TRAY_ICON_OFFSET) this.#fix.stop();
    },
    requestInterval: LINUX_TRAY_FIX_INTERVAL_MS,
    isDontStopOnFail: true,
  });

  constructor(private readonly parameters: Parameters) {
    this.#apply();
    if (parameters.osInfo.isAltLinux10) this.#fix.start();
  }

  updateTrayIcon({ isCallActive, isShareInProgress }: TrayIconState): void {
    this.#state = { isCallActive, isShareInProgress };
    this.#apply();
  }

  dispose(): void {
    this.#fix.stop();
    this.parameters.tray.destroy();
  }

  #apply(): void {
    const { tray, icons, osInfo } = this.parameters;
    if (this.#state.isShareInProgress) tray.setIcon(icons.iconTrayShareInProgress);
    else if (this.#state.isCallActive) tray.setIcon(icons.iconTrayCallActive);
    else if (osInfo.isMac) tray.setIcon(icons.iconTrayTemplate, { isTemplate: true });
    else tray.setIcon(icons.iconTrayBase);
  }
}
