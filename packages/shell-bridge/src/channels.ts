/** Names of the channels between page and shell. Those without a constant here appear only in the tables. */

// Page to shell, one-way.
export const READY_TO_INTERACT = 'ready-to-interact';
export const QUIT_APP = 'quit-app';
export const SESSION_CLEANUP_COMPLETE = 'session-cleanup-complete';
export const HIDE_TO_TRAY = 'hide-to-tray';
export const SHOW_WINDOW = 'show-window';
export const MINIMIZE_WINDOW = 'minimize-window';
export const ACTIVATE_FULLSCREEN_MODE = 'activate-fullscreen-mode';
export const DEACTIVATE_FULLSCREEN_MODE = 'deactivate-fullscreen-mode';
export const CALL_STATUS = 'call-status';
export const CHANGE_TRAY_ICON = 'change-tray-icon';
export const LOG_TO_FILE = 'log-to-file';
export const SET_ALWAYS_ON_TOP = 'set-always-on-top';
export const SET_AUTO_PICTURE_IN_PICTURE_TARGET = 'set-auto-picture-in-picture-target';
export const WITHDRAW_SYSTEM_NOTIFY = 'withdraw-system-notify';
export const CANCEL_REQUEST_SECRET = 'cancel-request-secret';
export const CANCEL_REQUEST_SERVER_SSL_CERTIFICATE_CHECK = 'cancel-request-server-ssl-certificate-check';
/** Sent by the bridge itself: whether the page listens for a close. While it doesn't, the shell closes without asking. */
export const PAGE_ANSWERS_CLOSING = 'page-answers-closing';
export const CERTIFICATE_CONFIRMATION = 'certificate-confirmation';

// Page to shell, with an answer.
export const SHOW_SYSTEM_NOTIFY = 'show-system-notify';
export const HAS_FOCUS = 'has-focus';
export const SOURCES_REQUESTED = 'sources-requested';
export const GET_LOG_FILES = 'get-log-files';
export const RELEASE_NOTES_REQUESTED = 'release-notes-requested';
export const FEATURE_TOUR_RELEASES_REQUESTED = 'feature-tour-releases-requested';
export const ENABLE_FULLSCREEN_MODE = 'enable-fullscreen-mode';
export const DISABLE_FULLSCREEN_MODE = 'disable-fullscreen-mode';
export const CLEAR_DNS_CACHE = 'clear-dns-cache';
export const REQUEST_SECRET = 'request-secret';
export const REQUEST_SERVER_SSL_CERTIFICATE_CHECK = 'request-server-ssl-certificate-check';
export const GET_SERIAL_PORTS = 'get-serial-ports';
export const SEND_POWER_ON_TO_SERIAL_PORT = 'send-power-on-to-serial-port';
/** The two hyphens are part of the name. */
export const SEND_POWER_OFF_TO_SERIAL_PORT = 'send-power-off-to--serial-port';
export const GENERATE_CRYPTO_STRING = 'generate-crypto-string';

// Shell to page.
export const CLOSING_WINDOW = 'closing-window';
export const QUIT_APP_REQUESTED = 'quit-app-requested';
export const CHANGE_FULLSCREEN_MODE = 'change-fullscreen-mode';
export const SUSPENDED_TO_SLEEP_MODE = 'suspended-to-sleep-mode';
export const RESUMED_FROM_SLEEP_MODE = 'resumed-from-sleep-mode';
/** The underscore is part of the name. */
export const CHANGE_HIGHLOAD = 'change_highload';
export const CHANGE_NETWORK_INTERFACES = 'change-network-interfaces';
export const CHANGE_NETWORK_ONLINE_STATUS = 'change-network-online-status';
export const SHOW_RELEASE_NOTES = 'show-release-notes';
export const SERIAL_PORTS_CHANGED = 'serial-ports-changed';

export const NAME_MAIN_WINDOW = 'mainWindow';

/** The page sets this mark of its own timeline once its first screen is in the document. */
export const FIRST_SCREEN = 'first-screen';
