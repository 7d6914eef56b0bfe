import type { MenuItem } from '../platform/menu';

export interface DrawnItem {
  /** "-" draws a line. */
  label: string;
  isEnabled: boolean;
}

/** The entries of a page's menu as they are drawn. Only one level: the page's menu has no more. */
export function toDrawnItems(menu: MenuItem[]): DrawnItem[] {
  return menu.map(({ type, label = '', enabled = true }) =>
    type === 'separator' ? { label: '-', isEnabled: false } : { label, isEnabled: enabled },
  );
}

/**
 * Draws the menu over the page, where the page's own styles and scripts don't reach it, and resolves with the index of
 * the chosen entry, or -1. Runs inside the page: its text alone gets there.
 */
export function drawPageMenu(items: DrawnItem[], x: number, y: number): Promise<number> {
  return new Promise((resolve) => {
    const before = document.activeElement;
    const host = document.createElement('div');
    host.popover = 'manual';
    host.style.cssText = 'all:initial;position:fixed;margin:0;border:0;padding:0;background:none;inset:auto';
    const root = host.attachShadow({ mode: 'closed' });
    const style = new CSSStyleSheet(); // not a style element, which the page's own policy may refuse
    style.replaceSync(`
      [role=menu] { font: 13px system-ui, sans-serif; color-scheme: light dark; color: CanvasText; background: Canvas;
        border: 1px solid GrayText; border-radius: 6px; padding: 4px 0; min-width: 160px; outline: none;
        box-shadow: 0 4px 16px rgb(0 0 0 / 30%); cursor: default; user-select: none; }
      [role=menuitem] { padding: 5px 20px; outline: none; }
      [role=menuitem]:not([aria-disabled]):is(:hover, :focus) { background: Highlight; color: HighlightText; }
      [aria-disabled] { color: GrayText; }
      hr { border: 0; border-top: 1px solid GrayText; margin: 4px 0; opacity: 0.5; }`);
    root.adoptedStyleSheets = [style];
    const menu = document.createElement('div');
    menu.setAttribute('role', 'menu');
    menu.tabIndex = -1;

    const life = new AbortController();
    const options = { capture: true, passive: false, signal: life.signal };
    const choose = (index: number) => {
      if (before instanceof HTMLElement) before.focus({ preventScroll: true });
      host.remove();
      life.abort();
      resolve(index);
    };
    const closing = ['pointerdown', 'blur', 'resize', 'wheel'];
    const others = ['mousedown', 'auxclick', 'contextmenu', 'focus', 'focusin', 'focusout'];
    // As with a menu of the browser's own, the page hears neither of a press here, which it would take for one beside its open
    // form, nor that its field lacks the focus meanwhile. It does hear where the press ends that has opened the menu.
    const guard = (event: Event) => {
      if (event.target === host || (event as FocusEvent).relatedTarget === host) {
        event.preventDefault();
        event.stopImmediatePropagation();
      } else if (closing.includes(event.type)) choose(-1);
    };
    const entries: HTMLElement[] = [];
    const steer = (event: KeyboardEvent) => {
      event.preventDefault();
      event.stopImmediatePropagation();
      const at = entries.indexOf(root.activeElement as HTMLElement);
      if (event.key === 'Escape' || event.key === 'Tab') choose(-1);
      else if (event.key === 'ArrowDown') entries[(at + 1) % entries.length]?.focus();
      else if (event.key === 'ArrowUp') entries.at(at < 0 ? -1 : at - 1)?.focus();
      else if (event.key === 'Home') entries[0]?.focus();
      else if (event.key === 'End') entries.at(-1)?.focus();
      else if (event.key === 'Enter' || event.key === ' ') entries[at]?.click();
    };

    items.forEach(({ label, isEnabled }, index) => {
      if (label === '-') {
        menu.append(document.createElement('hr'));
        return;
      }
      const entry = document.createElement('div');
      entry.setAttribute('role', 'menuitem');
      entry.textContent = label;
      menu.append(entry);
      if (isEnabled) {
        entry.tabIndex = -1;
        entry.addEventListener('click', () => choose(index));
        entries.push(entry);
      } else entry.setAttribute('aria-disabled', 'true');
    });
    root.append(menu);
    (document.fullscreenElement ?? document.body).append(host);
    host.showPopover();
    const { width, height } = menu.getBoundingClientRect();
    host.style.left = `${Math.max(0, Math.min(x, innerWidth - width))}px`;
    host.style.top = `${Math.max(0, Math.min(y, innerHeight - height))}px`;
    for (const type of [...closing, ...others]) window.addEventListener(type, guard, options);
    window.addEventListener('keydown', steer, options);
    menu.focus({ preventScroll: true });
  });
}
