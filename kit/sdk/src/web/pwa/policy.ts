/*
 * Turns a PWA configuration into the policy by which workers are recognized. Each address in it
 * goes through requirePwaUrl, which gives back an absolute, normalized form, so that comparing
 * strings is enough afterwards. createPagePolicy takes the identity from the current location and
 * leaves the rest to createPwaPolicy. Neither calls assertPwaConfigurationData, so a caller who
 * needs that check makes it beforehand.
 */
import type { PwaConfiguration } from '../../page/pagePieces';
import { REQUIRED_WRITER_IDS, type WorkerIdentity } from '../activation/protocol';
import { isFilledText, isPlainObject } from '../checks';

type Provider = Pick<WorkerIdentity, 'scopeURL' | 'scriptURL'>;

/** Which build the page is, and which workers it trusts. */
export interface PwaPolicy {
  readonly identity: WorkerIdentity;
  readonly applications: readonly Provider[];
  readonly notificationOnlyScriptURLs: readonly string[];
  readonly requiredWriterIds: readonly string[];
}

/**
 * Scope and script have to match in the same entry; a known scope with the script of another is
 * refused.
 */
export const isTrusted = ({ applications }: PwaPolicy, { scopeURL, scriptURL }: Provider): boolean =>
  applications.some((known) => known.scopeURL === scopeURL && known.scriptURL === scriptURL);

/** An address of `origin` that has only one meaning. */
export const isExactUrl = (url: URL, origin: string): boolean =>
  url.origin === origin &&
  /^https?:$/.test(url.protocol) &&
  !url.username &&
  !url.password &&
  !url.href.includes('#') &&
  !/%2f|%5c/i.test(url.pathname);

export const isDirectoryUrl = ({ href }: URL): boolean => !href.includes('?') && href.endsWith('/');

export function requirePwaUrl(value: unknown, base: string, isDirectory = false): string {
  if (!isFilledText(value)) throw new TypeError('PWA requires a nonempty URL');
  const url = new URL(value, base);
  if (!isExactUrl(url, new URL(base).origin) || (isDirectory && !isDirectoryUrl(url)))
    throw new TypeError('PWA requires an exact same-origin URL');
  return url.href;
}

/** What has been checked must not be able to say something else later. */
export function assertPwaConfigurationData(value: unknown, path: readonly unknown[] = []): void {
  if (value == null || ['string', 'number', 'boolean'].includes(typeof value)) return;
  // `path` holds only the ancestors of the value. A cycle is therefore refused, while one object
  // used in two branches passes.
  if (typeof value !== 'object' || path.includes(value)) throw new TypeError('PWA configuration requires data only');
  const isPlain = Array.isArray(value) ? Object.getPrototypeOf(value) === Array.prototype : isPlainObject(value);
  if (!isPlain) throw new TypeError('PWA configuration requires plain data objects');
  // Unlike Object.keys this also lists symbols and properties that aren't enumerable, so neither
  // can pass unseen.
  for (const key of Reflect.ownKeys(value)) {
    const property = Object.getOwnPropertyDescriptor(value, key);
    // The descriptor of an accessor has no `value`; its getter could answer differently at each
    // read.
    if (typeof key !== 'string' || !property || !('value' in property))
      throw new TypeError('PWA configuration requires data properties');
    assertPwaConfigurationData(property.value, [...path, value]);
  }
}

export function createPwaPolicy(
  {
    trustedApplications = [],
    notificationOnlyScriptURLs = [],
  }: Pick<PwaConfiguration, 'trustedApplications' | 'notificationOnlyScriptURLs'>,
  given: WorkerIdentity,
): PwaPolicy {
  const scopeURL = requirePwaUrl(given.scopeURL, given.scriptURL, true);
  const scriptURL = requirePwaUrl(given.scriptURL, scopeURL);
  if (scopeURL !== `${new URL(scriptURL).origin}/` || !isFilledText(given.buildId))
    throw new TypeError('PWA requires a root worker scope and a build identity');

  // Starting with the page's own pair makes it trusted, and lets a configured entry for the same
  // scope conflict with it.
  const scripts = new Map([[scopeURL, scriptURL]]);
  for (const trusted of trustedApplications) {
    const [scope, script] = [
      requirePwaUrl(trusted.scopeURL, scopeURL, true),
      requirePwaUrl(trusted.scriptURL, scopeURL),
    ];
    // A new scope falls back to its own script and passes, as does a repeated equal pair, which
    // the map then holds once.
    if ((scripts.get(scope) ?? script) !== script) throw new TypeError('PWA provider scope has conflicting scripts');
    scripts.set(scope, script);
  }
  return Object.freeze({
    identity: Object.freeze({ scopeURL, scriptURL, buildId: given.buildId }),
    applications: [...scripts].map(([scope, script]) => ({ scopeURL: scope, scriptURL: script })),
    notificationOnlyScriptURLs: [...new Set(notificationOnlyScriptURLs.map((url) => requirePwaUrl(url, scopeURL)))],
    requiredWriterIds: REQUIRED_WRITER_IDS,
  });
}

/**
 * The script is made absolute here because createPwaPolicy uses it as the base for resolving the
 * scope, and a relative base would throw.
 */
export function createPagePolicy(configuration: PwaConfiguration): PwaPolicy {
  const scopeURL = `${location.origin}/`;
  return createPwaPolicy(configuration, {
    scopeURL,
    scriptURL: requirePwaUrl(configuration.worker.scriptURL, scopeURL),
    buildId: configuration.buildId,
  });
}
