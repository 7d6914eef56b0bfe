/*
 * Joins the real sender to the real registry and lets a small create take the place of the worker.
 * Messages with one descriptor share a tag, so each replaces the one before. The test goes through
 * a replacement, a click, a withdrawal before showing and one after it, and notes how each promise
 * ends.
 */
import { applicationMessagesDescriptors, catalogs, createMessageFormatter } from '@pelora/translations';
import { expect, test } from 'vitest';

import type { SystemNotificationService } from '../../page/pagePieces';
import { createNotificationRegistry } from './createNotificationRegistry';
import { createSystemNotifySender } from './createSystemNotifySender';
import { NOTIFICATION_EVENT_PROTOCOL, type NotificationEventData } from './protocol';

test('a message is shown with its values until it is withdrawn, and only a click on that very notification answers it', async () => {
  const registry = createNotificationRegistry(() => true);
  const shown: (NotificationEventData & { title: string })[] = [];
  const closed: string[] = [];
  // Keeps the order that the registry needs: the ticket first, then the notification.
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
    // Notes only closings that the page itself asks for.
    return registry.add(ticket, { close: () => void closed.push(title) });
  };
  const { sendSystemNotify, withdrawSystemNotify } = createSystemNotifySender(
    { initNotify: async () => ({ ...registry, create, count: 0 }) },
    { intl: { formatMessage: createMessageFormatter('en', catalogs.en) }, isActive: () => true, hasFocus: () => false },
  );
  const outcomes: string[] = [];
  // Lets the pending promise steps of the sender run through before the test looks.
  const settle = () => new Promise((resolve) => setImmediate(resolve));
  const message = applicationMessagesDescriptors.theConferenceWillEndInMinutes;
  const send = (minutesToEnd: string) =>
    void sendSystemNotify(message, { error: false, values: { minutesToEnd } }).then(
      () => outcomes.push(`${minutesToEnd} clicked`),
      () => outcomes.push(`${minutesToEnd} gone`),
    );
  // The wait lets '10' get its handle before '5' replaces it. Otherwise the sender would have
  // nothing to fail.
  for (const minutesToEnd of ['10', '5']) {
    send(minutesToEnd);
    await settle();
  }
  // The tag's ticket is by now that of '5', so this click finds no match and '5' stays unanswered.
  registry.receive(shown[0]!, 'click');
  await settle();
  expect([shown[1]?.title, outcomes]).toEqual([expect.stringContaining('5'), ['10 gone']]);
  registry.receive(shown[1]!, 'click');
  registry.receive(shown[1]!, 'close');
  await settle();
  // Taking the entries out leaves the list empty for the next step.
  expect(outcomes.splice(0)).toEqual(['10 gone', '5 clicked']);

  // Withdrawn in the same turn, while the sender still waits for initNotify: nothing is created
  // and `shown` stays at 2.
  send('4');
  withdrawSystemNotify(message);
  await settle();
  expect([shown.length, outcomes.splice(0)]).toEqual([2, ['4 gone']]);
  // Sending again lifts the earlier withdrawal of the same message.
  send('3');
  await settle();
  withdrawSystemNotify(message);
  await settle();
  // Only '3' was closed by the page. The withdrawal of '4' also reached the record of '5', but
  // that was no longer live.
  expect([closed, outcomes]).toEqual([[shown[2]?.title], ['3 gone']]);
});
