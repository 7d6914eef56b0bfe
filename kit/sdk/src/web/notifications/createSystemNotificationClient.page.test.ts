/*
 * Runs the notification client against a made-up registration that loses notifications as a
 * browser can. The first test lets two tabs create at once over one registration, which works only
 * if showing and listing take turns. The second changes the registration's active worker between
 * notifications, then takes it away.
 */
import { expect, test, vi } from 'vitest';

import { createSystemNotificationClient } from './createSystemNotificationClient';
import { registerNotificationWorker } from './registerNotificationWorker';

vi.mock('./registerNotificationWorker', () => ({ registerNotificationWorker: vi.fn() }));

/**
 * A timer and not a resolved promise, so that other callers get their turn in between.
 */
const tick = () => new Promise((resolve) => setTimeout(resolve));

/** Like the browser's: what gets on the screen while somebody asks for the list is taken for closed, and forgotten. */
class ForgetfulRegistration {
  active: object | null = {};
  /**
   * The client derives its lock's name from the scope, so a fresh one keeps the tests' locks
   * apart.
   */
  readonly scope = `${location.origin}/${crypto.randomUUID()}/`;
  #known: object[] = [];

  async showNotification(title: string, { data }: NotificationOptions) {
    await tick();
    this.#known.push({ title, data: data as unknown });
  }

  async getNotifications() {
    const onScreen = [...this.#known];
    await tick();
    // What was pushed during the tick isn't in the earlier copy, and is lost here.
    this.#known = this.#known.filter((notification) => onScreen.includes(notification));
    return this.#known;
  }
}

const register = (registration: ForgetfulRegistration) =>
  vi.mocked(registerNotificationWorker).mockResolvedValueOnce(registration as unknown as ServiceWorkerRegistration);

const openTab = () =>
  createSystemNotificationClient({
    worker: { scriptURL: '/worker.js' },
    applicationId: 'test',
    variant: 'web',
    isActive: () => true,
  });

test('notifications that come at the same moment are all known afterwards, also those of another tab', async () => {
  const registration = new ForgetfulRegistration();
  // Each answer serves one call, and each of the two tabs registers for itself.
  register(registration);
  register(registration);
  const [one, other] = await Promise.all([openTab().initNotify(), openTab().initNotify()]);
  const handles = await Promise.all([
    one.create('Call'),
    tick().then(() => one.create('Message')),
    other.create('Call'),
  ]);
  // Tags are counted per client: the first tab gives '1' and '2', the other begins at '1' again.
  expect(handles).toEqual([{ tag: '1' }, { tag: '2' }, { tag: '1' }]);
});

test('notifications go on when the browser replaces their worker, and when it is cleared away', async () => {
  const tab = openTab();
  const notify = async () => (await tab.initNotify()).create('Call', { tag: 'call' });
  const registration = new ForgetfulRegistration();
  register(registration);
  await notify();
  // The registration stays the same object, so the client must read its active worker anew each
  // time.
  registration.active = {};
  expect(await notify()).toEqual({ tag: 'call' });
  // With no active worker the client registers again, which uses up the answer queued on the next
  // line.
  registration.active = null;
  register(new ForgetfulRegistration());
  expect(await notify()).toEqual({ tag: 'call' });
});
