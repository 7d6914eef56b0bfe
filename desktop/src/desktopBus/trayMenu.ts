/*
 * Turns menu items into the numbered tree that a panel reads over the bus, and leads its clicks
 * back to the items. `set` replaces tree and lookup table together and raises the revision. The
 * object from `describe` answers from that current state at each call, so it is published once and
 * stays valid for later menus.
 */
import type { MenuItem } from '../platform/menu';
import type { DesktopBus, PublishedObject } from './bus';

/** Number, properties and entries below, each of these a variant of the same shape. */
type Layout = [id: number, properties: Record<string, unknown>, children: unknown[]];

/**
 * A D-Bus signature can't contain itself, so the entries below are a list of variants, each
 * holding this same structure.
 */
const LAYOUT = '(ia{sv}av)';

interface Entry {
  id: number;
  item: MenuItem;
  children: Entry[];
}

/** A menu as the desktop reads it: the desktop draws it and says what was chosen. */
export class TrayMenu {
  #entries = new Map<number, Entry>();
  #root: Entry = { id: 0, item: {}, children: [] };
  #revision = 1;
  /**
   * Never starts over: if one menu used 1 to 5, the next begins with 6.
   */
  #lastId = 0;

  constructor(private readonly variant: DesktopBus['variant']) {}

  /** Gives the number of the new layout. */
  set(menu: MenuItem[]): number {
    // The old numbers die with their entries: a click on a menu that has just been replaced must not hit another one.
    this.#entries = new Map();
    this.#root = { id: 0, item: {}, children: menu.map((item) => this.#number(item)) };
    // The root is number 0 and has no item of its own; a panel names it to get the whole menu.
    this.#entries.set(0, this.#root);
    this.#revision += 1;
    return this.#revision;
  }

  describe(path: string): PublishedObject {
    return {
      path,
      interface: 'com.canonical.dbusmenu',
      properties: {
        Version: { signature: 'u', read: () => 3 },
        Status: { signature: 's', read: () => 'normal' },
        TextDirection: { signature: 's', read: () => 'ltr' },
        IconThemePath: { signature: 'as', read: () => [] },
      },
      methods: {
        GetLayout: {
          takes: 'iias',
          gives: `u${LAYOUT}`,
          run: (parent: number, depth: number) => [
            this.#revision,
            this.#layout(this.#entries.get(parent) ?? this.#root, depth),
          ],
        },
        GetGroupProperties: {
          takes: 'aias',
          gives: 'a(ia{sv})',
          // An empty list asks for all entries, the root included. Unknown numbers are left out of
          // the answer.
          run: (ids: number[]) =>
            (ids.length > 0 ? ids : [...this.#entries.keys()]).flatMap((id) => {
              const entry = this.#entries.get(id);
              return entry ? [[id, this.#properties(entry)]] : [];
            }),
        },
        GetProperty: {
          takes: 'is',
          gives: 'v',
          run: (id: number, name: string) => {
            const entry = this.#entries.get(id);
            // The signature demands a variant even where entry or property is missing, hence the
            // empty text.
            return (entry && this.#properties(entry)[name]) ?? this.variant('s', '');
          },
        },
        Event: { takes: 'isvu', run: (id: number, type: string) => this.#click(id, type) },
        EventGroup: {
          takes: 'a(isvu)',
          gives: 'ai',
          run: (events: [number, string][]) => {
            // Collected before any click runs: a listener may call `set`, after which numbers that
            // were valid on arrival would look unknown.
            const unknown = events.map(([id]) => id).filter((id) => !this.#entries.has(id));
            for (const [id, type] of events) this.#click(id, type);
            return unknown;
          },
        },
        AboutToShow: { takes: 'i', gives: 'b', run: () => false },
        AboutToShowGroup: { takes: 'ai', gives: 'aiai', run: () => [[], []] },
      },
      signals: { LayoutUpdated: 'ui', ItemsPropertiesUpdated: 'a(ia{sv})a(ias)' },
    };
  }

  #number(item: MenuItem): Entry {
    this.#lastId += 1;
    const entry: Entry = { id: this.#lastId, item, children: [] };
    // A parent gets its number before its children: a first entry with two below it takes 1, 2 and
    // 3, its neighbour 4.
    this.#entries.set(entry.id, entry);
    entry.children = (item.submenu ?? []).map((child) => this.#number(child));
    return entry;
  }

  #layout(entry: Entry, depth: number): Layout {
    // A depth of 1 gives the direct children with empty lists of their own. From -1 the count
    // moves away from 0, so the whole tree is given.
    const children = depth === 0 ? [] : entry.children.map((child) => this.#layout(child, depth - 1));
    return [entry.id, this.#properties(entry), children.map((child) => this.variant(LAYOUT, child))];
  }

  #properties({ item, children }: Entry): Record<string, unknown> {
    const { variant } = this;
    // A separator has neither label nor state, so it leaves early.
    if (item.type === 'separator') return { type: variant('s', 'separator') };
    const isToggle = item.type === 'checkbox' || item.type === 'radio';
    return {
      // An underscore would mark the letter after it as a shortcut.
      label: variant('s', (item.label ?? '').replaceAll('_', '__')),
      enabled: variant('b', item.enabled ?? true),
      ...(children.length > 0 && { 'children-display': variant('s', 'submenu') }),
      ...(isToggle && {
        'toggle-type': variant('s', item.type === 'radio' ? 'radio' : 'checkmark'),
        'toggle-state': variant('i', item.checked ? 1 : 0),
      }),
    };
  }

  #click(id: number, type: string): void {
    const item = this.#entries.get(id)?.item;
    // Panels report other events here too. A missing `enabled` counts as enabled, as in
    // `#properties`.
    if (type !== 'clicked' || !item || item.enabled === false) return;
    // This is the state after the click: true for a radio item or an unticked checkbox, false
    // otherwise. The item itself isn't changed, so the tick moves only with a new `set`.
    const checked = item.type === 'radio' || (item.type === 'checkbox' && !item.checked);
    item.click?.({ checked });
  }
}
