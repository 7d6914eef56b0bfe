// What a page and the notification worker say to each other.
import { isFilledText, isPlainObject } from '../checks';

export const NOTIFICATION_PROTOCOL = 1;
export const NOTIFICATION_EVENT_PROTOCOL = 'pelora-notification-events/1';

export const CAPABILITIES = 'pelora-notification-capabilities';
export const CAPABILITIES_RESULT = 'pelora-notification-capabilities-result';
export const RELEASE = 'pelora-notification-close';
export const OWNER_PROBE = 'pelora-notification-owner';
export const NOTIFICATION_EVENT = 'pelora-notification-event';

const ACKNOWLEDGEMENT_LIMIT = 5000;

/** Tells one notification from all others, also from an earlier one of its tag. */
export interface NotificationEventData {
  eventProtocol: typeof NOTIFICATION_EVENT_PROTOCOL;
  id: string;
  nonce: string;
  tag: string;
}

export const isNotificationEventData = (value: unknown): value is NotificationEventData & Record<string, unknown> =>
  isPlainObject(value) &&
  value.eventProtocol === NOTIFICATION_EVENT_PROTOCOL &&
  isFilledText(value.id) &&
  isFilledText(value.nonce) &&
  typeof value.tag === 'string';

export const isOwnedBy =
  (owner: unknown) =>
  ({ data }: { data: unknown }) =>
    isPlainObject(data) && data.owner === owner;

/** Gives the first answer that belongs to the request and is `accepted`, or nothing when none comes in time. */
export function exchangeWithNotificationWorker(
  target: { postMessage(message: unknown, transfer: Transferable[]): void },
  request: Record<string, unknown> & { type: string; owner: string },
  isAccepted: (answer: Record<string, unknown>) => boolean = () => true,
): Promise<Record<string, unknown> | undefined> {
  const { port1, port2 } = new MessageChannel();
  const nonce = crypto.randomUUID();
  let timer: ReturnType<typeof setTimeout> | undefined;
  return new Promise<Record<string, unknown> | undefined>((resolve) => {
    timer = setTimeout(() => resolve(undefined), ACKNOWLEDGEMENT_LIMIT);
    port1.addEventListener('message', ({ data }: MessageEvent<unknown>) => {
      if (isPlainObject(data) && data.owner === request.owner && data.nonce === nonce && isAccepted(data))
        resolve(data);
    });
    port1.start();
    target.postMessage({ ...request, protocol: NOTIFICATION_PROTOCOL, nonce }, [port2]);
  }).finally(() => {
    clearTimeout(timer);
    port1.close();
  });
}
