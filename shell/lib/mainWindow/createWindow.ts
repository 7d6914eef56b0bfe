/*
 * Assembles the shell around an opened window: each `define…` call ties one piece to it, and most
 * return a function that ends that piece. Those functions gather in `ends`, which `disposeWindow`
 * runs. Everything up to the return is synchronous, so what waits for the loaded page runs only
 * after all pieces are in place. Several callbacks name constants that are declared further down,
 * which works only as long as nobody calls them during the setup before that point.
 */
import { join } from 'node:path';

import { runCleanups } from '@pelora/async';

import { errorToJson } from '../../utils/errorToJson';
import { maskLinks } from '../../utils/maskLinks';
import type { ShellLog } from '../../utils/shellLog';
import { defineCaptureSources } from '../captureSources';
import { defineCertificateConfirmations, defineServerSslCertificateCheckHandler } from '../certificates';
import { createTrustedIpc } from '../createTrustedIpc';
import { generateBaseString, maybeSendUrlToClient } from '../deepLinks';
import type { WindowTools } from '../lifecycle';
import { createContextMenu } from '../menus';
import { defineSetAlwaysOnTop, defineSetPermissions, defineSystemNotify } from '../notifications';
import { defineAutoPictureInPicture } from '../pictureInPicture';
import { defineReleaseNotes } from '../releaseNotes';
import { sendToPage } from '../sendToPage';
import {
  defineCallStatus,
  defineClearDnsCacheHandler,
  defineSleepEvents,
  defineSystemWatchers,
  resolveClearHostResolverCache,
} from '../watchers';
import type { MainWindowParameters } from './createMainWindow';
import { defineMenus } from './defineMenus';
import { definePageChannels } from './definePageChannels';
import { defineQuit } from './defineQuit';
import { defineVisibilityEvents } from './defineVisibilityEvents';
import { guardPage } from './guardPage';
import { loadPage, toStartAddress } from './loadPage';
import { manageCookies } from './manageCookies';
import { resolveOpenAllowedExternalURL } from './openAllowedExternalURL';
import type { OpenedWindow } from './openWindow';
import { resolveTranslations } from './resolveTranslations';
import { createWindowActionsManager } from './WindowActionsManager';

export interface MainWindowRecord extends WindowTools {
  /** Shows its lines to the window's page too. */
  log: ShellLog;
  /**
   * Runs the gathered ends. The system watchers aren't among them: they wait for the application's
   * `will-quit`.
   */
  disposeWindow(): void;
}

