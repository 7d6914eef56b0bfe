/*
 * Finds or registers the service worker for notifications and returns its registration once the
 * worker has answered a capability request. The addresses are checked first, then the permission,
 * and the rest happens under an exclusive lock named after the scope. The waits go through
 * whileLive, so a page that pauses or stops leaves at the next one, and the lock is given back in
 * any case.
 */
import type { NotificationWorkerConfiguration } from '../../page/pagePieces';
import { createStorageLocks } from '../../storage/storageLocks';
import { findRegistration, listWorkers, waitForState } from '../activation/registrations';
import { isDirectoryUrl, isExactUrl } from '../pwa/policy';
import {
  CAPABILITIES,
  CAPABILITIES_RESULT,
  exchangeWithNotificationWorker,
  NOTIFICATION_EVENT_PROTOCOL,
  NOTIFICATION_PROTOCOL,
} from './protocol';

interface Registering {
  configuration: NotificationWorkerConfiguration;
  /** Applications that differ in one of these have a worker each. */
  names: readonly (string | undefined)[];
  owner: string;
  /** Gives the outcome of `awaited`, or fails as soon as the page wants no notifications any more. */
  whileLive: <Result>(awaited: Promise<Result>) => Promise<Result>;
}

async function resolveAddresses({
  configuration: { scriptURL, scopeBaseURL = './sdk-notifications/' },
  names,
}: Registering) {
  const script = new URL(scriptURL, document.baseURI);
  // Resolved against the script and not the page: '/worker.js' gives '/sdk-notifications/' by
  // default.
  const base = new URL(scopeBaseURL, script);
  if (![script, base].every((url) => isExactUrl(url, location.origin)))
    throw new Error('Notification worker requires a same-origin URL');
  if (!isDirectoryUrl(base)) throw new Error('Notification worker scope base must be a directory');
  // JSON keeps the limits between the names, so ['ab', 'c'] and ['a', 'bc'] differ. A missing name
  // becomes null and holds its place.
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(JSON.stringify(names)));
  // Each byte takes two digits, 5 being '05', so the 32 bytes always give 64. The slash at the end
  // makes the scope a directory.
  const scope = `${base.href}${[...new Uint8Array(digest)].map((byte) => byte.toString(16).padStart(2, '0')).join('')}/`;
  // A worker controls the pages whose address begins with its scope.
  if (location.href.startsWith(scope)) throw new Error('Notification worker must not control the application page');
  return { scriptURL: script.href, scope };
}

/** Asks the user's permission if need be, and gives a worker that has shown that it speaks the protocol. */
export async function registerNotificationWorker(registering: Registering): Promise<ServiceWorkerRegistration> {
  const { owner, whileLive } = registering;
  const hasFacilities =
    'serviceWorker' in navigator && 'locks' in navigator && 'Notification' in globalThis && 'PushManager' in globalThis;
  if (!isSecureContext || !hasFacilities) throw new Error('System notifications are unavailable');
  const { scriptURL, scope } = await whileLive(resolveAddresses(registering));
  // Only an undecided user is asked. An earlier refusal leads straight to the error.
  const permission =
    Notification.permission === 'default' ? await whileLive(Notification.requestPermission()) : Notification.permission;
  if (permission !== 'granted') throw new Error('Notification permission was not granted');

  // Without the lock, two tabs could both find no registration and go on to register.
  const lock = createStorageLocks().acquire(`pelora:application-sdk:notification-worker:${scope}`, 'exclusive');
  try {
    if (!(await whileLive(lock.promise))) throw new Error('Notification registration lock is unavailable');
    const known = await whileLive(findRegistration(scope));
    // A worker that is waiting, or one from another script, isn't replaced here: the call fails
    // and leaves the registration as it is.
    if (known && (known.waiting || listWorkers(known).some((worker) => worker.scriptURL !== scriptURL))) {
      throw new Error('Notification worker candidate requires an explicit update');
    }
    const registration =
      known ?? (await whileLive(navigator.serviceWorker.register(scriptURL, { scope, type: 'module' })));
    // An activated worker is preferred. Otherwise it is the first in the list, which may still be
    // installing and is waited for below.
    const worker = registration.active?.state === 'activated' ? registration.active : listWorkers(registration)[0];
    if (worker?.scriptURL !== scriptURL) throw new Error('Notification worker did not install');
    if ((await whileLive(waitForState(worker, ['activated', 'redundant']))) === 'redundant')
      throw new Error('Notification worker is redundant');

    const isCapable = ({ type, protocol, eventProtocol }: Record<string, unknown>) =>
      type === CAPABILITIES_RESULT &&
      protocol === NOTIFICATION_PROTOCOL &&
      eventProtocol === NOTIFICATION_EVENT_PROTOCOL;
    // Being activated isn't enough: a worker that speaks another version gives no accepted answer,
    // and the exchange ends with undefined.
    if (!(await whileLive(exchangeWithNotificationWorker(worker, { type: CAPABILITIES, owner }, isCapable))))
      throw new Error('Notification worker event protocol was not acknowledged');
    return registration;
  } finally {
    // Runs after success and failure alike, also when the page gave up while still waiting for the
    // lock.
    lock.abort();
  }
}
