/*
 * Creates system notifications through a service worker and answers that worker's messages.
 * initNotify registers the worker once and returns the service, whose create shows a notification
 * under a lock shared by all tabs and enters it in the registry. Pausing and stopping reject the
 * interruption promise, which breaks off waits, and change the registry's generation, which makes
 * a show in progress fail at its next check. suspend, resume and dispose then wait for the pending
 * work before they deal with the worker or the list of notifications.
 */
import { createDeferred } from '@pelora/framework';

import { collectErrors, throwAggregate } from '../../application/facade/collectErrors';
import type {
  NotificationHandle,
  NotificationWorkerConfiguration,
  SystemNotificationService,
} from '../../page/pagePieces';
import { PendingWork } from '../../storage/PendingWork';
import { collectFailures, isPlainObject } from '../checks';
import { createNotificationRegistry } from './createNotificationRegistry';
import {
  exchangeWithNotificationWorker,
  isNotificationEventData,
  isOwnedBy,
  NOTIFICATION_EVENT,
  NOTIFICATION_EVENT_PROTOCOL,
  NOTIFICATION_PROTOCOL,
  OWNER_PROBE,
  RELEASE,
} from './protocol';
import { registerNotificationWorker } from './registerNotificationWorker';

interface ClientOptions {
  worker: NotificationWorkerConfiguration;
  applicationId: string;
  variant: string;
  namespace?: string;
  isActive(): boolean;
}

const createClosedError = () => new Error('Application SDK notifications are closed');

