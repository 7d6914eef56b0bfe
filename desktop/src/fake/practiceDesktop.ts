/*
 * Opens a private message bus in a child process and answers on it as the desktop's services.
 * Starting it reads the bus address from the child's output, connects, publishes the objects and
 * claims their names before handing the desktop out. Calls of a client then fill the public lists,
 * while the tray methods go the other way and call the client that registered last. Signals are
 * sent through function fields that do nothing until the objects are published. Stopping closes
 * the connection and waits for the child to end.
 */
import { spawn, spawnSync, type ChildProcessByStdio } from 'node:child_process';
import { once } from 'node:events';
import type { Readable, Writable } from 'node:stream';

import { BUS_ITSELF, connectToBus, type DesktopBus } from '../desktopBus/bus';

export interface TrayEntry {
  id: number;
  label: string;
  isEnabled: boolean;
  isChecked: boolean;
  children: TrayEntry[];
}

interface Options {
  /** A desktop without one has nobody to show the icon. */
  hasTray?: boolean;
}

/**
 * The shape of a menu entry as it comes off the bus: children and properties are each wrapped in
 * an object with a `value`, and properties may be absent.
 */
type Layout = [id: number, properties: LayoutProperties, children: { value: Layout }[]];
type LayoutProperties = {
  [Name in 'label' | 'type']?: { value: string };
} & { enabled?: { value: boolean }; 'toggle-state'?: { value: number } };

/**
 * The services of a Linux desktop on a bus of their own: tray, notifications, screen saver, sleep. A client started
 * with `environment` finds them there, and nothing of it reaches the real desktop.
 */
export class PracticeDesktop {
  /** Who has put an icon into the tray. */
  readonly trayItems: string[] = [];
  readonly notifications: { id: number; title: string; body: string; buttons: string[] }[] = [];
  /** Closes each notification at once, as desktops do whose user wants no disturbance. */
  isQuiet = false;
  /** Who keeps the display awake, by number. */
  readonly blockers = new Map<number, string>();
  /**
   * Counts notifications and blockers together: a first notification gets 1 and a blocker after it
   * gets 2.
   */
  #lastId = 0;

  private constructor(
    private readonly session: ChildProcessByStdio<Writable, Readable, null>,
    private readonly bus: DesktopBus,
    readonly environment: { DBUS_SESSION_BUS_ADDRESS: string; DBUS_SYSTEM_BUS_ADDRESS: string },
  ) {}

  /** The machine has the program that opens a bus. */
  static isPossible(): boolean {
    // An error is set when the program cannot be launched; an exit status other than zero does not
    // count as one.
    return !spawnSync('dbus-run-session', ['--version'], { stdio: 'ignore' }).error;
  }

  static async start({ hasTray = true }: Options = {}): Promise<PracticeDesktop> {
    // The bus lives as long as the command in it, and that as long as somebody holds its input: it outlives nobody.
    const session = spawn('dbus-run-session', ['--', 'sh', '-c', 'echo "$DBUS_SESSION_BUS_ADDRESS"; read end'], {
      stdio: ['pipe', 'pipe', 'ignore'],
    });
    // The address is the first thing the command prints, and the first chunk is taken as the whole
    // line. Trimming removes the line break.
    const [line] = (await once(session.stdout, 'data')) as [Buffer];
    const address = line.toString().trim();
    const bus = await connectToBus(console.error, address);
    if (!bus) throw new Error('The private bus does not answer');
    // Both variables name the same bus, so a client that looks for the sleep service on the system
    // bus finds it here too.
    const desktop = new PracticeDesktop(session, bus, {
      DBUS_SESSION_BUS_ADDRESS: address,
      DBUS_SYSTEM_BUS_ADDRESS: address,
    });
    // Waiting here means that the names are claimed before a client can be started with
    // `environment`.
    await desktop.#offer(hasTray);
    return desktop;
  }

  async stop(): Promise<void> {
    this.bus.close();
    // The wait begins before the input is closed, so the exit cannot be missed. Closing the input
    // ends the `read` of the shell, and with it the command that the bus lives for.
    const ended = once(this.session, 'exit');
    this.session.stdin.end();
    await ended;
  }

