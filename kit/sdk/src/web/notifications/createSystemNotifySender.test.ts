import { applicationMessagesDescriptors, catalogs, createMessageFormatter } from '@pelora/translations';
import { expect, test } from 'vitest';

import type { SystemNotificationService } from '../../page/pagePieces';
import { createNotificationRegistry } from './createNotificationRegistry';
import { createSystemNotifySender } from './createSystemNotifySender';
import { NOTIFICATION_EVENT_PROTOCOL, type NotificationEventData } from './protocol';

test('a message is shown with its values, and only a click on that very notification answers it', async () => {
  const registry = createNotificationRegistry(() => true);
  const shown: (NotificationEventData & { title: string })[] = [];
  const create: SystemNotificationService['create'] = async (title, { tag = '' } = {}) => {
    const ticket = {
      eventProtocol: NOTIFICATION_EVENT_PROTOCOL,
      id: crypto.randomUUID(),
      nonce: 'n',
      tag,
      title,
    } as const;
    shown.push(ticket);
    registry.addTicket(ticket);
    return registry.add(ticket, { close: () => {} });
  };
  const send = createSystemNotifySender(
    { initNotify: async () => ({ ...registry, create, count: 0 }) },
    { intl: { formatMessage: createMessageFormatter('en', catalogs.en) }, isActive: () => true, hasFocus: () => false },
  );
  const outcomes: string[] = [];
  const settle = () => new Promise((resolve) => setImmediate(resolve));
  for (const minutesToEnd of ['10', '5']) {
    send(applicationMessagesDescriptors.theConferenceWillEndInMinutes, { error: false, values: { minutesToEnd } }).then(
      () => outcomes.push(`${minutesToEnd} clicked`),
      () => outcomes.push(`${minutesToEnd} gone`),
    );
    await settle();
  }
  registry.receive(shown[0]!, 'click');
  await settle();
  expect([shown[1]?.title, outcomes]).toEqual([expect.stringContaining('5'), ['10 gone']]);
  registry.receive(shown[1]!, 'click');
  await settle();
  expect(outcomes).toEqual(['10 gone', '5 clicked']);
});
