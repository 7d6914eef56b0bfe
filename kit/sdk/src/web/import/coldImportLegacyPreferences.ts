/*
 * Brings the preferences of the old keys into the name space during the start of the application.
 * The fence tells who owns them; if they haven't been moved yet, the page falls silent, queues for
 * a lock and runs the import under it. The import needs a lease, which the active service worker
 * grants against a nonce and takes back against a token. One check of the window's untouched state
 * is repeated from the request for the lease on, so that a change of worker or SDK state stops the
 * move.
 */
import { repeatCalls, throwErrors } from '@pelora/async';

import type { ApplicationSdk } from '../../application/createApplicationSdk';
import type { CredentialStore } from '../../contracts/storage';
import { getApplicationHost } from '../../host/ApplicationHost';
import type { PwaConfiguration } from '../../page/pagePieces';
import { STORAGE_SCHEMAS } from '../../preferences/catalogue';
import { parseLegacyFence } from '../../storage/legacyFence';
import { createLegacyStoragePlatform, type CoverageLease } from '../../storage/legacyStoragePlatform';
import { collectErrors } from '../../storage/PendingWork';
import { parseJson } from '../../storage/storageKeys';
import { ApplicationSdkStorageError } from '../../storage/storageError';
import {
  answerRequest,
  COLD_CAPABILITY,
  COLD_IMPORT_LOCK,
  readRequest,
  requestActivationWorker,
} from '../activation/protocol';
import { assertIdentity, findActiveWorker, isSettled, takeRegistrationSnapshot } from '../activation/registrations';
import { declareSilent } from '../activation/silentPages';
import { ensure, isPlainObject } from '../checks';
import { createPagePolicy, type PwaPolicy } from '../pwa/policy';
import { createStoragePlatform } from '../storage/storagePlatform';
import { runLegacyPreferencesImport } from './runLegacyPreferencesImport';

/** In ms. Until then another tab of this version, which is only being loaded, has come as far as to wait too. */
const OTHERS_START_LIMIT = 8000;

/**
 * These two codes are worth another try; any other error is final, however much time is left.
 */
const isPassing = (error: unknown) =>
  error instanceof ApplicationSdkStorageError &&
  ['LEGACY_COLD_IMPORT_REQUIRED', 'LEGACY_NAVIGATION_PENDING'].includes(error.code);

/**
 * Takes over the preferences of earlier versions, before the storage starts. No page of the origin may be open that could
 * still change them.
 */
export async function coldImportLegacyPreferences(
  sdk: ApplicationSdk,
  pwa: PwaConfiguration,
  namespace: string,
  credentials: CredentialStore,
): Promise<void> {
  // Asked without the lock first, so that a start after the move needs neither the lock nor the
  // silence.
  if (!(await isOwner(namespace))) {
    const endSilence = await declareSilent();
    // Limits when another attempt may begin, not how long one takes: a passing failure after 7.9 s
    // is followed by another try, one after 8 s is thrown. Queueing for the lock counts too.
    const limit = Date.now() + OTHERS_START_LIMIT;
    // The repetition encloses the lock request, so a failed attempt frees the lock and a waiting
    // tab gets its turn.
    await repeatCalls(
      () =>
        navigator.locks.request(COLD_IMPORT_LOCK, async () => {
          // Another tab may have finished the move while this one was queueing.
          if (!(await isOwner(namespace))) await importPreferences(sdk, pwa, namespace, credentials);
        }),
      { canRepeatAfter: (error) => isPassing(error) && Date.now() < limit },
    );
    // After a failure the page doesn't start, and stays silent.
    endSilence();
  }
  // At every start, since the page may have ended right after the move.
  forgetPlainPassword();
}

async function importPreferences(
  sdk: ApplicationSdk,
  pwa: PwaConfiguration,
  namespace: string,
  credentials: CredentialStore,
): Promise<void> {
  const policy = createPagePolicy(pwa);
  const { registration, worker } = await findActiveWorker(policy.identity);
  // Throws unless the SDK is still starting with unused storage and an empty census, the worker
  // found above is still the active one, and the host has a single application. A page without a
  // controller passes, as after a forced reload; one controlled by a different worker doesn't.
  const assertCold = () => {
    const { controller } = navigator.serviceWorker;
    const isUntouched =
      sdk.state.phase === 'starting' &&
      sdk.storage?.state.phase === 'created' &&
      sdk.root.getCensus().records.length === 0;
    const hasSameWorker =
      registration.active === worker && isSettled(registration) && (!controller || controller === worker);
    ensure(isUntouched && hasSameWorker && getApplicationHost(window).state.size === 1, 'LEGACY_COLD_IMPORT_REQUIRED');
  };
  const acquire = () => {
    const leasing = new AbortController();
    return { promise: acquireCoverage(worker, policy, assertCold, leasing), abort: () => leasing.abort() };
  };
  await runLegacyPreferencesImport({
    namespace,
    variant: 'web',
    createLegacyPorts: () => createLegacyStoragePlatform({ acquire }),
    createPlatform: () => createStoragePlatform(namespace, credentials),
  }).promise;
}

