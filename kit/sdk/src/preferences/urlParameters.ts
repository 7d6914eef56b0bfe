import type { Validation } from '../contracts/storage';
import type { StoredAppSettings } from './appSettings';
import type { StoredConnectionSettings } from './connectionSettings';
import { invalidResult, isPlainObject } from './fields';
import { mergeDefinedEntries } from './validatePreferences';

export const URL_PARAMETER_NAMES = [
  'conference',
  'displayName',
  'number',
  'password',
  'isEnabledRemoteControlCamera',
  'isEnabledRemoteControlMicrophone',
] as const;
/** What the address of the web page may say. `password` is in Base64. */
export type UrlParameters = Partial<Record<(typeof URL_PARAMETER_NAMES)[number], string>>;

type Settings = { appSettings?: StoredAppSettings; connectionSettings?: StoredConnectionSettings };

const DISPLAY_NAME_FORBIDDEN_CHARACTERS = /[\^@;,"+$%\\/'|)(\][}{><→]/g;

export const toNumericText = (text: string | undefined) => (text && /^\d+$/.test(text) ? text : undefined);

export function decodeBase64Text(text: string): string {
  try {
    return atob(text);
  } catch {
    return '';
  }
}

function readUrlCredentials({ number, password = '' }: UrlParameters): StoredConnectionSettings {
  // An address that spells out a "+" is read with a blank in its place, which Base64 has not.
  const enteredPassword = decodeBase64Text(password.replaceAll(' ', '+'));
  return number && enteredPassword ? { enteredName: number, enteredPassword, isRegisteredUser: true } : {};
}

function readDisplayName({ displayName = '' }: UrlParameters): string | undefined {
  const name = displayName.replace(DISPLAY_NAME_FORBIDDEN_CHARACTERS, '');
  return (name.startsWith(' ') ? name.trim() : name) || undefined;
}

/**
 * The address says where to go and under which name, but doesn't replace a stored login. That often lacks its password, and
 * the one for another account must not be tried on it.
 */
function mergeUrlConnectionSettings({
  persisted,
  url,
}: Record<'persisted' | 'url', StoredConnectionSettings>): StoredConnectionSettings {
  const { enteredName, enteredPassword } = url;
  const isWanted = !persisted.enteredName || (persisted.enteredName === enteredName && !persisted.enteredPassword);
  return mergeDefinedEntries(persisted, {
    conference: url.conference,
    displayName: url.displayName,
    ...(isWanted && { enteredName, enteredPassword }),
    isRegisteredUser: persisted.isRegisteredUser === true || url.isRegisteredUser === true,
  });
}

/** The settings, with what the address of the web page changes in them. */
export function readUrlConnectionParameters(
  url: unknown = {},
  { appSettings, connectionSettings = {} }: Settings = {},
): Validation<Required<Settings>> {
  if (!isPlainObject(url)) return invalidResult('url', 'Expected URL parameter object');
  const issues = URL_PARAMETER_NAMES.filter((name) => url[name] !== undefined && typeof url[name] !== 'string').map(
    (name) => ({ path: `url.${name}`, reason: 'Expected string URL parameter' }),
  );
  if (issues.length > 0) return { status: 'invalid', issues };

  const given: UrlParameters = url;
  const toSwitch = (text: string | undefined) => (text ? text === 'true' : undefined);
  const value = {
    appSettings: mergeDefinedEntries(appSettings, {
      isEnabledRemoteControlCamera: toSwitch(given.isEnabledRemoteControlCamera),
      isEnabledRemoteControlMicrophone: toSwitch(given.isEnabledRemoteControlMicrophone),
    }),
    connectionSettings: mergeUrlConnectionSettings({
      persisted: connectionSettings,
      url: {
        conference: toNumericText(given.conference),
        displayName: readDisplayName(given),
        ...readUrlCredentials(given),
      },
    }),
  };
  return { status: 'valid', value };
}
