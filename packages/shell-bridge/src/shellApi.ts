import type { AbortableRequest } from '@pelora/async';
import type { MessageDescriptor } from '@pelora/translations';

import type {
  BridgeStartData,
  CallStatus,
  CaptureSource,
  CaptureSourceOptions,
  CertificateCheckAnswer,
  CertificateCheckOptions,
  CertificateCheckParameters,
  CertificateConfirmation,
  LogFiles,
  PageLogLine,
  PictureInPictureTarget,
  ReleaseNotesRange,
  ReleaseRange,
  SecretParameters,
  SecretResult,
  SerialPortInfo,
  SystemNotifyOptions,
  TrayIconState,
} from './payloads';

type Unsubscribe = () => void;

/** Everything the page can ask of the shell: the global `shellApi`, there before the page's first script runs. */
export interface ShellApi extends Readonly<
  Pick<BridgeStartData, 'shellCacheVersion' | 'clientSettingsFromShell' | 'configORMA' | 'passwordStoreKey'>
> {
  /** True in the object that stands in where there is no shell. */
  readonly isMocked?: true;
  readonly isWindows: boolean;
  readonly isWindows7: boolean;
  readonly isAvailableAutoRun: boolean;
  readonly isAvailableAlwaysOnTopInCall: boolean;
  /** Whether the sound of the computer can be shared with its screen. */
  readonly isSupportedAudioCapture: boolean;
  getAppVersion(): string | undefined;
  /** Tests and measurements name the version that counts as the last one run, where none is stored. */
  assumedLastVersion?: string;

  initLocale(locale: string): void;
  sendReadyToInteract(windowName?: string): void;
  sendQuitApp(): void;
  sendSessionCleanupComplete(): void;
  /** Brings the window. One that comes by itself, for a call say, isn't `isByUser`: it must disturb nobody's typing. */
  sendShowWindow(options?: { isByUser?: boolean }): void;
  sendMinimizeWindow(): void;
  sendHideToTray(): void;
  activateFullscreenMode(): void;
  deactivateFullscreenMode(): void;
  sendSetAlwaysOnTop(isAlwaysOnTop: boolean): void;
  sendCallStatus(status: CallStatus): void;
  sendChangeTrayIcon(state: TrayIconState): void;
  sendAutoPictureInPictureTarget(target?: PictureInPictureTarget): void;
  sendOpenExternalUrl(url: string): void;
  sendAutorunChanged(isAutoRun: boolean): void;
  sendSourceChanged(data?: unknown): void;
  sendLogToFile(line: PageLogLine): void;
  /** Takes the notifications with that message off the screen again. */
  withdrawSystemNotify(descriptor: MessageDescriptor): void;

  /**
   * Resolves once the page's requests reach the server under that certificate, or the server has proved to be away. When
   * such a server is back, the first request still fails and the next ones go through.
   */
  sendCertificateConfirmation(confirmation: CertificateConfirmation): Promise<void>;
  /** Resolves when the user clicks the notification; rejects when it is closed or was not shown. */
  sendSystemNotify(descriptor: MessageDescriptor, options?: SystemNotifyOptions): Promise<void>;
  /** The page itself may believe so though its desktop has refused it the focus. */
  hasFocus(): Promise<boolean>;
  getSourcesDesktopCapturerWithoutSelf(options: CaptureSourceOptions): Promise<CaptureSource[]>;
  getLogFiles(): Promise<LogFiles>;
  getReleaseNotes(range?: ReleaseNotesRange): Promise<string>;
  getFeatureTourReleases(range?: ReleaseRange): Promise<string[]>;
  enableFullscreenModeMacOS(): Promise<void>;
  disableFullscreenModeMacOS(): Promise<void>;
  clearDNSCache(): Promise<void>;
  getSerialPorts(): Promise<SerialPortInfo[]>;
  sendPowerOnToSerialPort(port: { path: string }): Promise<void>;
  sendPowerOffToSerialPort(): Promise<void>;
  sendGenerateCryptoString(data: unknown): Promise<string>;

  /** Signs in through the system browser. */
  requestSecret(parameters: SecretParameters): AbortableRequest<SecretResult>;
  requestServerSslCertificateCheck(
    parameters: CertificateCheckParameters,
    options?: CertificateCheckOptions,
  ): AbortableRequest<CertificateCheckAnswer>;

  onChangeLocale(callback: (locale: string) => void): Unsubscribe;
  /** Begins with the last change that came before the subscription. */
  onChangeVisibility(callback: (isVisible: boolean) => void): Unsubscribe;
  /** The user closed the window. From the first subscription on, the shell waits for the page's answer. */
  onClosingWindow(callback: () => void): Unsubscribe;
  onQuitApp(callback: () => void): Unsubscribe;
  onSuspendedToSleepMode(callback: () => void): Unsubscribe;
  onResumedFromSleepMode(callback: () => void): Unsubscribe;
  onChangeFullscreenMode(callback: (isFullScreen: boolean) => void): Unsubscribe;
  onChangeHighLoad(callback: (isHighLoad: boolean) => void): Unsubscribe;
  onChangeNetworkInterfaces(callback: (interfaceIds: string[]) => void): Unsubscribe;
  onChangeNetworkOnlineStatus(callback: (isOnline: boolean) => void): Unsubscribe;
  onShowReleaseNotes(callback: () => void): Unsubscribe;
  onChangeSerialPorts(callback: (ports: SerialPortInfo[]) => void): Unsubscribe;
  /** Stays for the life of the page. */
  onOpenUrl(callback: (url: string) => void): void;
}

declare global {
  // oxlint-disable-next-line no-var -- only `var` declares a member of the global object
  var shellApi: ShellApi | undefined;
}
