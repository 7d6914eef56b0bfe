import type { BridgePort } from '../platform/page';

/** What the host puts into the script of one load. */
export interface PortSettings {
  /** Global function by which the browser carries text to the host. Only this script ever sees it. */
  binding: string;
  /** Global function that takes the host's messages. */
  receiver: string;
  title: string;
  /** The shell draws its own menu at a right click. */
  hasOwnMenu: boolean;
}

interface ContextMenuFacts {
  x: number;
  y: number;
  isEditable: boolean;
  selectionText: string;
}

export type PageReport =
  | { kind: 'message'; channel: string; values: unknown[] }
  | { kind: 'request'; id: number; channel: string; values: unknown[] }
  /** The window was resized, covered, minimised, or won or lost the focus. */
  | { kind: 'window'; isFocused: boolean }
  /** The page is about to go. By an agreement of the shell its own unload handling decides; 0 is none. */
  | { kind: 'unload'; agreement: number }
  | { kind: 'navigate'; url: string }
  | { kind: 'close' }
  | { kind: 'painted' }
  | { kind: 'playing' }
  | { kind: 'menu'; facts: ContextMenuFacts }
  | { kind: 'bridge-failed'; message: string };

export type HostMessage =
  | { kind: 'message'; channel: string; values: unknown[] }
  | { kind: 'answer'; id: number; value: unknown }
  | { kind: 'failure'; id: number; message: string }
  /** A piece of many bytes, ahead of the answer that holds them. */
  | { kind: 'piece'; key: number; size: number; offset: number; bytes: Uint8Array }
  /** The shell agrees to the unload that comes next; 0 takes that back. */
  | { kind: 'leave'; agreement: number };

export interface Wire {
  encode(value: unknown): string;
  decode(text: string, takeApart?: (key: unknown) => Uint8Array | undefined): unknown;
}

/**
 * Runs in the page before its own scripts, in every frame. Its text alone gets there: it may use nothing from outside
 * itself. `runBridge` is the shell's bridge script.
 */
