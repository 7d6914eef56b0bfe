import { compareStructural } from 'mobx';

import { isPlainObject } from './fields';

/** The fields of `own`: each as this page changed it since `base`, or else as another page may have `stored` it. */
export function mergeUnchangedFields(base: unknown, own: unknown, stored: unknown): unknown {
  if (!isPlainObject(own) || !isPlainObject(stored)) return structuredClone(own);
  const before = isPlainObject(base) ? base : {};
  const follows = (key: string) => Object.hasOwn(stored, key) && compareStructural(own[key], before[key]);
  return structuredClone(
    Object.fromEntries(Object.keys(own).map((key) => [key, follows(key) ? stored[key] : own[key]])),
  );
}
