import { CLIENT_VERSION } from '@pelora/shell-bridge';

/** What this build of the client writes into the page. A variable of the build's environment replaces a value. */
export const BUILD_VALUES = {
  VITE_VERSION: CLIENT_VERSION,
  VITE_NAME: 'PeloraDesktop',
  // The page is served from a place that is no conferencing server, so its own address must not stand in for one.
  VITE_SERVER_HOST: '',
  VITE_LOCAL_PORT: '',
  VITE_LOCALE: 'en',
  // Where a user gets a newer client.
  VITE_CLIENT_DOWNLOAD_URL: '',
  VITE_LOGO_SVG:
    '<svg xmlns="http://www.w3.org/2000/svg" width="300" height="52.16" viewBox="0 0 300 52.16" fill="currentColor">' +
    '<text y="40" font-family="sans-serif" font-size="42" font-weight="600" textLength="300">PeloraDesktop</text></svg>',
  VITE_LOGO_SQUARE_SVG_WHITE:
    '<svg xmlns="http://www.w3.org/2000/svg" width="36" height="36" viewBox="0 0 36 36" fill="none">' +
    '<g transform="scale(.8)" stroke="var(--ui-sys-color-content-secondary)" stroke-width="2" stroke-linejoin="round">' +
    '<path d="M6 14a4 4 0 0 1 4-4h14a4 4 0 0 1 4 4v17a4 4 0 0 1-4 4H10a4 4 0 0 1-4-4zM28 20l11-6v17l-11-6z"/></g></svg>',
  VITE_WAIT_DEBOUNCE_SYNC_CHANNELS: '200',
  VITE_INTERVAL_PROFILE_REQUEST: '180000',
  VITE_INTERVAL_STREAM_REQUEST: '60000',
  VITE_INTERVAL_WEBCAST_STATUS_REQUEST: '10000',
  VITE_INTERVAL_ADDRESS_BOOK_REQUEST: '3600000',
  VITE_INTERVAL_CONFERENCE_REQUEST: '10000',
  VITE_INTERVAL_REQUEST_IS_ENABLED_CHAT_IN_FAILED_STATUS: '3000',
  VITE_INTERVAL_REQUEST_CONFERENCES: '60000',
  VITE_INTERVAL_REQUEST_CONFERENCE_FEATURE: '10000',
  VITE_INTERVAL_PING_SERVER_REQUEST: '10000',
  VITE_INTERVAL_CHECK_TELEPHONY_REQUEST: '15000',
  VITE_INTERVAL_SYNC_CONTACTS_STATUSES: '60000',
} as const;
