import { answerRequest, LEGACY_ACTIVATION_PROTOCOL, NOTIFICATION_ONLY, readRequest } from '../activation/protocol';
import { isFilledText, isPlainObject } from '../checks';
import {
  CAPABILITIES,
  CAPABILITIES_RESULT,
  exchangeWithNotificationWorker,
  isNotificationEventData,
  NOTIFICATION_EVENT,
  NOTIFICATION_EVENT_PROTOCOL,
  NOTIFICATION_PROTOCOL,
  OWNER_PROBE,
  RELEASE,
} from '../notifications/protocol';
import { getOwnIdentity, listPages, scope, type NotificationEvent } from './scope';

/** The same in every build: this worker takes no part in updates. */
const BUILD_ID = 'notifications/1';

/** Tells the page that has shown the notification. Which one that is, the pages are asked each time. */
async function route({ data }: Notification, event: 'click' | 'close'): Promise<void> {
  const given: unknown = data;
  if (!isNotificationEventData(given) || !isFilledText(given.owner)) return;
  const { owner, eventProtocol, id, nonce, tag } = given;
  const notification = { eventProtocol, id, nonce, tag };
  const offers = (await listPages()).map(async (page) => {
    const answer = await exchangeWithNotificationWorker(page, { type: OWNER_PROBE, owner, event, notification });
    if (!answer) throw new Error('Not the owner');
    page.postMessage(
      {
        ...notification,
        type: NOTIFICATION_EVENT,
        protocol: NOTIFICATION_PROTOCOL,
        owner,
        event,
        generation: answer.generation,
      },
      [],
    );
    if (event === 'click') await page.focus().catch(() => {}); // the browser may refuse
  });
  await Promise.any(offers).catch(() => {}); // its page is gone
}

/** Passes on what the user does with the notifications of the system. */
export function runNotificationWorker(): void {
  scope.addEventListener('message', (event) => {
    if (readRequest(event)?.type === 'identify') {
      const about = {
        handler: LEGACY_ACTIVATION_PROTOCOL,
        navigationGate: LEGACY_ACTIVATION_PROTOCOL,
        role: NOTIFICATION_ONLY,
      };
      event.waitUntil(answerRequest(event, () => ({ ...about, identity: getOwnIdentity(BUILD_ID) })));
      return;
    }
    const {
      data,
      ports: [port],
    } = event;
    if (!port || !isPlainObject(data) || data.protocol !== NOTIFICATION_PROTOCOL) return;
    const answer = { owner: data.owner, nonce: data.nonce, protocol: NOTIFICATION_PROTOCOL };
    if (data.type === CAPABILITIES)
      port.postMessage({ ...answer, type: CAPABILITIES_RESULT, eventProtocol: NOTIFICATION_EVENT_PROTOCOL }, []);
    // Nothing is kept about an owner, so there is nothing to forget.
    if (data.type === RELEASE) port.postMessage(answer, []);
    port.close();
  });

  const handleClick = (event: NotificationEvent) => {
    const { notification } = event;
    notification.close();
    // The browser tells of no closing that isn't the user's own.
    event.waitUntil(route(notification, 'click').then(() => route(notification, 'close')));
  };
  scope.addEventListener('notificationclick', handleClick);
  scope.addEventListener('notificationclose', (event) => event.waitUntil(route(event.notification, 'close')));
}
