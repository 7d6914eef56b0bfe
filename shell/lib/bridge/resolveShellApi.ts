/*
 * Turns a raw message port into the typed object through which the page talks to the shell. Start
 * data is read while the object is built; later traffic goes out by `send`, comes back by
 * `request`, or arrives through `on`, which returns the function that ends the subscription. The
 * closure keeps the last known visibility of the window and the set of subscriptions to a close.
 * The first helps to decide whether keys are ignored when the window comes by itself, the second
 * tells the shell whether the page answers a close.
 */
import type { AbortableRequest } from '@pelora/async';
import type { BridgePort } from '@pelora/desktop';
import {
  ACTIVATE_FULLSCREEN_MODE,
  type BridgeStartData,
  CALL_STATUS,
  CANCEL_REQUEST_SECRET,
  CANCEL_REQUEST_SERVER_SSL_CERTIFICATE_CHECK,
  type CancelEnvelope,
  CERTIFICATE_CONFIRMATION,
  CHANGE_FULLSCREEN_MODE,
  CHANGE_HIGHLOAD,
  CHANGE_NETWORK_INTERFACES,
  CHANGE_NETWORK_ONLINE_STATUS,
  CHANGE_TRAY_ICON,
  CLEAR_DNS_CACHE,
  CLOSING_WINDOW,
  DEACTIVATE_FULLSCREEN_MODE,
  DISABLE_FULLSCREEN_MODE,
  ENABLE_FULLSCREEN_MODE,
  FEATURE_TOUR_RELEASES_REQUESTED,
  GENERATE_CRYPTO_STRING,
  GET_LOG_FILES,
  GET_SERIAL_PORTS,
  HAS_FOCUS,
  HIDE_TO_TRAY,
  LOG_TO_FILE,
  MINIMIZE_WINDOW,
  NAME_MAIN_WINDOW,
  PAGE_ANSWERS_CLOSING,
  type PageMessages,
  type PageRequests,
  QUIT_APP,
  QUIT_APP_REQUESTED,
  READY_TO_INTERACT,
  RELEASE_NOTES_REQUESTED,
  REQUEST_SECRET,
  REQUEST_SERVER_SSL_CERTIFICATE_CHECK,
  type RequestIdentity,
  RESUMED_FROM_SLEEP_MODE,
  SEND_POWER_OFF_TO_SERIAL_PORT,
  SEND_POWER_ON_TO_SERIAL_PORT,
  SERIAL_PORTS_CHANGED,
  SESSION_CLEANUP_COMPLETE,
  SET_ALWAYS_ON_TOP,
  SET_AUTO_PICTURE_IN_PICTURE_TARGET,
  type ShellApi,
  type ShellEvents,
  SHOW_RELEASE_NOTES,
  SHOW_SYSTEM_NOTIFY,
  SHOW_WINDOW,
  SOURCES_REQUESTED,
  SUSPENDED_TO_SLEEP_MODE,
  unwrapIpcResponse,
  WITHDRAW_SYSTEM_NOTIFY,
} from '@pelora/shell-bridge';

import { ignoreStrayKeys } from './ignoreStrayKeys';

/** The bridge port, with what each channel carries. */
interface Channels {
  /**
   * The tuples tie a channel to its values at compile time. Nothing is checked when the code runs.
   */
  send<C extends keyof PageMessages>(channel: C, ...values: PageMessages[C]): void;
  request<C extends keyof PageRequests>(
    channel: C,
    ...values: PageRequests[C]['arguments']
  ): Promise<PageRequests[C]['result']>;
  on<C extends keyof ShellEvents>(channel: C, listener: (...values: ShellEvents[C]) => void): () => void;
}

