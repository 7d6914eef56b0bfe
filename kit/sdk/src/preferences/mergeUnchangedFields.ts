import { compareStructural } from 'mobx';

import { isPlainObject } from './fields';

/** Half of one login and half of another is nobody's, so who changes one of these fields changes them all. */
const LOGIN = ['isRegisteredUser', 'enteredName', 'enteredPassword', 'currentConnectionProfile', 'connectionProfiles'];

/** What another page may have `stored`, and over it what this page has changed or removed since `base`. */
export function mergeUnchangedFields(base: unknown, own: unknown, stored: unknown): unknown {
  if (!isPlainObject(own) || !isPlainObject(stored)) return structuredClone(own);
  const before = isPlainObject(base) ? base : {};
  const changed = Object.keys({ ...before, ...own }).filter((key) => !compareStructural(own[key], before[key]));
  const merged = { ...stored };
  for (const key of changed.some((name) => LOGIN.includes(name)) ? [...changed, ...LOGIN] : changed) {
    if (Object.hasOwn(own, key)) merged[key] = own[key];
    else delete merged[key];
  }
  return structuredClone(merged);
}