/** Ties every piece of the shell to the window that has been opened, and loads its page. */
export function createWindow(parameters: MainWindowParameters, opened: OpenedWindow): MainWindowRecord {
  const { platform, osInfo, appExit, startUrl, iconFolder } = parameters;
  const { application, messages } = platform;
  const { window, isRunnedAuto } = opened;
  // Made with the window, so its informational lines also go to the page once that has loaded.
  const log = parameters.getLog(window);
  const translations = resolveTranslations(application);
  const { formatMessage } = translations;
  const ipc = createTrustedIpc(messages, window, log);
  /** Ends what is tied to the window, in this order. */
  const ends: (() => void)[] = [];

  ends.push(
    manageCookies({ session: window.page.session, log }),
    defineClearDnsCacheHandler({ messages, window, log }),
  );
  // One function serves both the system watchers and the sleep events below.
  const clearHostResolverCache = resolveClearHostResolverCache({ window, log });
  const isOnline = () => platform.isOnline();
  // `defineSystemWatchers` is called right here; what it returns is the listener for `will-quit`.
  application.once('will-quit', defineSystemWatchers({ window, log, isOnline, clearHostResolverCache }));
  // The check and the confirmations must share this one object, or a certificate confirmed through
  // one would be unknown to the other.
  const { confirmedCertificates } = parameters;
  ends.push(
    defineServerSslCertificateCheckHandler({ log, session: platform.createProbeSession(), ipc, confirmedCertificates }),
  );
  defineCertificateConfirmations({ ipc, application, confirmedCertificates, log });

  // Undefined on Windows 7, hence the optional calls wherever it is used.
  const pictureInPicture = osInfo.isWindows7 ? undefined : defineAutoPictureInPicture({ window, ipc, log, osInfo });
  const windowActionsManager = createWindowActionsManager(osInfo, {
    window,
    application,
    onWindowVisibilityChange: pictureInPicture?.setWindowVisibility,
    // Asked anew before further tries, so an exit that begins between two of them stops the window
    // from coming back.
    isShowForbidden: () => appExit.isStarted,
    // `pageGuard` is declared below. The arrow reads it only when called; a call to `showWindow`
    // before `guardPage` has returned would throw.
    onShowWanted: () => pageGuard.hurry(),
  });
  // Returns nothing to wait for. A failure, such as a window that isn't in front after five tries,
  // ends up in the log and not as an unhandled rejection. Without an argument the window counts as
  // coming by itself.
  const bringForward = (isByUser = false) => {
    const logFailure = (error: unknown) => log.info(`failed to show window: ${errorToJson(error)}`);
    windowActionsManager.showWindow({ isByUser }).catch(logFailure);
  };
  const showWindow = () => bringForward(true);
  const hideWindow = () => {
    const logFailure = (error: unknown) => log.info(`failed to hide window: ${errorToJson(error)}`);
    windowActionsManager.hideWindow().catch(logFailure);
  };
  // `hideAll` calls this `dispose` as well, so it can run twice: once on quitting and once with
  // the other ends.
  if (pictureInPicture) ends.push(pictureInPicture.dispose);

  // Starts the loading without waiting for it. The promise is used at the end, where links are
  // handed over.
  const pageLoaded = loadPage(parameters, opened, log);
  const openExternal = (url: string) => platform.openExternal(url);
  const openExternalURL = resolveOpenAllowedExternalURL({ openExternal, protocol: parameters.protocol, log });
  const pageGuard = guardPage({
    window,
    startUrl: toStartAddress(startUrl, isRunnedAuto),
    openExternalURL,
    isEnding: () => appExit.isStarted,
    log,
  });
  // `quitAppRequested` is wrapped because its constant is only declared below: naming it directly
  // would throw at this point.
  ends.push(
    pageGuard.dispose,
    createContextMenu({ platform, window, formatMessage, quitAppRequested: () => quitAppRequested() }),
  );
  // The value comes from the page and can be of any type; an empty string or anything but a string
  // leaves the locale as it is.
  ipc.onPageMessage('locale-inited', (locale) => {
    if (typeof locale === 'string' && locale) translations.setLocale(locale);
  });
  defineReleaseNotes({
    ipc,
    basePath: parameters.releaseNotesBasePath,
    applicationName: application.name,
    getLocale: translations.getLocale,
    log,
  });

  // Doesn't wait for the window to be hidden, which on macOS may first have to leave the full
  // screen.
  const hideAll = () => {
    pictureInPicture?.dispose();
    hideWindow();
  };
  const { quitApp, quitAppRequested, dispose } = defineQuit({ platform, window, ipc, appExit, hideAll });
  const actions = { showWindow, hideWindow, quitApp, quitAppRequested };
  // In the object for the menus later entries win, so the actions and this window's own `log`
  // replace anything of the same name in `parameters`.
  ends.push(
    dispose,
    defineMenus({ ...parameters, ...actions, window, ipc, log, translations }),
    defineSleepEvents({ power: platform.power, window, clearHostResolverCache }),
    defineVisibilityEvents(window, osInfo),
    application.on('activate', () => {
      // Only a client that was started automatically brings its window forward here; for others
      // the event changes nothing.
      if (isRunnedAuto) showWindow();
    }),
    translations.onChangeLocale((locale) => sendToPage(window.page, 'locale-changed', locale)),
    definePageChannels({ platform, window, ipc, osInfo, log, showWindow: bringForward, hideWindow, openExternalURL }),
    defineCallStatus({ platform, window, ipc, showWindow: bringForward }),
  );
  const icon = join(iconFolder, 'icon.png');
  defineSystemNotify({ platform, window, ipc, osInfo, formatMessage, windowActionsManager, icon });
  defineCaptureSources({ platform, window, ipc, osInfo });

  // The arguments may contain links, which are masked first because this line goes to the output
  // and to the page.
  log.info(`first instance open-url# ${JSON.stringify(maskLinks(parameters.argv))}`);
  const { generateCryptoString } = parameters;
  if (generateCryptoString) ends.push(generateBaseString({ messages, mainWindow: window, log, generateCryptoString }));
  // The page lends the platform its clipboard.
  pageLoaded
    .then(() => maybeSendUrlToClient({ ...parameters, clipboard: platform.clipboard }))
    .catch((error: unknown) => log.info(`failed to send url to client: ${errorToJson(error)}`));
  // `ipc.dispose` is added last, so the page's channels outlast the pieces that were built on
  // them.
  ends.push(defineSetPermissions({ window, startUrl, log }), defineSetAlwaysOnTop({ platform, window }), ipc.dispose);
  return {
    window,
    windowActionsManager,
    log,
    disposeWindow: () => runCleanups(ends, 'The main window left something behind'),
  };
}
