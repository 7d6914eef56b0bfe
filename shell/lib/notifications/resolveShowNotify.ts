/*
 * Answers the page's requests to show a notification, and withdraws one when its message is
 * withdrawn. A request is refused while the window has the focus or when a text is not a message
 * descriptor. Otherwise it stays pending as long as the notification does: a click brings the
 * window back and resolves it, a close or a failure rejects it. The collection links the two ways
 * in, since withdrawing finds there what showing has put in.
 */
import type { Application, ShellPlatform, ShellWindow, SystemNotification } from '@pelora/desktop';
import { HAS_FOCUS, SHOW_SYSTEM_NOTIFY, WITHDRAW_SYSTEM_NOTIFY } from '@pelora/shell-bridge';
import { type MessageDescriptor, messagesDescriptors, type MessageValues } from '@pelora/translations';

import type { OsInfo } from '../../utils/osInfo';
import type { TrustedIpc } from '../createTrustedIpc';

/** Those on the screen, with their messages. A notification that nobody holds may be collected, and its click is lost. */
const notificationsCollection = new Map<SystemNotification, string>();

interface Facilities {
  formatMessage: (descriptor: MessageDescriptor, values?: MessageValues) => string;
  createNotification: ShellPlatform['createNotification'];
  icon: string;
  osInfo: Pick<OsInfo, 'isMac'>;
}

interface Notice {
  application: Pick<Application, 'name'>;
  descriptor: MessageDescriptor;
  button: MessageDescriptor;
  windowActionsManager: { showWindow(): Promise<void> };
  options?: { values?: MessageValues };
}

/** The resulting function resolves when the user clicks the notification, and rejects when it goes without a click. */
function resolveShowNotify({ formatMessage, createNotification, icon, osInfo }: Facilities) {
  return ({ application, descriptor, button, windowActionsManager, options }: Notice): Promise<void> =>
    new Promise((resolve, reject) => {
      const notification = createNotification({
        title: application.name,
        body: formatMessage(descriptor, options?.values),
        buttonText: formatMessage(button),
        // macOS shows the application's own.
        ...(!osInfo.isMac && { icon }),
      });

      // The removals are declared further down, which works because this runs only on an event,
      // after they have been assigned. It takes the listeners off, so a close that follows a click
      // finds none.
      const clear = () => {
        for (const remove of removals) remove();
        notificationsCollection.delete(notification);
      };
      const handleNotifyClick = () => {
        // The answer does not wait for the window. If showing it fails, that is logged, and the
        // page still learns of the click.
        windowActionsManager.showWindow().catch((error: unknown) => console.log('handleNotifyClick ~ error:', error));
        resolve();
        clear();
      };
      const handleNotifyClose = () => {
        reject(new Error('Notification has closed'));
        clear();
      };
      // Listening starts before the notification is shown, so an early failure is not missed.
      const removals = [
        notification.on('click', handleNotifyClick),
        notification.on('close', handleNotifyClose),
        notification.on('failed', handleNotifyClose),
      ];
      // The notification is the key and the message id the value, so two notifications for one
      // message are both kept, and a withdrawal closes both.
      notificationsCollection.set(notification, descriptor.id);
      notification.show();
    });
}

interface Parameters extends Omit<Facilities, 'createNotification'>, Pick<Notice, 'windowActionsManager'> {
  window: Pick<ShellWindow, 'isFocused'>;
  platform: Pick<ShellPlatform, 'application' | 'createNotification'>;
  ipc: Pick<TrustedIpc, 'handlePageRequest' | 'onPageMessage'>;
}

/** Shows what the page has to say on the desktop, while the user looks elsewhere. */
export function defineSystemNotify({ platform, ipc, window, windowActionsManager, ...facilities }: Parameters): void {
  const { application } = platform;
  const showNotify = resolveShowNotify({
    ...facilities,
    // Called on the platform rather than handed over as a bare function, so that the method keeps
    // its this.
    createNotification: (options) => platform.createNotification(options),
  });
  ipc.handlePageRequest(HAS_FOCUS, () => window.isFocused());
  ipc.handlePageRequest(SHOW_SYSTEM_NOTIFY, async (descriptor, options) => {
    if (window.isFocused()) throw new Error('System notification has not shown: window is focused');
    // The default button stands in only for an undefined one. A null is kept and fails the test
    // below.
    const { values, button = messagesDescriptors.open } = (options ?? {}) as {
      values?: MessageValues;
      button?: unknown;
    };
    if (!isMessageDescriptor(descriptor) || !isMessageDescriptor(button))
      throw new Error('System notification has not shown: its text is unknown');
    await showNotify({ application, descriptor, button, windowActionsManager, options: { values } });
  });
  ipc.onPageMessage(WITHDRAW_SYSTEM_NOTIFY, (messageId) => {
    // A Map may lose entries while it is iterated, so a close that clears its own entry at once
    // does no harm to the loop.
    for (const [notification, id] of notificationsCollection) if (id === messageId) notification.close();
  });
}

function isMessageDescriptor(value: unknown): value is MessageDescriptor {
  // Null and undefined become an empty object, since taking properties from them would throw. A
  // string or a number simply has no id.
  const { id, defaultMessage } = (value ?? {}) as Record<string, unknown>;
  return typeof id === 'string' && (defaultMessage === undefined || typeof defaultMessage === 'string');
}
