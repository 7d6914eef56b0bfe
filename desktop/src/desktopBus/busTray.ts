/*
 * Offers icon, tooltip and menu as objects on the session bus and registers them with the panel's
 * watcher. The constructor starts reading the icon and publishing side by side, and neither waits
 * for the other. Setters store their value first and send a signal only once the objects are
 * published; what was set earlier is picked up then. The panel's calls come back as `click` events
 * or go to the menu.
 */
import { Emitter } from '../emitter';
import type { MenuItem } from '../platform/menu';
import type { Tray, TrayEvents } from '../platform/services';
import { BUS_ITSELF, type BusObject, type DesktopBus } from './bus';
import { readIcon, type IconPixmap } from './trayIcon';
import { TrayMenu } from './trayMenu';

const WATCHER: BusObject = {
  destination: 'org.kde.StatusNotifierWatcher',
  path: '/StatusNotifierWatcher',
  interface: 'org.kde.StatusNotifierWatcher',
};
const ITEM_PATH = '/StatusNotifierItem';
const MENU_PATH = '/MenuBar';
const PIXMAPS = 'a(iiay)';

export interface TraySetup {
  name: string;
  icon: string;
  tooltip: string;
  connectSession(): Promise<DesktopBus | undefined>;
  warn(text: string): void;
}

/** An icon in the tray of the desktop's panel, as long as there is one: panels come and go. */
export class BusTray extends Emitter<TrayEvents> implements Tray {
  #icon: IconPixmap[] = [];
  #iconPath = '';
  #menu: MenuItem[] = [];
  #isShown = false;
  #isDestroyed = false;
  #published: { menu: TrayMenu; emitItem(signal: string): void; emitMenu(revision: number): void } | undefined;

  constructor(private readonly setup: TraySetup) {
    super();
    this.setIcon(setup.icon);
    this.#publish().catch((error: unknown) => setup.warn(`No tray: ${String(error)}`));
  }

  /** A panel has the icon, so that a hidden window can be brought back from there. */
  get isShown(): boolean {
    return this.#isShown && !this.#isDestroyed;
  }

  setIcon(path: string): void {
    // Marks the latest wish: if "a.png" is read more slowly than a later "b.png", its result no
    // longer matches and is dropped.
    this.#iconPath = path;
    readIcon(path).then(
      (icon) => {
        if (this.#iconPath !== path) return; // changed again meanwhile
        this.#icon = icon;
        this.#published?.emitItem('NewIcon');
      },
      (error: unknown) => this.setup.warn(`The tray icon can't be read: ${String(error)}`),
    );
  }

  setMenu(menu: MenuItem[]): void {
    this.#menu = menu;
    // `set` runs before the signal goes out, so a panel that asks at once already gets the new
    // entries.
    if (this.#published) this.#published.emitMenu(this.#published.menu.set(menu));
  }

  destroy(): void {
    // The objects stay published; the panel is only told that the item is passive now.
    this.#isDestroyed = true;
    this.#published?.emitItem('NewStatus');
  }

  async #publish(): Promise<void> {
    const bus = await this.setup.connectSession();
    if (!bus) return;
    const menu = new TrayMenu(bus.variant);
    // From here until `#published` is set nothing is awaited, so no `setMenu` can slip in between
    // and be lost.
    menu.set(this.#menu);
    const menuObject = bus.publish(menu.describe(MENU_PATH));
    const item = bus.publish({
      path: ITEM_PATH,
      interface: 'org.kde.StatusNotifierItem',
      properties: {
        Category: { signature: 's', read: () => 'Communications' },
        Id: { signature: 's', read: () => this.setup.name },
        Title: { signature: 's', read: () => this.setup.tooltip },
        Status: { signature: 's', read: () => (this.#isDestroyed ? 'Passive' : 'Active') },
        WindowId: { signature: 'i', read: () => 0 },
        IconName: { signature: 's', read: () => '' },
        IconPixmap: { signature: PIXMAPS, read: () => this.#icon },
        ToolTip: { signature: `(s${PIXMAPS}ss)`, read: () => ['', [], this.setup.tooltip, ''] },
        ItemIsMenu: { signature: 'b', read: () => false },
        Menu: { signature: 'o', read: () => MENU_PATH },
      },
      methods: {
        Activate: { takes: 'ii', run: () => this.emit('click') },
        SecondaryActivate: { takes: 'ii', run: () => this.emit('click') },
        ContextMenu: { takes: 'ii', run: () => {} }, // the panel draws the menu itself
        Scroll: { takes: 'is', run: () => {} },
      },
      signals: { NewIcon: '', NewTitle: '', NewToolTip: '', NewStatus: 's' },
    });
    this.#published = {
      menu,
      // `destroy` alone sends `NewStatus`, hence the fixed value. The other signals carry none.
      emitItem: (signal) => item.emit(signal, ...(signal === 'NewStatus' ? ['Passive'] : [])),
      // The 0 is the root of the menu: everything below it is to be read again.
      emitMenu: (revision) => menuObject.emit('LayoutUpdated', revision, 0),
    };

    // Process 4242 would claim "org.kde.StatusNotifierItem-4242-1".
    const name = `org.kde.StatusNotifierItem-${process.pid}-1`;
    await bus.claimName(name);
    // Listening comes before the first registration, so a watcher that starts in between isn't
    // missed.
    await bus.listen(BUS_ITSELF, 'NameOwnerChanged', (service, _before, owner) => {
      if (service !== WATCHER.destination) return;
      // A new watcher knows nothing of this item. An empty `owner` means that the old one left
      // without a successor, and the icon counts as hidden until another appears.
      this.#isShown = false;
      if (owner) void this.#register(bus, name);
    });
    await this.#register(bus, name);
  }

  /** A desktop without a tray has nobody to register with. */
  async #register(bus: DesktopBus, name: string): Promise<void> {
    // Both outcomes become a boolean, so this never rejects and can be called without waiting.
    this.#isShown = await bus.call(WATCHER, 'RegisterStatusNotifierItem', 's', name).then(
      () => true,
      () => false,
    );
  }
}
