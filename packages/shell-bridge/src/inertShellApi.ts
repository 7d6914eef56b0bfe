/*
 * Implements the shell's interface without a shell, so that the page can make the same calls in
 * either place. One-way messages do nothing, and subscriptions return an unsubscriber that does
 * nothing. Requests resolve with an empty or neutral answer, except for system notifications and
 * secrets, which reject because a made-up success would mislead the caller. The isMocked flag lets
 * the page tell this object from a real bridge.
 */
import type { ShellApi } from './shellApi';

function ignore() {}
const done = () => Promise.resolve();
const emptyText = () => Promise.resolve('');
/**
 * Makes a new array for each call, so a caller that changes its list doesn't alter another's.
 */
const emptyList = () => Promise.resolve([]);
/** A subscription whose event never comes. */
const never = () => ignore;

/** Stands in for the bridge where the page runs without the shell, in an ordinary browser say. */
export const inertShellApi: ShellApi = {
  isMocked: true,
  isWindows: true,
  isWindows7: false,
  isAvailableAutoRun: false,
  isAvailableAlwaysOnTopInCall: false,
  isSupportedAudioCapture: false,
  getAppVersion: () => '',

  initLocale: ignore,
  sendReadyToInteract: ignore,
  sendQuitApp: ignore,
  sendSessionCleanupComplete: ignore,
  sendShowWindow: ignore,
  sendMinimizeWindow: ignore,
  sendHideToTray: ignore,
  activateFullscreenMode: ignore,
  deactivateFullscreenMode: ignore,
  sendSetAlwaysOnTop: ignore,
  sendCallStatus: ignore,
  sendChangeTrayIcon: ignore,
  sendAutoPictureInPictureTarget: ignore,
  sendOpenExternalUrl: ignore,
  sendAutorunChanged: ignore,
  sendSourceChanged: ignore,
  sendLogToFile: ignore,
  withdrawSystemNotify: ignore,

  sendCertificateConfirmation: done,
  // The rejection tells the caller that nothing was shown.
  sendSystemNotify: () => Promise.reject(new Error('System notifications need the shell')),
  hasFocus: () => Promise.resolve(false),
  getSourcesDesktopCapturerWithoutSelf: emptyList,
  // Valid as it stands, since both log files are optional.
  getLogFiles: () => Promise.resolve({}),
  getReleaseNotes: emptyText,
  getFeatureTourReleases: emptyList,
  enableFullscreenModeMacOS: done,
  disableFullscreenModeMacOS: done,
  clearDNSCache: done,
  getSerialPorts: emptyList,
  sendPowerOnToSerialPort: done,
  sendPowerOffToSerialPort: done,
  sendGenerateCryptoString: emptyText,

  // The promise is made anew for each call and is already rejected, so abort has nothing to stop.
  // Whoever calls this must handle the promise even after aborting, or the rejection is reported
  // as unhandled.
  requestSecret: () => ({
    abort: ignore,
    promise: Promise.reject(new Error('Signing in through the system browser needs the shell')),
  }),
  // The browser itself refuses a server whose certificate it doesn't trust.
  requestServerSslCertificateCheck: () => ({ abort: ignore, promise: Promise.resolve({ status: 'VALID' }) }),

  onChangeLocale: never,
  onChangeVisibility: never,
  onClosingWindow: never,
  onQuitApp: never,
  onSuspendedToSleepMode: never,
  onResumedFromSleepMode: never,
  onChangeFullscreenMode: never,
  onChangeHighLoad: never,
  onChangeNetworkInterfaces: never,
  onChangeNetworkOnlineStatus: never,
  onShowReleaseNotes: never,
  onChangeSerialPorts: never,
  onOpenUrl: ignore,
};
