/** The build names its values with this prefix: others of its variables are not for the page. */
const PREFIX = 'VITE_';

const TEXT_KEYS = [
  'VERSION',
  'NAME',
  'TITLE',
  'SERVER_HOST',
  'LOCAL_PORT',
  'CONFERENCE',
  'LOCALE',
  'CUSTOM_LOGO_PATH',
  'CLIENT_DOWNLOAD_URL',
  'DEBUG_TELVON',
  'NO_CONTROLS',
  'LOGO_SVG',
  'LOGO_SQUARE_SVG_WHITE',
  'LOGO_SQUARE_SVG_ORANGE',
] as const;
const SWITCH_KEYS = ['ALLOW_AUTH_FORM', 'DEBUG', 'PREVIEW_VERSION'] as const;
/** Times in ms. */
const NUMBER_KEYS = [
  'WAIT_DEBOUNCE_SYNC_CHANNELS',
  'INTERVAL_PROFILE_REQUEST',
  'INTERVAL_STREAM_REQUEST',
  'INTERVAL_WEBCAST_STATUS_REQUEST',
  'INTERVAL_ADDRESS_BOOK_REQUEST',
  'INTERVAL_CONFERENCE_REQUEST',
  'INTERVAL_REQUEST_IS_ENABLED_CHAT_IN_FAILED_STATUS',
  'INTERVAL_REQUEST_CONFERENCES',
  'INTERVAL_REQUEST_CONFERENCE_FEATURE',
  'INTERVAL_PING_SERVER_REQUEST',
  'INTERVAL_CHECK_TELEPHONY_REQUEST',
  'INTERVAL_SYNC_CONTACTS_STATUSES',
  'INTERVAL_CHECK_UPDATES_PWA',
] as const;

type Texts = Partial<Record<(typeof TEXT_KEYS)[number], string>>;
type Switches = Record<(typeof SWITCH_KEYS)[number], boolean>;
type Numbers = Partial<Record<(typeof NUMBER_KEYS)[number], number>>;

export type BuildConfiguration = Readonly<Texts & Switches & Numbers & { ANONYMOUS_DISPLAY_NAME: string }>;

const parseBooleanSetting = (value: unknown): boolean => value === true || value === 'true';

function parseNumberSetting(value: string): number | undefined {
  const number = Number(value);
  return Number.isNaN(number) ? undefined : number;
}

/** A tester's own value, kept in the page's storage. An empty one counts too. */
const readLocalOverride = (key: string): string | undefined => localStorage.getItem(key) ?? undefined;

const getLocationDefaults = () => ({
  SERVER_HOST: location.hostname,
  LOCAL_PORT: location.port,
  ANONYMOUS_DISPLAY_NAME: 'Anonymous',
});

/** The values that the build supplies, by their bare keys. */
function readBuildValues(values: Readonly<Record<string, unknown>> = {}): Record<string, unknown> {
  const parse = (key: string, value: unknown) => {
    if (typeof value !== 'string') return value;
    if (key === 'PREVIEW_VERSION') return parseBooleanSetting(value);
    return NUMBER_KEYS.some((known) => known === key) ? parseNumberSetting(value) : value;
  };
  const entries = [...TEXT_KEYS, ...SWITCH_KEYS, ...NUMBER_KEYS].map((key) => [key, parse(key, values[PREFIX + key])]);
  return Object.fromEntries(entries.filter(([, value]) => value !== undefined));
}

/** Fixed for the life of the page: a changed override counts from the next load on. */
export function createBuildConfiguration(values?: Readonly<Record<string, unknown>>): BuildConfiguration {
  const merged: Record<string, unknown> = { ...getLocationDefaults(), ...readBuildValues(values) };
  for (const key of ['LOCALE', 'DEBUG', 'DEBUG_TELVON']) merged[key] = readLocalOverride(key) ?? merged[key];
  for (const key of SWITCH_KEYS) merged[key] = parseBooleanSetting(merged[key]);
  return Object.freeze(merged) as BuildConfiguration;
}

/** The server of whoever has no profile yet. */
export const getServerAddress = ({ SERVER_HOST = '', LOCAL_PORT }: BuildConfiguration): string =>
  LOCAL_PORT ? `${SERVER_HOST}:${LOCAL_PORT}` : SERVER_HOST;