/** Tells whether the preferences have been moved to the name space. */
async function isOwner(namespace: string): Promise<boolean> {
  const owner = await readOwner();
  // Without a fence there is no owner, which counts as not moved. Another name space as owner is
  // an error and not a plain "no", which would start an import.
  ensure(owner?.kind !== 'sdk' || owner.namespace === namespace, 'LEGACY_OWNER_CONFLICT');
  return owner?.kind === 'sdk';
}

async function readOwner() {
  const platform = createLegacyStoragePlatform();
  try {
    return parseLegacyFence(await platform.fence.read())?.owners.preferences;
  } finally {
    platform.dispose();
  }
}

/** The worker holds back every other page load until the lease is released. */
async function acquireCoverage(
  worker: ServiceWorker,
  policy: PwaPolicy,
  assertCold: () => void,
  leasing: AbortController,
): Promise<CoverageLease> {
  // Ties the worker's questions, the seal and the release to this attempt, so that a late message
  // about an earlier one isn't answered.
  const leaseNonce = crypto.randomUUID();
  const assertActive = () => {
    assertCold();
    ensure(!leasing.signal.aborted, 'LEGACY_TRANSITION_ABORTED');
  };
  // Answers the worker's question whether this page still qualifies. A message from another
  // source, of another type or with another nonce gets no answer from here.
  const confirm = (event: MessageEvent) => {
    const request = readRequest(event);
    const isOwn = event.isTrusted && event.origin === location.origin && event.source === worker;
    if (!isOwn || request?.type !== 'cold-preferences' || request.leaseNonce !== leaseNonce) return;
    void answerRequest(event, () => {
      assertActive();
      return { coldCapability: COLD_CAPABILITY };
    });
  };
  // Aborting comes first: it removes the listener and makes the lease inactive even if the worker
  // never replies. The token is missing if the attempt failed before a valid seal arrived; the
  // nonce is sent in either case.
  const release = async (token?: string) => {
    leasing.abort();
    const { released } = await requestActivationWorker(worker, { type: 'cold-preferences-release', leaseNonce, token });
    ensure(released === true, 'LEGACY_ADMISSION_OWNER');
  };

  assertActive();
  const registrations = await takeRegistrationSnapshot(policy);
  assertActive();
  // Must listen before the request goes out, as the worker may ask back before it replies.
  navigator.serviceWorker.addEventListener('message', confirm, { signal: leasing.signal });
  try {
    const { seal } = await requestActivationWorker(worker, {
      type: 'cold-preferences-acquire',
      leaseNonce,
      registrations,
    });
    ensure(
      isPlainObject(seal) && seal.nonce === leaseNonce && typeof seal.token === 'string',
      'LEGACY_ADMISSION_OWNER',
    );
    const { token } = seal;
    // The wait for the worker may have outlasted the conditions, so both are checked again before
    // the lease is handed out.
    await assertIdentity(worker, policy.identity);
    assertActive();
    return { assertActive, release: () => release(token) };
  } catch (error) {
    // The worker may have granted the lease although the attempt failed here, so it is asked to
    // release it in any case.
    throwErrors([error, ...(await collectErrors([release]))], 'Cold legacy import cleanup failed');
    throw error;
  }
}

/** Earlier versions kept it in their record, which nobody writes any more. */
function forgetPlainPassword(): void {
  const [key = ''] = STORAGE_SCHEMAS.web.connectionSettings.legacyKeys;
  const record = parseJson(localStorage.getItem(key));
  // Without the field nothing is written, so later starts leave the record untouched.
  if (!isPlainObject(record) || !('enteredPassword' in record)) return;
  // JSON.stringify leaves out undefined properties: a record with `a: 1` and a password is stored
  // as `{"a":1}`.
  localStorage.setItem(key, JSON.stringify({ ...record, enteredPassword: undefined }));
}