/** Builds the page's only way to the shell. `system` is the page's own `navigator.platform`. */
export function resolveShellApi(port: BridgePort, system: string): ShellApi {
  // Without start data the fields read from here are undefined, so `getAppVersion` returns
  // undefined and `isWindows7` needs its default.
  const start = (port.startData ?? {}) as BridgeStartData;
  const shell = port as Channels;
  // `Win32` counts as Windows and `Linux x86_64` as Linux. `MacIntel` is neither, so there
  // auto-run is offered and audio capture isn't.
  const isWindows = system.startsWith('Win');
  const isLinux = system.startsWith('Linux');

  /** The answer to `ask` can be given up: `abort` tells the shell to cancel this one request. */
  function startCancelable<T>(
    cancelChannel: typeof CANCEL_REQUEST_SECRET | typeof CANCEL_REQUEST_SERVER_SSL_CERTIFICATE_CHECK,
    ask: (identity: RequestIdentity) => Promise<CancelEnvelope<T>>,
  ): AbortableRequest<T> {
    // A new identity for each call keeps two requests with equal parameters apart. The same object
    // goes to `ask` and into the cancel message, so the two ids match.
    const identity = { requestId: crypto.randomUUID() };
    // `ask` runs at once, so the request leaves before its caller can abort it. Aborting merely
    // sends a message: the promise settles when the shell replies, and a reply marked as canceled
    // becomes a rejection.
    return { abort: () => shell.send(cancelChannel, identity), promise: unwrapIpcResponse(ask(identity)) };
  }

  /** The ends of the page's subscriptions to a close. */
  const closingListeners = new Set<() => void>();
  // Sent after each change, even when the value stays the same: a second subscription says true
  // again.
  const tellWhoAnswers = () => shell.send(PAGE_ANSWERS_CLOSING, closingListeners.size > 0);

  // The window may be shown before the page has got as far as to listen.
  let isVisible: boolean | undefined;
  // Until the first message the visibility is undefined, which is not the same as hidden. That is
  // why it is compared with `false` and `undefined` below, not tested for truth.
  shell.on('visible-changed', (value) => {
    isVisible = value;
  });
  // Some time after the page has asked for it, when the shell knows better who has the keyboard.
  shell.on('comes-by-itself', ignoreStrayKeys);
  /** Ahead of the shell, since a busy page would take the keys first. A hidden page believes that it has the focus. */
  const comeByItself = () => {
    // A window known to be hidden ignores keys whatever `hasFocus` says. One that is visible or
    // not yet known does so only without the focus, since with it the user is typing here.
    if (isVisible === false || !document.hasFocus()) ignoreStrayKeys();
  };

  return {
    shellCacheVersion: start.shellCacheVersion,
    clientSettingsFromShell: start.clientSettingsFromShell,
    configORMA: start.configORMA,
    passwordStoreKey: start.passwordStoreKey,
    isWindows,
    isWindows7: start.isWindows7 ?? false,
    isAvailableAutoRun: !isLinux,
    isAvailableAlwaysOnTopInCall: !isLinux,
    isSupportedAudioCapture: isWindows,
    getAppVersion: () => start.version,
    assumedLastVersion: start.assumedLastVersion,

    initLocale: (locale) => shell.send('locale-inited', locale),
    sendReadyToInteract: (windowName = NAME_MAIN_WINDOW) => shell.send(READY_TO_INTERACT, windowName),
    sendQuitApp: () => shell.send(QUIT_APP),
    sendSessionCleanupComplete: () => shell.send(SESSION_CLEANUP_COMPLETE),
    sendShowWindow(options) {
      // A call without options counts as one that the user didn't ask for. The keys have to be
      // stopped before the message goes out.
      if (!options?.isByUser) comeByItself();
      shell.send(SHOW_WINDOW, options);
    },
    sendMinimizeWindow: () => shell.send(MINIMIZE_WINDOW),
    sendHideToTray: () => shell.send(HIDE_TO_TRAY),
    activateFullscreenMode: () => shell.send(ACTIVATE_FULLSCREEN_MODE),
    deactivateFullscreenMode: () => shell.send(DEACTIVATE_FULLSCREEN_MODE),
    sendSetAlwaysOnTop: (isAlwaysOnTop) => shell.send(SET_ALWAYS_ON_TOP, isAlwaysOnTop),
    sendCallStatus(status) {
      // A status with an active call leaves the keys alone. One without may stop them, and must do
      // so before the shell hears of it.
      if (!status.isCallActive) comeByItself();
      shell.send(CALL_STATUS, status);
    },
    sendChangeTrayIcon: (state) => shell.send(CHANGE_TRAY_ICON, state),
    sendAutoPictureInPictureTarget: (target) => shell.send(SET_AUTO_PICTURE_IN_PICTURE_TARGET, target),
    sendOpenExternalUrl: (url) => shell.send('open-external-url', url),
    sendAutorunChanged: (isAutoRun) => shell.send('autorun-changed', isAutoRun),
    sendSourceChanged: (data) => shell.send('source-changed', data),
    // The fields are picked by name, so whatever else the caller's object carries doesn't cross
    // the bridge.
    sendLogToFile: ({ moduleName, scope, appData }) => shell.send(LOG_TO_FILE, { moduleName, scope, appData }),
    withdrawSystemNotify: ({ id }) => shell.send(WITHDRAW_SYSTEM_NOTIFY, id),

    sendCertificateConfirmation: (confirmation) => shell.request(CERTIFICATE_CONFIRMATION, confirmation),
    sendSystemNotify: (descriptor, options) => shell.request(SHOW_SYSTEM_NOTIFY, descriptor, options),
    hasFocus: () => shell.request(HAS_FOCUS),
    getSourcesDesktopCapturerWithoutSelf: (options) => shell.request(SOURCES_REQUESTED, options),
    getLogFiles: () => shell.request(GET_LOG_FILES),
    // Called without arguments, this still sends an object, with its three fields undefined.
    getReleaseNotes: ({ from, to, isPreview } = {}) => shell.request(RELEASE_NOTES_REQUESTED, { from, to, isPreview }),
    getFeatureTourReleases: ({ from, to } = {}) => shell.request(FEATURE_TOUR_RELEASES_REQUESTED, { from, to }),
    enableFullscreenModeMacOS: () => shell.request(ENABLE_FULLSCREEN_MODE),
    disableFullscreenModeMacOS: () => shell.request(DISABLE_FULLSCREEN_MODE),
    clearDNSCache: () => shell.request(CLEAR_DNS_CACHE),
    getSerialPorts: () => shell.request(GET_SERIAL_PORTS),
    sendPowerOnToSerialPort: (serialPort) => shell.request(SEND_POWER_ON_TO_SERIAL_PORT, serialPort),
    sendPowerOffToSerialPort: () => shell.request(SEND_POWER_OFF_TO_SERIAL_PORT),
    sendGenerateCryptoString: (data) => shell.request(GENERATE_CRYPTO_STRING, data),

    // `identity` is spread last, so that a `requestId` among the parameters can't replace the one
    // that `abort` sends.
    requestSecret: (parameters) =>
      startCancelable(CANCEL_REQUEST_SECRET, (identity) =>
        shell.request(REQUEST_SECRET, { ...parameters, ...identity }),
      ),
    requestServerSslCertificateCheck: (parameters, options) =>
      startCancelable(CANCEL_REQUEST_SERVER_SSL_CERTIFICATE_CHECK, (identity) =>
        shell.request(REQUEST_SERVER_SSL_CERTIFICATE_CHECK, { ...parameters, ...identity }, options),
      ),

    onChangeLocale: (callback) => shell.on('locale-changed', callback),
    onChangeVisibility: (callback) => {
      // A late subscriber hears the last known state at once, before it has the function that ends
      // its subscription. While the state is unknown it waits for the first message.
      if (isVisible !== undefined) callback(isVisible);
      return shell.on('visible-changed', callback);
    },
    onClosingWindow: (callback) => {
      const remove = shell.on(CLOSING_WINDOW, callback);
      // The set holds the function that removes the listener, not the callback. The same callback
      // subscribed twice thus counts twice, as long as the port returns a new function each time.
      closingListeners.add(remove);
      tellWhoAnswers();
      return () => {
        remove();
        // Has to come before the shell is told, or the end of the last subscription would still
        // report true.
        closingListeners.delete(remove);
        tellWhoAnswers();
      };
    },
    onQuitApp: (callback) => shell.on(QUIT_APP_REQUESTED, callback),
    onSuspendedToSleepMode: (callback) => shell.on(SUSPENDED_TO_SLEEP_MODE, callback),
    onResumedFromSleepMode: (callback) => shell.on(RESUMED_FROM_SLEEP_MODE, callback),
    onChangeFullscreenMode: (callback) => shell.on(CHANGE_FULLSCREEN_MODE, callback),
    onChangeHighLoad: (callback) => shell.on(CHANGE_HIGHLOAD, callback),
    onChangeNetworkInterfaces: (callback) => shell.on(CHANGE_NETWORK_INTERFACES, callback),
    onChangeNetworkOnlineStatus: (callback) => shell.on(CHANGE_NETWORK_ONLINE_STATUS, callback),
    onShowReleaseNotes: (callback) => shell.on(SHOW_RELEASE_NOTES, callback),
    onChangeSerialPorts: (callback) => shell.on(SERIAL_PORTS_CHANGED, callback),
    // `void` drops the function that would end the subscription, so the caller gets no means to
    // stop listening.
    onOpenUrl: (callback) => void shell.on('open-url', callback),
  };
}
