/*
 * Turns ORMA settings into connection settings with a single registered profile, laid over the
 * values passed in. Absent or incomplete settings give those values back as they were, while
 * malformed ones end in an invalid result.
 */
import type { Validation } from '../contracts/storage';
import type { Preferences } from './catalogue';
import { decodeDto, invalidResult, isPlainObject, objectField, optionalField, STRING_FIELD } from './fields';

const TEXT = optionalField(STRING_FIELD);
const DIRECTORY_SETTINGS_FIELD = objectField({
  phoneNumber: TEXT,
  pswd: TEXT,
  serverIP: TEXT,
  spostname: TEXT,
  objID: TEXT,
});

/** Where the directory system knows the user's post, its account takes the place of all connection profiles. */
export function importOrmaSettings(orma: unknown, values: Partial<Preferences>): Validation<Partial<Preferences>> {
  if (orma === undefined) return { status: 'valid', value: values };
  if (!isPlainObject(orma)) return invalidResult('orma', 'Expected ORMA settings object');
  const decoded = decodeDto(orma, DIRECTORY_SETTINGS_FIELD);
  if (decoded.status === 'invalid') return decoded;
  const { phoneNumber, pswd, serverIP, spostname, objID } = decoded.value;
  // An empty string counts as missing here, so a partly filled account changes nothing and is no
  // error.
  if (!phoneNumber || !pswd || !serverIP || !spostname) return { status: 'valid', value: values };
  // Asked last, so a missing identifier is an error only for an otherwise complete account. It
  // becomes the uuid, the table's key and the current choice, which must all agree.
  if (!objID) return invalidResult('orma.objID', 'Valid ORMA settings require a profile identifier');
  const profile = {
    uuid: objID,
    profileName: `${spostname}: ${serverIP}`,
    sipServerUrl: serverIP,
    isRegisteredUser: true,
    enteredName: phoneNumber,
    enteredPassword: pswd,
  };
  const connectionSettings = {
    displayName: spostname,
    currentConnectionProfile: objID,
    connectionProfiles: { _items: { [objID]: profile } },
  };
  // Comes after the spread, so it replaces earlier connection settings as a whole instead of
  // merging with them.
  return { status: 'valid', value: { ...values, connectionSettings } };
}