export function installPagePort(
  settings: PortSettings,
  wire: Wire,
  startData: unknown,
  runBridge: (port: BridgePort) => void,
): void {
  const world = globalThis as unknown as Record<string, unknown>;
  const post = world[settings.binding] as ((text: string) => void) | undefined;
  delete world[settings.binding];
  if (!post || window !== window.top) return;

  const report = (value: PageReport) => post(wire.encode(value));
  const listeners = new Map<string, Set<{ run: (...values: unknown[]) => void }>>();
  const pending = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  // Answers to the page before this one may still come, and would fit the same numbers.
  let lastId = Math.random();

  const port: BridgePort = {
    startData,
    send: (channel, ...values) => report({ kind: 'message', channel, values }),
    request: (channel, ...values) =>
      new Promise((resolve, reject) => {
        lastId += 1;
        pending.set(lastId, { resolve, reject });
        report({ kind: 'request', id: lastId, channel, values });
      }),
    on: (channel, listener) => {
      const entry = { run: listener };
      const entries = listeners.get(channel) ?? new Set();
      listeners.set(channel, entries.add(entry));
      return () => entries.delete(entry);
    },
  };

  const gathered = new Map<unknown, Uint8Array>();
  const takeGathered = (key: unknown) => {
    const bytes = gathered.get(key);
    gathered.delete(key);
    return bytes;
  };
  const receive = (text: string) => {
    const message = wire.decode(text, takeGathered) as HostMessage;
    if (message.kind === 'piece') {
      const whole = gathered.get(message.key) ?? new Uint8Array(message.size);
      whole.set(message.bytes, message.offset);
      gathered.set(message.key, whole);
      return;
    }
    if (message.kind === 'message') {
      // One failing listener must not keep the message from the others.
      for (const { run } of listeners.get(message.channel) ?? [])
        queueMicrotask(() => {
          run(...message.values);
        });
      return;
    }
    if (message.kind === 'leave') {
      agreement = message.agreement;
      return;
    }
    const request = pending.get(message.id);
    pending.delete(message.id);
    if (message.kind === 'answer') request?.resolve(message.value);
    else request?.reject(new Error(message.message));
  };
  Object.defineProperty(world, settings.receiver, { value: receive });

  const reportWindow = () => setTimeout(() => report({ kind: 'window', isFocused: document.hasFocus() }));
  for (const event of ['focus', 'blur', 'resize']) window.addEventListener(event, reportWindow);
  document.addEventListener('visibilitychange', reportWindow);
  document.addEventListener('playing', () => report({ kind: 'playing' }), true);
  document.addEventListener('DOMContentLoaded', () => {
    document.title = settings.title;
    requestAnimationFrame(() =>
      setTimeout(() => {
        report({ kind: 'painted' });
        reportWindow();
      }),
    );
  });

  // Whoever closes the window or reloads the page asks the page before anybody else, and a page that is asked begins to
  // clean up. So its own unload handling hears nothing until the shell has agreed.
  let agreement = 0;
  const askShellFirst = (event: BeforeUnloadEvent) => {
    report({ kind: 'unload', agreement });
    if (agreement === 0) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
    agreement = 0;
  };
  window.addEventListener('beforeunload', askShellFirst, true);

  // The browser heeds it only until the page has been somewhere else.
  window.close = () => report({ kind: 'close' });

  // The browser captures no screen by its id, only what the user picks in its own list.
  const { mediaDevices } = navigator;
  const getUserMedia = mediaDevices?.getUserMedia.bind(mediaDevices);
  if (getUserMedia)
    mediaDevices.getUserMedia = (constraints) => {
      const mandatoryOf = (part: unknown) =>
        (part as { mandatory?: Record<string, unknown> } | undefined)?.mandatory ?? {};
      const { chromeMediaSource, chromeMediaSourceId, maxWidth, maxHeight } = mandatoryOf(constraints?.video);
      if (chromeMediaSource !== 'desktop') return getUserMedia(constraints);
      const video = {
        displaySurface: chromeMediaSourceId === 'window' ? 'window' : 'monitor',
        ...(typeof maxWidth === 'number' && { width: { max: maxWidth } }),
        ...(typeof maxHeight === 'number' && { height: { max: maxHeight } }),
      };
      const audio = mandatoryOf(constraints?.audio).chromeMediaSource === 'desktop';
      const options = { video, audio, selfBrowserSurface: 'exclude' };
      return mediaDevices.getDisplayMedia(options);
    };

  // What the page leaves alone would reach the browser: new windows, history, printing, its menu, a dropped file.
  const browserKeys =
    /^(Control\+(Shift\+)?[dhjnoprstu]|Control\+Shift\+(w|delete)|Alt\+arrow(left|right)|f[17]|.*(f5|browserrefresh))$/i;
  window.addEventListener('keydown', (event) => {
    // The browser knows letters by this code: it is that of a Latin one also where the key writes Russian or Greek.
    const letter = String.fromCharCode(event.keyCode);
    const key = /[A-Z]/.test(letter) ? letter : event.key;
    const modifiers = [event.ctrlKey && 'Control', event.altKey && 'Alt', event.shiftKey && 'Shift'].filter(Boolean);
    if (browserKeys.test([...modifiers, key].join('+'))) event.preventDefault();
  });
  for (const event of ['dragover', 'drop'] as const)
    window.addEventListener(event, (drag) => {
      if (drag.defaultPrevented) return;
      drag.preventDefault();
      if (drag.dataTransfer) drag.dataTransfer.dropEffect = 'none';
    });
  const findLink = (event: Event) => event.composedPath().find((node) => node instanceof HTMLAnchorElement);
  // At a click of the middle button, or with a key held, the browser opens a link in a window of its own.
  for (const type of ['click', 'auxclick'] as const)
    window.addEventListener(
      type,
      (event) => {
        const isPlain = event.button === 0 && !event.ctrlKey && !event.shiftKey && !event.altKey && !event.metaKey;
        const link = findLink(event);
        if (isPlain || event.button > 1 || !link?.href) return;
        event.preventDefault();
        event.stopImmediatePropagation();
        link.click();
      },
      true,
    );
  // A link that leads out of the client is no reason to close the page down: the shell hears of it first.
  window.addEventListener('click', (event) => {
    const link = findLink(event);
    if (event.defaultPrevented || !link?.href || link.target || link.hasAttribute('download')) return;
    // A link without an address leads to the page itself, and would load it anew.
    if (link.href === location.href.replace(/#.*/s, '')) event.preventDefault();
    if (link.origin === location.origin || link.protocol === 'blob:') return;
    event.preventDefault();
    report({ kind: 'navigate', url: link.href });
  });
  if (settings.hasOwnMenu)
    window.addEventListener('contextmenu', (event) => {
      if (event.defaultPrevented) return;
      event.preventDefault();
      const target = event.composedPath()[0];
      const isEditable = target instanceof Element && target.matches(':read-write');
      // The browser copies no password.
      const selectionText = document.activeElement?.matches('[type="password"]') ? '' : String(getSelection());
      report({ kind: 'menu', facts: { x: event.clientX, y: event.clientY, isEditable, selectionText } });
    });

  try {
    runBridge(port);
  } catch (error) {
    report({ kind: 'bridge-failed', message: String(error) });
  }
}
