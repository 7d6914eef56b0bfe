/*
 * Exercises notifications, power and tray over one bus connection to a practice desktop, which
 * plays the other side: it shows, clicks, closes, restarts and falls asleep on demand. Most
 * effects cross the bus, so they are awaited with `eventually` instead of being checked at once.
 * The tests share the desktop, the connection and one `BusNotifications`, and their order matters:
 * the first notification test reads the desktop's list from its beginning.
 */
import { writeFileSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { PNG } from 'pngjs';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';

import { PracticeDesktop } from '../fake/practiceDesktop';
import { connectToBus, type DesktopBus } from './bus';
import { BusNotifications } from './busNotification';
import { BusPower } from './busPower';
import { BusTray } from './busTray';

/** A busy machine takes its time. */
const eventually = (check: () => unknown) => vi.waitFor(check, { timeout: 20_000 });

/**
 * Returning `never` lets it stand behind `??` as well as serve as a `warn` that turns a warning
 * into an error.
 */
const unexpected = (text: string): never => {
  throw new Error(text);
};

describe.skipIf(!PracticeDesktop.isPossible())('on a message bus', () => {
  let desktop: PracticeDesktop;
  let bus: DesktopBus;
  let folder: string;
  // Reads `bus` when called: `notifications` is built while the tests are being collected, before
  // `beforeAll` has connected.
  const connectSession = () => Promise.resolve(bus);
  const notifications = new BusNotifications('Client', connectSession);

  beforeAll(async () => {
    folder = mkdtempSync(join(tmpdir(), 'tray-'));
    desktop = await PracticeDesktop.start();
    // The address comes from the practice desktop, so the session of whoever runs the tests stays
    // untouched.
    const connected = await connectToBus(unexpected, desktop.environment.DBUS_SESSION_BUS_ADDRESS);
    bus = connected ?? unexpected('no bus');
  });
  afterAll(async () => {
    bus.close();
    await desktop.stop();
    rmSync(folder, { recursive: true });
  });

  test('the tray shows icon and menu, and brings clicks back', async () => {
    const icon = new PNG({ width: 2, height: 1 });
    // Two pixels as red, green, blue, opacity. The bus wants opacity first, so 11 22 33 44 is
    // expected below as 44 11 22 33, and ff 00 00 ff as ff ff 00 00.
    icon.data = Buffer.from([0x11, 0x22, 0x33, 0x44, 0xff, 0, 0, 0xff]);
    writeFileSync(join(folder, 'icon.png'), PNG.sync.write(icon));
    const tray = new BusTray({
      name: 'Client',
      icon: join(folder, 'icon.png'),
      tooltip: 'The client',
      connectSession,
      warn: unexpected,
    });
    const clicked: unknown[] = [];
    tray.on('click', () => clicked.push('tray'));
    // Set before the tray has its connection, so this also checks that an early menu is kept until
    // publishing.
    tray.setMenu([
      {
        label: 'Language',
        submenu: [
          { type: 'radio', label: 'English', checked: true },
          { type: 'radio', label: 'German', click: ({ checked }) => clicked.push(['German', checked]) },
        ],
      },
      { type: 'separator' },
      { label: 'Quit_now', enabled: false, click: () => clicked.push('quit') },
    ]);
    await eventually(() => expect(tray.isShown).toBe(true));
    // The icon file is read independently of the registration, so a tray that is shown may still
    // lack its pixmap.
    await eventually(async () =>
      expect(await desktop.readTray('IconPixmap')).toEqual([
        [2, 1, Buffer.from([0x44, 0x11, 0x22, 0x33, 0xff, 0xff, 0, 0])],
      ]),
    );

    await desktop.clickTray();
    const menu = await desktop.readTrayMenu();
    expect(menu).toMatchObject([
      {
        label: 'Language',
        children: [
          { label: 'English', isChecked: true },
          { label: 'German', isChecked: false },
        ],
      },
      { label: 'separator' },
      { label: 'Quit__now', isEnabled: false },
    ]);
    // A radio item reports `checked` as true when chosen, whatever it was before. The fallback 0
    // is the menu's root, which has no `click`, so a missing entry makes the expectation below
    // fail.
    await desktop.chooseFromTray(menu[0]?.children[1]?.id ?? 0);
    // This entry is disabled: its click must leave no trace in `clicked`.
    await desktop.chooseFromTray(menu[2]?.id ?? 0);
    expect(clicked).toEqual(['tray', ['German', true]]);

    // A click on the menu of a moment ago must not hit what has taken its place.
    tray.setMenu([{ label: 'Hang up', click: () => clicked.push('hang up') }]);
    // The first menu took the numbers 1 to 5, with "Language" as 1, so "Hang up" is 6. The old 1
    // now leads nowhere.
    await desktop.chooseFromTray(menu[0]?.id ?? 0);
    expect(clicked).toHaveLength(2);
  });

  test('a notification tells its click and its end, each to the one it belongs to', async () => {
    const events: string[] = [];
    for (const title of ['one', 'two']) {
      // The NUL and the line break are one run of control characters and become a single space;
      // the practice desktop reads markup, so the rest arrives escaped.
      const notification = notifications.create({ title, body: '<Ann>\0\n& Bo', buttonText: 'Open' });
      notification.on('click', () => events.push(`${title} clicked`));
      notification.on('close', () => events.push(`${title} closed`));
      notification.on('failed', (error) => events.push(String(error)));
      notification.show();
      // Waiting for each title keeps the order, so that `one` and `two` can be taken from the list
      // by position.
      await eventually(() => expect(desktop.notifications.at(-1)?.title).toBe(title));
    }
    const [one, two] = desktop.notifications;
    expect(one).toMatchObject({ body: '&lt;Ann&gt; &amp; Bo', buttons: ['default', 'Open'] });
    // Different events for different notifications: a mix-up of emitters would show in the titles.
    desktop.clickNotification(two?.id ?? 0);
    desktop.closeNotification(one?.id ?? 0);
    await eventually(() => expect(events).toEqual(['two clicked', 'one closed']));

    const three = notifications.create({ title: 'three', body: '', buttonText: 'Open' });
    const end = new Promise<void>((resolve) => void three.on('close', resolve));
    three.show();
    // The number isn't known yet at this point. Were `close` not to wait for it, the notification
    // would stay open and `end` would never resolve.
    three.close();
    await end;
  });

  test('a click after the panel has restarted goes to the new notification of that number alone', async () => {
    // Starts the desktop's numbering afresh, whatever the tests before have shown.
    await desktop.restartPanel();
    const events: string[] = [];
    const show = async (title: string) => {
      const notification = notifications.create({ title, body: '', buttonText: 'Open' });
      notification.on('click', () => events.push(`${title} clicked`));
      notification.on('close', () => events.push(`${title} closed`));
      notification.show();
      await eventually(() => expect(desktop.notifications.at(-1)?.title).toBe(title));
      return desktop.notifications.at(-1)!.id;
    };
    const old = await show('old');
    await desktop.restartPanel();
    await eventually(() => expect(events).toEqual(['old closed']));
    // The same number again is what makes the test meaningful: with a stale entry, the click could
    // reach `old`.
    expect(await show('new')).toBe(old);
    desktop.clickNotification(old);
    await eventually(() => expect(events).toEqual(['old closed', 'new clicked']));
  });

  test('notifications that the desktop closes at once have an end too', async () => {
    desktop.isQuiet = true;
    // Of many, some are closed in the same breath as they are answered.
    const ends = Array.from({ length: 20 }, () => {
      const notification = notifications.create({ title: 'unwanted', body: '', buttonText: 'Open' });
      const end = new Promise<void>((resolve) => void notification.on('close', resolve));
      notification.show();
      return end;
    });
    await Promise.all(ends);
    desktop.isQuiet = false;
  });

  test('the display stays awake until the blocker is stopped, even at once', async () => {
    const power = new BusPower({ name: 'Client', connectSession, warn: unexpected });
    const id = power.startDisplayBlocker();
    // The desktop hasn't answered yet, so the release has to wait for the cookie. If it were lost,
    // "Client" would remain in the list twice.
    power.stopBlocker(id);
    const second = power.startDisplayBlocker();
    await eventually(() => expect([...desktop.blockers.values()]).toEqual(['Client']));
    expect([power.isBlockerActive(id), power.isBlockerActive(second)]).toEqual([false, true]);
    power.stopBlocker(second);
    await eventually(() => expect(desktop.blockers.size).toBe(0));
  });

  test('sleep and resume come from the system bus', async () => {
    const power = new BusPower({ name: 'Client', connectSession, warn: unexpected });
    const heard: string[] = [];
    power.on('suspend', () => heard.push('suspend'));
    power.on('resume', () => heard.push('resume'));
    // `watchSleep` takes any connected bus, so the practice bus serves as the system's here.
    await power.watchSleep(bus);
    desktop.fallAsleep();
    desktop.wakeUp();
    await eventually(() => expect(heard).toEqual(['suspend', 'resume']));
  });

  test('where nobody answers there is no bus, and what needs one says so', async () => {
    const warn = vi.fn();
    expect(await connectToBus(warn, `unix:path=${join(folder, 'missing')}`)).toBeUndefined();
    expect(warn).toHaveBeenCalledOnce();
    const failed = vi.fn();
    // Undefined at first, so the first `show` finds no bus. The closure below sees the later
    // assignment.
    let session: DesktopBus | undefined;
    const lateNotifications = new BusNotifications('Client', () => Promise.resolve(session));
    const notification = lateNotifications.create({ title: 'late', body: '', buttonText: 'Open' });
    notification.on('failed', failed);
    notification.show();
    await eventually(() => expect(failed).toHaveBeenCalledOnce());
    session = bus;
    // The same notification succeeds now because a failed preparation isn't kept.
    notification.show();
    await eventually(() => expect(desktop.notifications.at(-1)?.title).toBe('late'));
  });
});
