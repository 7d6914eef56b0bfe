import { createDebugChannel } from '@pelora/features';

import { getParameter } from './urlParameters';

// Snapshots of stores in the page's local storage, each under the version of their format and the store's name.

type KeyBuilder = (storeName: string) => string;

const logError = createDebugChannel('@pelora/cache', 'error');

/** An entry that can't be read counts as none, and stays as it is. */
function readEntry(key: string, storeName: string): unknown {
  try {
    return JSON.parse(localStorage.getItem(key) ?? 'null') ?? undefined;
  } catch (error) {
    logError(
      `Snapshot localStorage Error: error while loading data from localStorage in the ${storeName} store`,
      error,
    );
    return undefined;
  }
}

export function createCacheKeyBuilder(version: number | string): KeyBuilder {
  return (storeName) => `${version}:${storeName}`;
}

export function createSnapshotReader(buildKey: KeyBuilder) {
  return ({ storeName }: { storeName: string }): unknown => readEntry(buildKey(storeName), storeName);
}

export function createSnapshotWriter(buildKey: KeyBuilder) {
  return ({ state, storeName }: { state: unknown; storeName: string }): void =>
    localStorage.setItem(buildKey(storeName), JSON.stringify(state));
}

export function createSnapshotRemover(buildKey: KeyBuilder) {
  return (storeName: string): void => localStorage.removeItem(buildKey(storeName));
}

export function moveStoredSnapshots(
  storeNames: readonly string[],
  sourceVersion: number | string,
  targetVersion: number | string,
): void {
  const buildSourceKey = createCacheKeyBuilder(sourceVersion);
  const read = createSnapshotReader(buildSourceKey);
  const remove = createSnapshotRemover(buildSourceKey);
  const write = createSnapshotWriter(createCacheKeyBuilder(targetVersion));
  for (const storeName of storeNames) {
    const state = read({ storeName });
    if (state === undefined) continue;
    write({ state, storeName });
    remove(storeName);
  }
}

export type UrlParameterDescription = {
  name: string;
  /** Turns the text "true" into true and any other into false. */
  type?: 'boolean';
  /** Sees the text first. */
  parser?: (text: string) => unknown;
};

function readUrlParameter({ name, type, parser }: UrlParameterDescription): unknown {
  const text = getParameter(name);
  if (text === null) return undefined;
  const value = parser ? parser(text) : text;
  return type === 'boolean' && typeof value === 'string' ? value === 'true' : value;
}

/**
 * The snapshot stored under the bare store name, without a version, and over it what the page's address says about the
 * parameters described.
 */
export function readStoredSnapshotWithUrl({
  storeName,
  getParameters = [],
}: {
  storeName: string;
  getParameters?: readonly UrlParameterDescription[];
}): unknown {
  const snapshot = readEntry(storeName, storeName);
  if (getParameters.length === 0) return snapshot;
  const fromUrl = getParameters
    .map((description) => [description.name, readUrlParameter(description)] as const)
    .filter(([, value]) => value != null && value !== '');
  return { ...(snapshot as object | undefined), ...Object.fromEntries(fromUrl) };
}
