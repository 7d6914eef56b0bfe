import type { BridgePort } from '@pelora/desktop';
import { PAGE_ANSWERS_CLOSING, SESSION_CLEANUP_COMPLETE, type ShellEvents, UNLOAD_AGREED } from '@pelora/shell-bridge';

type Listener = EventListenerOrEventListenerObject;
type Page = Pick<Window, 'location' | 'addEventListener' | 'removeEventListener'>;

/**
 * A browser that is to close a window asks the page before anybody else, and a page that is asked to go ends its calls.
 * But once the page answers the shell's own question, that one comes first: until the shell has agreed, the page's unload
 * handling waits and the page stays. Returns the port for all that the page sends.
 */
export function guardUnload(port: BridgePort, page: Page): BridgePort {
  let isAgreed = true;
  let isHeld = false;
  const channel: keyof ShellEvents = UNLOAD_AGREED;
  port.on(channel, (cause) => {
    isAgreed = true;
    // The reload that was asked for has been refused meanwhile.
    if (isHeld && cause === 'reload') page.location.reload();
    isHeld = false;
  });

  const guards = new WeakMap<Listener, Listener>();
  function guard(listener: Listener): Listener {
    const guarded = (event: Event) => {
      if (!isAgreed) {
        isHeld = true;
        event.preventDefault();
      } else if (typeof listener === 'function') listener(event);
      else listener.handleEvent(event);
    };
    guards.set(listener, guarded);
    return guarded;
  }

  const add = page.addEventListener.bind(page);
  const remove = page.removeEventListener.bind(page);
  page.addEventListener = (type: string, listener: Listener, options?: boolean | AddEventListenerOptions) =>
    add(type, type === 'beforeunload' ? (guards.get(listener) ?? guard(listener)) : listener, options);
  // The platform has listeners of its own, from before.
  page.removeEventListener = (type: string, listener: Listener, options?: boolean | EventListenerOptions) =>
    remove(type, type === 'beforeunload' ? (guards.get(listener) ?? listener) : listener, options);

  return {
    ...port,
    send(name, ...values) {
      if (name === PAGE_ANSWERS_CLOSING) isAgreed = false;
      // The browser takes no order to close a page that it is still asking, and a quick clean-up ends before that.
      if (name === SESSION_CLEANUP_COMPLETE) setTimeout(() => port.send(name, ...values));
      else port.send(name, ...values);
    },
  };
}