  async clickTray(): Promise<void> {
    await this.bus.call(this.#item('/StatusNotifierItem', 'org.kde.StatusNotifierItem'), 'Activate', 'ii', 0, 0);
  }

  async readTray(property: string): Promise<unknown> {
    const item = this.#item('/StatusNotifierItem', 'org.freedesktop.DBus.Properties');
    // The property arrives wrapped in a variant, so its content is taken out below.
    const [variant] = await this.bus.call(item, 'Get', 'ss', 'org.kde.StatusNotifierItem', property);
    return (variant as { value: unknown }).value;
  }

  async readTrayMenu(): Promise<TrayEntry[]> {
    // Asks from the root 0, to full depth with -1, and with an empty list for all properties. The
    // first part of the reply, a revision number, is skipped.
    const [, root] = await this.bus.call(this.#menu(), 'GetLayout', 'iias', 0, -1, []);
    // Absent properties get the protocol's defaults. An entry with only the type "separator"
    // becomes one labelled "separator", enabled and not checked.
    const read = ([id, properties, children]: Layout): TrayEntry => ({
      id,
      label: properties.label?.value ?? properties.type?.value ?? '',
      isEnabled: properties.enabled?.value !== false,
      isChecked: properties['toggle-state']?.value === 1,
      children: children.map(({ value }) => read(value)),
    });
    // The root is only a container, so its children are returned as the top level.
    return read(root as Layout).children;
  }

  /**
   * Takes an `id` found by `readTrayMenu`; the client is told that this entry was clicked.
   */
  async chooseFromTray(id: number): Promise<void> {
    await this.bus.call(this.#menu(), 'Event', 'isvu', id, 'clicked', this.bus.variant('s', ''), 0);
  }

  /**
   * These four are replaced in `#offer`, once there are published objects to send the signals
   * from.
   */
  clickNotification: (id: number) => void = () => {};
  closeNotification: (id: number) => void = () => {};
  fallAsleep: () => void = () => {};
  wakeUp: () => void = () => {};

  /** The panel crashes and comes back: its notifications are gone, and it counts from 1 again. */
  async restartPanel(): Promise<void> {
    const name = 'org.freedesktop.Notifications';
    // Only the name is given up; the object stays published, so it answers again as soon as the
    // name is back. To clients it looks as if the owner had gone.
    await this.bus.call(BUS_ITSELF, 'ReleaseName', 's', name);
    // Reset before the name returns, so a client that reacts at once already gets 1. The list of
    // notifications is kept, so numbers can occur in it twice.
    this.#lastId = 0;
    await this.bus.claimName(name);
  }

  #item(path: string, name: string) {
    // The last one registered wins, so after a client restarts, the calls go to its new icon.
    const destination = this.trayItems.at(-1);
    if (!destination) throw new Error('No icon has been put into the tray');
    return { destination, path, interface: name };
  }

  #menu() {
    return this.#item('/MenuBar', 'com.canonical.dbusmenu');
  }

  async #offer(hasTray: boolean): Promise<void> {
    const { bus } = this;
    const notifications = bus.publish({
      path: '/org/freedesktop/Notifications',
      interface: 'org.freedesktop.Notifications',
      properties: {},
      methods: {
        GetCapabilities: { gives: 'as', run: () => ['body', 'body-markup', 'actions'] },
        Notify: {
          takes: 'susssasa{sv}i',
          gives: 'u',
          run: (
            _application: string,
            _replaces: number,
            _icon: string,
            title: string,
            body: string,
            buttons: string[],
          ) => {
            // Each call gets a new number, even one that asks to replace an earlier notification,
            // so the list shows every call by itself.
            this.#lastId += 1;
            const id = this.#lastId;
            this.notifications.push({ id, title, body, buttons });
            // Put off until this handler has returned the number; a direct call would announce the
            // closing of a notification whose number had not been given out yet.
            if (this.isQuiet) queueMicrotask(() => this.closeNotification(id));
            return id;
          },
        },
        CloseNotification: { takes: 'u', run: (id: number) => this.closeNotification(id) },
      },
      signals: { ActionInvoked: 'us', NotificationClosed: 'uu' },
    });
    // The number is not checked against the list, so a test can also send signals for
    // notifications that do not exist.
    this.clickNotification = (id) => notifications.emit('ActionInvoked', id, 'default');
    this.closeNotification = (id) => notifications.emit('NotificationClosed', id, 2);

    bus.publish({
      path: '/org/freedesktop/ScreenSaver',
      interface: 'org.freedesktop.ScreenSaver',
      properties: {},
      methods: {
        Inhibit: {
          takes: 'ss',
          gives: 'u',
          run: (name: string) => {
            this.#lastId += 1;
            this.blockers.set(this.#lastId, name);
            return this.#lastId;
          },
        },
        UnInhibit: { takes: 'u', run: (id: number) => void this.blockers.delete(id) },
      },
      signals: {},
    });

    const login = bus.publish({
      path: '/org/freedesktop/login1',
      interface: 'org.freedesktop.login1.Manager',
      properties: {},
      methods: {},
      signals: { PrepareForSleep: 'b' },
    });
    // True announces that the sleep is about to begin, and false that it is over.
    this.fallAsleep = () => login.emit('PrepareForSleep', true);
    this.wakeUp = () => login.emit('PrepareForSleep', false);

    // Without a tray both the object and its name are absent, so a client finds no owner for the
    // name, as on a desktop that shows no icons.
    if (hasTray)
      bus.publish({
        path: '/StatusNotifierWatcher',
        interface: 'org.kde.StatusNotifierWatcher',
        properties: { IsStatusNotifierHostRegistered: { signature: 'b', read: () => true } },
        methods: {
          RegisterStatusNotifierItem: {
            takes: 's',
            // `push` returns the new length; `void` drops it, as this method declares no result.
            run: (service: string) => void this.trayItems.push(service),
          },
        },
        signals: {},
      });
    const names = ['freedesktop.Notifications', 'freedesktop.ScreenSaver', 'freedesktop.login1'];
    // Names are claimed after everything is published, so whoever sees a name appear finds its
    // object in place. The prefix is added here: "freedesktop.login1" becomes
    // "org.freedesktop.login1".
    for (const name of [...names, ...(hasTray ? ['kde.StatusNotifierWatcher'] : [])])
      await bus.claimName(`org.${name}`);
  }
}
