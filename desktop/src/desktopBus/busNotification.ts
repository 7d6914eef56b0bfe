/*
 * Shows notifications over the session bus and hands the desktop's signals to the emitter each one
 * belongs to. The first `show` connects, asks what the desktop can display and subscribes to its
 * signals; later ones reuse that preparation. The desktop's number links both directions: it comes
 * with the answer to `Notify`, is needed for closing, and finds the emitter when a signal names
 * it.
 */
import { pathToFileURL } from 'node:url';

import { Emitter } from '../emitter';
import type { NotificationEvents, NotificationOptions, SystemNotification } from '../platform/services';
import { BUS_ITSELF, type BusObject, type DesktopBus } from './bus';

const SERVICE: BusObject = {
  destination: 'org.freedesktop.Notifications',
  path: '/org/freedesktop/Notifications',
  interface: 'org.freedesktop.Notifications',
};

/** The desktop's notifications, and whom each event of theirs belongs to. */
export class BusNotifications {
  readonly #shown = new Map<number, Emitter<NotificationEvents>>();
  #ready: Promise<{ bus: DesktopBus; readsMarkup: boolean }> | undefined;

  constructor(
    private readonly name: string,
    private readonly connect: () => Promise<DesktopBus | undefined>,
  ) {}

  create(options: NotificationOptions): SystemNotification {
    const events = new Emitter<NotificationEvents>();
    // `close` before `show` does nothing; right after it, it waits here for the number.
    let showing: Promise<number> | undefined;
    return {
      on: events.on.bind(events),
      once: events.once.bind(events),
      show: () => {
        showing = this.#show(options, events);
        showing.catch((error: unknown) => events.emit('failed', error));
      },
      // One that has just gone by itself is unknown to the desktop.
      close: () => void showing?.then((id) => this.#close(id)).catch(() => {}),
    };
  }

  async #close(id: number): Promise<void> {
    const { bus } = (await this.#ready) ?? {};
    // The entry stays until the desktop reports the end, so `close` is emitted from one place.
    if (this.#shown.has(id)) await bus?.call(SERVICE, 'CloseNotification', 'u', id);
  }

  async #show(
    { title, body, icon, buttonText }: NotificationOptions,
    events: Emitter<NotificationEvents>,
  ): Promise<number> {
    // Calls made at the same time share one promise, so the signals are subscribed to once and no
    // event is doubled.
    this.#ready ??= this.#prepare().catch((error: unknown) => {
      this.#ready = undefined; // the desktop may only be starting
      throw error;
    });
    const { bus, readsMarkup } = await this.#ready;
    // A caller's name may hold control characters, and the bus carries no text with a NUL.
    const plain = body.replaceAll(/\p{Cc}+/gu, ' ');
    // The ampersand goes first: otherwise `<` would become `&lt;` and then `&amp;lt;`.
    const text = readsMarkup ? plain.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;') : plain;
    const [id] = await bus.call(
      SERVICE,
      'Notify',
      'susssasa{sv}i',
      this.name,
      0,
      icon ? pathToFileURL(icon).href : '',
      title,
      text,
      ['default', buttonText], // without it a click only closes
      {},
      -1,
    );
    // Nothing may be awaited between the answer and this line. The bus defers signals with
    // `setImmediate`, so an end sent right behind the answer still finds its entry.
    this.#shown.set(id as number, events);
    return id as number;
  }

  async #prepare(): Promise<{ bus: DesktopBus; readsMarkup: boolean }> {
    const bus = await this.connect();
    if (!bus) throw new Error('There is no session bus');
    const [capabilities] = await bus.call(SERVICE, 'GetCapabilities');
    await bus.listen(SERVICE, 'ActionInvoked', (id) => this.#shown.get(id as number)?.emit('click'));
    await bus.listen(SERVICE, 'NotificationClosed', (id) => {
      this.#shown.get(id as number)?.emit('close');
      this.#shown.delete(id as number);
    });
    // Whoever follows counts from the beginning again, and shows nothing yet.
    await bus.listen(BUS_ITSELF, 'NameOwnerChanged', (service, before) => {
      // An empty `before` means that the service has only just appeared, so nothing of ours is
      // lost.
      if (service !== SERVICE.destination || !before) return;
      // Copied and cleared before emitting, so that a listener already finds the old numbers gone.
      const gone = [...this.#shown.values()];
      this.#shown.clear();
      for (const events of gone) events.emit('close');
    });
    return { bus, readsMarkup: Array.isArray(capabilities) && capabilities.includes('body-markup') };
  }
}
