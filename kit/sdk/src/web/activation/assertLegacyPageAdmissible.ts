/*
 * Decides whether a page without an application worker may start, and throws if not. It first
 * accepts only settled notification workers whose scope doesn't cover the page, then makes sure
 * that nothing changed meanwhile, and last asks the navigation gate.
 */
import { createNavigationGate } from './createNavigationGate';
import { identify, isSettled, takeFingerprint } from './registrations';

/** For a web page that has no application worker of its own: it may start only where no update could pass it by. */
export async function assertLegacyPageAdmissible({
  hasStorage,
  external,
  notificationScriptURL,
}: {
  hasStorage: boolean;
  external: boolean;
  notificationScriptURL?: string;
}): Promise<void> {
  const container = external ? undefined : (navigator.serviceWorker as ServiceWorkerContainer | undefined);
  const registrations = (await container?.getRegistrations()) ?? [];
  const fingerprint = takeFingerprint(registrations);
  // Made absolute, because a worker's scriptURL is. Without a configured script, no registration
  // can match and any found is refused.
  const scriptURL = notificationScriptURL && new URL(notificationScriptURL, document.baseURI).href;

  const workers = await Promise.all(
    registrations.map(async (registration) => {
      const { active, scope } = registration;
      if (!active || active.scriptURL !== scriptURL || !isSettled(registration) || location.href.startsWith(scope)) {
        throw new Error('Application worker requires a PWA admission configuration');
      }
      if (!(await identify(active, scope))?.isNotificationOnly || registration.active !== active) {
        throw new Error('Notification worker admission identity mismatch');
      }
      return active;
    }),
  );
  // A page can be controlled by a worker that is missing from the list just checked.
  const isControlledByOther = container?.controller && !workers.includes(container.controller);
  if (isControlledByOther || takeFingerprint((await container?.getRegistrations()) ?? []) !== fingerprint) {
    throw new Error('Application worker registrations changed during admission');
  }
  // With neither storage nor registrations the gate is not opened at all.
  if (!hasStorage && registrations.length === 0) return;

  const gate = createNavigationGate();
  try {
    await gate.start();
    // An unreadable gate also counts as blocked, and the cause then carries the reason.
    if (await gate.readBlocked())
      throw new Error('Application page navigation is blocked', { cause: gate.state.error });
  } finally {
    gate.close();
  }
}
