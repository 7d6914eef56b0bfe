import type { FormatMessage } from '@pelora/translations';

import type { SendSystemNotify } from '../../application/facade/configuration';
import type { SystemNotifier } from '../../page/pagePieces';

interface Surroundings {
  intl: { formatMessage: FormatMessage };
  isActive(): boolean;
  hasFocus(): boolean;
}

/** Its promise ends well only when the user clicks the notification: the caller acts on that. */
export function createSystemNotifySender(
  notifier: SystemNotifier,
  { intl, isActive, hasFocus }: Surroundings,
): SendSystemNotify {
  const assertActive = () => {
    if (!isActive()) throw new Error('Application SDK is not running');
  };
  /** By tag: a click on a notification is no answer to the one that it has replaced. */
  const withdrawals = new Map<string | undefined, () => void>();

  return async (descriptor, { values }) => {
    assertActive();
    if (hasFocus()) throw new Error('document is focused');
    const service = await notifier.initNotify();
    assertActive();
    const tag = descriptor.id;
    const handle = await service.create(intl.formatMessage(descriptor, values), { tag });
    if (!handle) throw new Error('The notification was closed');
    withdrawals.get(tag)?.();
    await new Promise<void>((resolve, reject) => {
      withdrawals.set(tag, () => reject(new Error('The notification was replaced')));
      service.onClick(handle, () => resolve());
    });
  };
}
