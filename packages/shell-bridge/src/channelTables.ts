/*
 * Ties each channel name to the types that travel on it, so that both ends can be checked against
 * the same table. The tables are split by direction and by whether an answer is expected.
 * Everything here is types and leaves nothing at run time. Keys in brackets take their names from
 * the constants in channels, and the plain strings are names without a constant. The tuples are
 * argument lists, whose labels serve only the reader.
 */
import type { MessageDescriptor } from '@pelora/translations';

import type { CancelEnvelope } from './cancelEnvelope';
import type * as channel from './channels';
import type {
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
  RequestIdentity,
  SecretParameters,
  SecretResult,
  SerialPortInfo,
  SystemNotifyOptions,
  TrayIconState,
} from './payloads';

/** One-way messages from the page, each with what it carries. */
export interface PageMessages {
  [channel.READY_TO_INTERACT]: [windowName: string];
  'locale-inited': [locale: string];
  /**
   * An empty tuple means that the message carries nothing: its arrival is all it says.
   */
  [channel.QUIT_APP]: [];
  [channel.SESSION_CLEANUP_COMPLETE]: [];
  [channel.HIDE_TO_TRAY]: [];
  /**
   * The options may be missing altogether, and so may the flag within them, so a receiver has to
   * cope with both.
   */
  [channel.SHOW_WINDOW]: [options?: { isByUser?: boolean }];
  [channel.MINIMIZE_WINDOW]: [];
  [channel.ACTIVATE_FULLSCREEN_MODE]: [];
  [channel.DEACTIVATE_FULLSCREEN_MODE]: [];
  [channel.CALL_STATUS]: [status: CallStatus];
  [channel.CHANGE_TRAY_ICON]: [state: TrayIconState];
  'open-external-url': [url: string];
  'autorun-changed': [isAutoRun: boolean];
  'source-changed': [data?: unknown];
  [channel.LOG_TO_FILE]: [line: PageLogLine];
  [channel.SET_ALWAYS_ON_TOP]: [isAlwaysOnTop: boolean];
  /**
   * The target is optional too: a message may name no video at all.
   */
  [channel.SET_AUTO_PICTURE_IN_PICTURE_TARGET]: [target?: PictureInPictureTarget];
  [channel.WITHDRAW_SYSTEM_NOTIFY]: [messageId: string];
  /**
   * Carries nothing but the id, which must equal the requestId sent with REQUEST_SECRET. The
   * certificate check below is paired with its cancellation in the same way.
   */
  [channel.CANCEL_REQUEST_SECRET]: [request: RequestIdentity];
  [channel.CANCEL_REQUEST_SERVER_SSL_CERTIFICATE_CHECK]: [request: RequestIdentity];
  [channel.PAGE_ANSWERS_CLOSING]: [isAnswering: boolean];
}

/** Requests of the page, each with its arguments and its answer. */
export interface PageRequests {
  [channel.SHOW_SYSTEM_NOTIFY]: {
    arguments: [descriptor: MessageDescriptor, options?: SystemNotifyOptions];
    result: void;
  };
  [channel.HAS_FOCUS]: { arguments: []; result: boolean };
  [channel.SOURCES_REQUESTED]: { arguments: [options: CaptureSourceOptions]; result: CaptureSource[] };
  /**
   * Both files are optional in LogFiles, so an empty object is a valid answer.
   */
  [channel.GET_LOG_FILES]: { arguments: []; result: LogFiles };
  [channel.RELEASE_NOTES_REQUESTED]: { arguments: [range: ReleaseNotesRange]; result: string };
  /**
   * Takes the same kind of range as the notes above, but answers with a list instead of one text.
   */
  [channel.FEATURE_TOUR_RELEASES_REQUESTED]: { arguments: [range: ReleaseRange]; result: string[] };
  [channel.ENABLE_FULLSCREEN_MODE]: { arguments: []; result: void };
  [channel.DISABLE_FULLSCREEN_MODE]: { arguments: []; result: void };
  [channel.CLEAR_DNS_CACHE]: { arguments: []; result: void };
  /**
   * The identity travels inside the parameters, so that a later cancel message can name this
   * request. The answer comes in an envelope because a rejection keeps only its text on the way,
   * and the page couldn't tell a cancellation from a failure.
   */
  [channel.REQUEST_SECRET]: {
    arguments: [parameters: SecretParameters & RequestIdentity];
    result: CancelEnvelope<SecretResult>;
  };
  [channel.REQUEST_SERVER_SSL_CERTIFICATE_CHECK]: {
    arguments: [parameters: CertificateCheckParameters & RequestIdentity, options?: CertificateCheckOptions];
    /**
     * Within the envelope, only REQUIRES_CONFIRMATION comes with a fingerprint256, the field that
     * CERTIFICATE_CONFIRMATION carries too.
     */
    result: CancelEnvelope<CertificateCheckAnswer>;
  };
  [channel.CERTIFICATE_CONFIRMATION]: { arguments: [confirmation: CertificateConfirmation]; result: void };
  [channel.GET_SERIAL_PORTS]: { arguments: []; result: SerialPortInfo[] };
  [channel.SEND_POWER_ON_TO_SERIAL_PORT]: { arguments: [port: { path: string }]; result: void };
  /**
   * Unlike switching on, this names no port, so the caller can't choose one here.
   */
  [channel.SEND_POWER_OFF_TO_SERIAL_PORT]: { arguments: []; result: void };
  /**
   * The type promises nothing about the data, so a receiver has to narrow it before use.
   */
  [channel.GENERATE_CRYPTO_STRING]: { arguments: [data: unknown]; result: string };
}

/** What the shell tells the page. */
export interface ShellEvents {
  /**
   * An event has no answer of its own. The page announces beforehand, with PAGE_ANSWERS_CLOSING,
   * whether it listens for this one.
   */
  [channel.CLOSING_WINDOW]: [];
  [channel.QUIT_APP_REQUESTED]: [];
  'locale-changed': [locale: string];
  'visible-changed': [isVisible: boolean];
  /** The window is about to take the keyboard from another program, which its user hasn't asked for. */
  'comes-by-itself': [];
  [channel.CHANGE_FULLSCREEN_MODE]: [isFullScreen: boolean];
  [channel.SUSPENDED_TO_SLEEP_MODE]: [];
  [channel.RESUMED_FROM_SLEEP_MODE]: [];
  [channel.CHANGE_HIGHLOAD]: [isHighLoad: boolean];
  [channel.CHANGE_NETWORK_INTERFACES]: [interfaceIds: string[]];
  [channel.CHANGE_NETWORK_ONLINE_STATUS]: [isOnline: boolean];
  [channel.SHOW_RELEASE_NOTES]: [];
  'open-url': [url: string];
  log: [line: string];
  /**
   * Has the element type of the answer to GET_SERIAL_PORTS, so one handler can take both.
   */
  [channel.SERIAL_PORTS_CHANGED]: [ports: SerialPortInfo[]];
}