/** Shows notifications of the system through a worker of their own, which tells this page what the user does with them. */
export function createSystemNotificationClient({
  worker: configuration,
  applicationId,
  variant,
  namespace,
  isActive,
}: ClientOptions) {
  // Marks this client's notifications and messages, since several tabs may share one worker.
  const owner = crypto.randomUUID();
  const listening = new AbortController();
  const work = new PendingWork();
  // Once rejected it stays so, which is why resume needs a new one.
  let interruption = createDeferred<never>();
  let registering: Promise<ServiceWorkerRegistration> | undefined;
  let hasFailed = false;
  /** Its worker may change at any time: the browser replaces it by itself when the server has another. */
  let registration: ServiceWorkerRegistration | undefined;
  /** A click counts only where the page has not been paused since it answered the worker's probe. */
  let clickGeneration: string | undefined;
  // Set from the beginning of a pause until resume has finished, and isLive is false all that
  // time.
  let suspending: Promise<void> | undefined;
  let disposing: Promise<void> | undefined;
  let tagCount = 0;

  const isLive = () => !listening.signal.aborted && !suspending && isActive();
  const registry = createNotificationRegistry(isLive);

  function assertLive(): void {
    if (!isLive()) throw createClosedError();
  }

  // The check after the race also catches a page whose isActive() turned false without an
  // interruption.
  async function whileLive<Result>(awaited: Promise<Result>): Promise<Result> {
    const result = await Promise.race([awaited, interruption.promise]);
    assertLive();
    return result;
  }

  function interrupt(): void {
    clickGeneration = undefined;
    interruption.reject(createClosedError());
  }

  function handleMessage({ isTrusted, origin, source, ports, data }: MessageEvent<unknown>): void {
    // The test for a source comes first: a null source would otherwise equal the null `active` of
    // a registration without a worker.
    if (!source || source !== registration?.active || !isTrusted || origin !== location.origin) return;
    if (!isPlainObject(data) || data.protocol !== NOTIFICATION_PROTOCOL || data.owner !== owner) return;
    const { type, event, nonce, notification, generation } = data;
    // Closings count during a pause too, so that the registry doesn't keep what the user has
    // removed. Probes and clicks need a live page.
    if (event !== 'close' && !isLive()) return;
    const [port] = ports;

    if (type === OWNER_PROBE && port && ports.length === 1 && typeof nonce === 'string') {
      if (notification !== undefined && !registry.matches(notification)) return;
      // Kept until the next pause, clear or stop. If a probe was answered with A and the page then
      // pauses, a click that carries A is refused, because the value is by then undefined or a new
      // one.
      clickGeneration ??= crypto.randomUUID();
      port.postMessage({ owner, nonce, generation: clickGeneration }, []);
      port.close();
    } else if (type === NOTIFICATION_EVENT && !port && isNotificationEventData(data)) {
      if (event === 'close' || (event === 'click' && clickGeneration && generation === clickGeneration))
        registry.receive(data, event);
    }
  }

  /**
   * One after another, in all tabs: the browser forgets a notification that it is still showing when it is asked for the
   * list. So the newest ticket of a tag is also that of the notification on the screen.
   */
  const takeTurn = <Result>({ scope }: ServiceWorkerRegistration, run: () => Promise<Result>) =>
    navigator.locks.request(`pelora:application-sdk:notifications:${scope}`, run);

  // For callers that already hold the lock. Calling listOwn inside takeTurn would wait for ever,
  // since a lock isn't granted again to its own holder.
  const readOwn = async (known: ServiceWorkerRegistration) => (await known.getNotifications()).filter(isOwnedBy(owner));

  const listOwn = (known: ServiceWorkerRegistration) => takeTurn(known, () => readOwn(known));

  async function show(title: string, tag: string): Promise<NotificationHandle | undefined> {
    const generation = registry.getGeneration();
    // Called before the lock is asked for, once it is held, and after the notification is shown.
    // The page may pause, or the registry be cleared, during each of these waits.
    const requireRegistration = () => {
      if (!isLive() || registry.getGeneration() !== generation) throw createClosedError();
      if (!registration?.active) throw new Error('Notification worker is not ready');
      return registration;
    };
    return takeTurn(requireRegistration(), async () => {
      const ticket = {
        eventProtocol: NOTIFICATION_EVENT_PROTOCOL,
        id: crypto.randomUUID(),
        nonce: crypto.randomUUID(),
        tag,
      } as const;
      const through = requireRegistration();
      const data = { ...ticket, protocol: NOTIFICATION_PROTOCOL, owner, url: location.href };
      // The owner in the tag keeps two tabs that both use '1' from replacing each other's
      // notification.
      await through.showNotification(title, { tag: `${owner}:${tag}`, data });
      // Entered before the list is read, so that an event that arrives during the reading already
      // finds its ticket.
      if (registry.getGeneration() === generation) registry.addTicket(ticket);
      // Looked up by id, because an earlier notification may have had the same tag. Nothing is
      // found if it has been closed already, and then create gives no handle.
      const native = (await readOwn(through)).find(
        ({ data: found }) => isNotificationEventData(found) && found.id === ticket.id,
      );
      try {
        requireRegistration();
      } catch (error) {
        // The caller gets an error and no handle, so nobody else could close it.
        native?.close();
        throw error;
      }
      return native && registry.add(ticket, native);
    });
  }

  const service = Object.freeze<SystemNotificationService>({
    // The counter moves only when no tag is given: '1', then '2'. An explicit tag leaves it alone.
    async create(title, { tag = String(++tagCount) } = {}) {
      assertLive();
      if (typeof title !== 'string' || !title) throw new Error('invalid_title');
      if (typeof tag !== 'string') throw new TypeError('invalid_tag');
      // Kept among the pending work, which a pause and dispose drain before they release the
      // owner.
      return work.add(show(title, tag));
    },
    get count() {
      return registry.count();
    },
    getCountByTag: registry.getCountByTag,
    onClick: registry.onClick,
    close: registry.close,
    closeByTag: registry.closeByTag,
    clear() {
      // Clicks already on their way with the old value are refused from here on.
      clickGeneration = undefined;
      registry.clear();
    },
  });

  async function releaseOwner(): Promise<void> {
    const worker = registration?.active;
    // An exchange that gets no answer in time gives undefined, which counts as a failure here.
    if (worker && !(await exchangeWithNotificationWorker(worker, { type: RELEASE, owner })))
      throw new Error('Notification cleanup was not acknowledged');
  }

  async function closeOwn(): Promise<void> {
    // Asks the browser and not the registry, which stop has emptied by now.
    const own = registration ? await listOwn(registration) : [];
    throwAggregate(collectErrors(own.map((native) => () => native.close())), 'Notification close failed');
  }

  // Works at once, without waiting. The abort makes isLive false for good and removes the message
  // listener.
  function stop(): void {
    listening.abort();
    registry.invalidate();
    interrupt();
  }

  async function dispose(): Promise<void> {
    stop();
    await work.drain();
    throwAggregate(await collectFailures([closeOwn(), releaseOwner()]), 'System notification cleanup failed');
    // Forgotten only after the cleanup succeeded, so that another dispose after a failure still
    // has a worker to address.
    registration = undefined;
  }

  return {
    stop,
    // Calls that overlap share one run. The field is emptied at its end, so a later call runs the
    // cleanup again.
    dispose: () => (disposing ??= dispose().finally(() => (disposing = undefined))),

    async initNotify(): Promise<SystemNotificationService> {
      assertLive();
      // The user may have permitted it since. Nobody is asked twice.
      if (hasFailed && Notification.permission === 'granted') registering = undefined;
      // When the kept promise is a rejected one, the catch below sets it again.
      hasFailed = false;
      // It goes when the site's data is cleared.
      if (registration && !registration.active) registration = registering = undefined;
      // Concurrent callers share one registration, and with it one question to the user.
      registering ??= work.add(
        registerNotificationWorker({ configuration, names: [applicationId, variant, namespace], owner, whileLive }),
      );
      registering.catch(() => (hasFailed = true));
      registration = await whileLive(registering);
      // Repeated calls add nothing, since the browser ignores a listener that it already has.
      navigator.serviceWorker.addEventListener('message', handleMessage, { signal: listening.signal });
      return service;
    },

    async suspend(): Promise<void> {
      if (listening.signal.aborted) return;
      // Both steps come before the drain: pending work then fails at its next check and needn't
      // run to its end.
      registry.advance();
      interrupt();
      suspending = work.drain().then(releaseOwner);
      await suspending;
    },

    async resume(): Promise<void> {
      const own = suspending;
      if (!own || listening.signal.aborted) return;
      await own;
      // Notifications may have gone from the screen during the pause, so the list is compared
      // before the page is live again.
      if (registration)
        registry.reconcile(
          (await listOwn(registration)).map(({ data }) => data as unknown).filter(isNotificationEventData),
        );
      // Another pause may have begun during the waits, and this resume must not end it.
      if (suspending !== own) return;
      // A registration that the pause broke off is begun anew.
      if (!registration) registering = undefined;
      interruption = createDeferred();
      suspending = undefined;
    },
  };
}
