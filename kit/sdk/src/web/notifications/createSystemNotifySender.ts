import type { FormatMessage, MessageDescriptor } from '@pelora/translations';

import type { SendSystemNotify } from '../../application/facade/configuration';
import type { SystemNotifier } from '../../page/pagePieces';

interface Surroundings {
  intl: { formatMessage: FormatMessage };
  isActive(): boolean;
  hasFocus(): boolean;
}

interface SystemNotifySender {
  /** Its promise ends well only when the user clicks the notification: the caller acts on that. */
  sendSystemNotify: SendSystemNotify;
  /** Takes the notification with that message off the screen, or keeps it from getting there. */
  withdrawSystemNotify(descriptor: MessageDescriptor): void;
}

export function createSystemNotifySender(
  notifier: SystemNotifier,
  { intl, isActive, hasFocus }: Surroundings,
): SystemNotifySender {
  /** By message: a click on a notification is no answer to the one that it has replaced. */
  const newest = new Map<string, { close(): void; fail(reason: string): void }>();
  const withdrawn = new Set<string>();
  const assertActive = () => {
    if (!isActive()) throw new Error('Application SDK is not running');
  };
  const assertWanted = (tag: string) => {
    if (withdrawn.has(tag)) throw new Error('The notification was withdrawn');
  };

  return {
    async sendSystemNotify(descriptor, { values }) {
      assertActive();
      if (hasFocus()) throw new Error('document is focused');
      const tag = descriptor.id;
      withdrawn.delete(tag);
      // The user may take long to permit it.
      const service = await notifier.initNotify();
      assertActive();
      assertWanted(tag);
      const handle = await service.create(intl.formatMessage(descriptor, values), { tag });
      if (!handle) throw new Error('The notification was closed');
      const close = () => service.close(handle);
      if (withdrawn.has(tag)) close();
      assertWanted(tag);
      newest.get(tag)?.fail('replaced');
      await new Promise<void>((resolve, reject) => {
        newest.set(tag, { close, fail: (reason) => reject(new Error(`The notification was ${reason}`)) });
        service.onClick(handle, () => resolve());
      });
    },

    withdrawSystemNotify({ id }) {
      withdrawn.add(id);
      newest.get(id)?.close();
      newest.get(id)?.fail('withdrawn');
      newest.delete(id);
    },
  };
}
