import { expect, test, vi } from 'vitest';

import { createSystemNotificationClient } from './createSystemNotificationClient';
import { registerNotificationWorker } from './registerNotificationWorker';

vi.mock('./registerNotificationWorker', () => ({ registerNotificationWorker: vi.fn(), isStillActive: () => true }));

const tick = () => new Promise((resolve) => setTimeout(resolve));

/** Like the browser's: what gets on the screen while somebody asks for the list is taken for closed, and forgotten. */
class ForgetfulRegistration {
  readonly scope = `${location.origin}/${crypto.randomUUID()}/`;
  #known: object[] = [];

  async showNotification(title: string, { data }: NotificationOptions) {
    await tick();
    this.#known.push({ title, data: data as unknown });
  }

  async getNotifications() {
    const onScreen = [...this.#known];
    await tick();
    this.#known = this.#known.filter((notification) => onScreen.includes(notification));
    return this.#known;
  }
}

test('notifications that come at the same moment are all known afterwards, also those of another tab', async () => {
  const registration = new ForgetfulRegistration() as unknown as ServiceWorkerRegistration;
  vi.mocked(registerNotificationWorker).mockResolvedValue({ registration, worker: {} as ServiceWorker });
  const openTab = () =>
    createSystemNotificationClient({
      worker: { scriptURL: '/worker.js' },
      applicationId: 'test',
      variant: 'web',
      isActive: () => true,
    }).initNotify();
  const [one, other] = await Promise.all([openTab(), openTab()]);
  const handles = await Promise.all([
    one.create('Call'),
    tick().then(() => one.create('Message')),
    other.create('Call'),
  ]);
  expect(handles).toEqual([{ tag: '1' }, { tag: '2' }, { tag: '1' }]);
});
