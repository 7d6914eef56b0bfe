import { repeatCalls } from '@pelora/async';
import type { XClient, XDisplay, XEvent } from 'x11';

import { Emitter } from '../emitter';
import { type Display, getCommonRoom } from '../platform/services';
import type { Bounds } from '../platform/window';

/** What the browser's own window can't do through the debugging protocol. */
export interface NativeWindow {
  /** Off the screen and the taskbar. Its page runs on. */
  hide(): void;
  /**
   * Resolves once the window is on the screen, and can have the focus, or is hidden again. A hidden one has these bounds
   * again, or fills the screen as before and has them for later.
   */
  show(bounds: Bounds): Promise<void>;
  setAlwaysOnTop(isAlwaysOnTop: boolean): void;
  /** Lets nothing of the window be seen, where the desktop can do that. It keeps its place and the focus. */
  setTransparent(isTransparent: boolean): void;
  /** Whether it has the focus, whatever its page believes. Undefined where no window manager tells. */
  isActive(): boolean | undefined;
  isMinimized(): boolean;
  /**
   * Resolves with whether it is maximised or in full screen. One that is only as high as the screen, beside another, has
   * bounds of its own.
   */
  fillsScreen(): Promise<boolean>;
  /** Lets one that is hidden, or will be before it has left, come back without it. */
  leaveFullScreen(): void;
  /** Gives it the focus as the user's own wish, which window managers grant, on another virtual desktop too. */
  activate(): void;
  /** Whether the window manager can put it above the others without giving it the focus. It may be replaced by another. */
  canRaise(): boolean;
  raise(): void;
  /** The user or the window manager moved or resized it, or it got or lost the focus. */
  onChange(listener: () => void): void;
  /** It was minimised or maximised, say, or came back from there. The browser may hear of it a moment later. */
  onStateChange(listener: () => void): void;
}

export interface WindowServer {
  /** Those of the moment, the primary one first. */
  readonly displays: Display[];
  /** Resolves with the first window that the process makes, before it comes to the screen. */
  awaitWindow(processId: number, minimum: { width: number; height: number }): Promise<NativeWindow>;
  close(): void;
}

const ANY_TYPE = 0;
const REPLACE = 0;
/** Who asks for the focus or a place above others: a program by itself, 1, or the user by way of a panel, say. */
const FOR_THE_USER = 2;
/** In ms, until the notice of a caller is on the screen. */
const TIME_FOR_NOTICE = 2000;
/** Half a second in all. */
const TRIES_TO_LET_GO = { callLimit: 50, delay: 10 };
/** What the window manager's title bar takes at most. */
const TITLE_BAR_HEIGHT = 40;
/** The browser also makes tiny windows that it never shows. */
const SMALLEST_WINDOW = 100;
/** In the size hints: that position, smallest size and gravity hold, and where the last two stand. */
const ALL_HOLD = (1 << 2) | (1 << 4) | (1 << 9);
const MINIMUM_OFFSET = 20;
const GRAVITY_OFFSET = 68;
/** The position is that of the page, not of the frame around it. */
const STATIC_GRAVITY = 10;

/** Undefined when no X server answers: then windows can't be hidden, nor displays be told apart. */
export async function connectToWindowServer(warn: (text: string) => void): Promise<WindowServer | undefined> {
  const { default: x11 } = await import('x11');
  const display = await new Promise<XDisplay | undefined>((resolve) => {
    x11.createClient({ shm: false, disableBigRequests: true }, (error, result) => {
      if (error) warn(`No X server: ${error.message}`);
      resolve(error ? undefined : result);
    });
  });
  const root = display?.screen[0];
  if (!display || !root) return undefined;
  const X = display.client;
  const rootWindow = root.root;
  // Windows come and go while they are being asked about; that is no fault.
  X.on('error', () => {});
  const events = new Emitter<{ [name: string]: [XEvent] }>();
  X.on('event', (event) => events.emit(event.name ?? '', event));
  const { StructureNotify, SubstructureNotify, SubstructureRedirect, PropertyChange } = x11.eventMask;

  // Heard from here on, so that no change is missed.
  X.ChangeWindowAttributes(rootWindow, { eventMask: PropertyChange });
  let screens: Bounds[] = [];
  let workArea: number[] = [];
  let activeWindow: number | undefined;
  let supported: number[] = [];
  let attention: NodeJS.Timeout | undefined;
  let scale = 1;

  // Asked all at once, since the first window waits for the answers.
  const atom = (name: string) => intern(X, name);
  const [
    processAtom,
    stateAtom,
    aboveAtom,
    attentionAtom,
    opacityAtom,
    userTimeAtom,
    restackAtom,
    managedAtom,
    minimizedAtom,
    fillingAtoms,
    activeAtom,
  ] = await Promise.all([
    atom('_NET_WM_PID'),
    atom('_NET_WM_STATE'),
    atom('_NET_WM_STATE_ABOVE'),
    atom('_NET_WM_STATE_DEMANDS_ATTENTION'),
    atom('_NET_WM_WINDOW_OPACITY'),
    atom('_NET_WM_USER_TIME'),
    atom('_NET_RESTACK_WINDOW'),
    atom('WM_STATE'),
    atom('_NET_WM_STATE_HIDDEN'),
    Promise.all(['MAXIMIZED_VERT', 'MAXIMIZED_HORZ', 'FULLSCREEN'].map((name) => atom(`_NET_WM_STATE_${name}`))),
    follow('_NET_ACTIVE_WINDOW', (data) => {
      const [window] = readCardinals(data);
      const before = activeWindow;
      activeWindow = window;
      for (const wid of [before, window]) if (wid) events.emit('FocusChange', { wid });
    }),
    // Some desktops name it only once their panel stands. It changes with the displays, too.
    follow('_NET_WORKAREA', async (data) => {
      screens = await queryScreens(X);
      workArea = readCardinals(data);
      events.emit('DisplayChange', { wid: rootWindow });
    }),
    follow('_NET_SUPPORTED', (data) => {
      supported = readCardinals(data);
    }),
    // The browser, too, heeds a change at once.
    follow('RESOURCE_MANAGER', (data) => {
      scale = readScale(data.toString('latin1'));
    }),
  ]);
  const [, wideAtom = 0, fullScreenAtom = 0] = fillingAtoms;
  const whole = { x: 0, y: 0, width: root.pixel_width, height: root.pixel_height };
  const readDisplays = () => describeDisplays(screens.length > 0 ? screens : [whole], workArea, scale);

  return {
    get displays() {
      return readDisplays();
    },

    async awaitWindow(processId, minimum) {
      const window = await new Promise<number>((resolve) => {
        const examine = (wid: number) =>
          void getProperty(X, wid, processAtom).then((data) => {
            if (readCardinals(data)[0] === processId) resolve(wid);
          });
        events.on('CreateNotify', ({ wid, overrideRedirect, width = 0 }) => {
          if (overrideRedirect || width < SMALLEST_WINDOW) return;
          X.ChangeWindowAttributes(wid, { eventMask: StructureNotify | PropertyChange });
          examine(wid); // it may have been quicker than we
        });
        events.on('PropertyNotify', ({ wid, atom }) => {
          if (atom === processAtom) examine(wid);
        });
        X.ChangeWindowAttributes(rootWindow, { eventMask: SubstructureNotify | PropertyChange });
      });
      // The coming and going of other windows is of no more interest.
      X.ChangeWindowAttributes(rootWindow, { eventMask: PropertyChange });
      events.on('PropertyNotify', ({ wid, atom }) => {
        if (wid === window && atom === X.atoms.WM_NORMAL_HINTS) void keepHints(window, minimum);
      });
      events.on('DisplayChange', () => void keepHints(window, minimum));
      void keepHints(window, minimum);
      return control(window);
    },

    close() {
      clearTimeout(attention);
      X.terminate();
    },
  };

  /** Reads a property of the whole desktop now and after each change. Gives its name's number. */
  async function follow(name: string, onRead: (data: Buffer) => unknown): Promise<number> {
    const property = await intern(X, name);
    const read = async () => onRead(await getProperty(X, rootWindow, property));
    events.on('PropertyNotify', ({ wid, atom }) => {
      if (wid === rootWindow && atom === property) void read();
    });
    await read();
    return property;
  }

  function control(window: number): NativeWindow {
    /** Not on the screen yet, and not to come there by itself. */
    let isHeldBack = false;
    let hasAppeared = false;
    /** Ends the wait of whoever shows the window. Undefined while it is to be hidden. */
    let endWait: (() => void) | undefined = () => {};
    events.on('MapNotify', ({ wid }) => {
      if (wid !== window) return;
      hasAppeared = true;
      if (endWait) endWait();
      else unmap();
    });
    /** What the window manager says of the window. It forgets a hidden one, which is to come back as large as it was. */
    let states: number[] = [];
    let isForgotten = false;
    const readStates = async () => {
      const data = await getProperty(X, window, stateAtom);
      if (!isForgotten) states = readCardinals(data);
    };
    events.on('PropertyNotify', ({ wid, atom }) => {
      if (wid === window && atom === stateAtom) void readStates().then(() => events.emit('StateChange', { wid }));
    });
    events.on('FocusChange', ({ wid }) => {
      if (wid === window) clearTimeout(attention); // the user has seen it
    });
    const release = () => {
      isHeldBack = false;
      X.ChangeWindowAttributes(window, { overrideRedirect: 0 });
    };
    const unmap = () => {
      isForgotten = true;
      states = fillingAtoms.filter((state) => states.includes(state));
      X.UnmapWindow(window);
      // So it takes no focus when it returns, unless it is given.
      X.ChangeProperty(REPLACE, window, userTimeAtom, X.atoms.CARDINAL ?? 0, 32, Buffer.alloc(4));
      if (isHeldBack) release();
      // Tells the window manager to forget the window; without it some keep it in the taskbar.
      const event = { name: 'UnmapNotify', event: rootWindow, wid: window, fromConfigure: false };
      X.SendEvent(rootWindow, 0, SubstructureNotify | SubstructureRedirect, event);
    };
    /** Only the window manager does it. */
    const ask = (message: number, data: number[]) => {
      const event = { name: 'ClientMessage', wid: window, format: 32, message_type: message, data };
      X.SendEvent(rootWindow, 0, SubstructureNotify | SubstructureRedirect, event);
    };
    /** The browser isn't asked: it takes the focus to resize a window that fills the screen. */
    const comeBack = async (bounds: Bounds) => {
      const ownWait = endWait;
      // A window manager loses what it is asked for while it still lets go of the window.
      await repeatCalls(() => getProperty(X, window, managedAtom), {
        ...TRIES_TO_LET_GO,
        isFinalResult: (state) => !readCardinals(state)[0],
      }).catch(() => {});
      if (endWait !== ownWait) return; // hidden meanwhile, and maybe shown anew
      isForgotten = false;
      const pixels = toPixels(bounds, scale);
      const place = () => X.ConfigureWindow(window, pixels);
      place();
      X.MapWindow(window);
      // Else some let a new window fill the screen that is nearly as large.
      place();
      const [first, second = 0, third] = states; // height and width are maximised together
      if (first) ask(stateAtom, [1, first, second, 1, 0]);
      if (third) ask(stateAtom, [1, third, 0, 1, 0]);
    };
    return {
      hide() {
        endWait?.();
        endWait = undefined;
        if (hasAppeared) {
          unmap();
          return;
        }
        // The browser will show it, but no window manager then takes it up, into the taskbar say.
        isHeldBack = true;
        X.ChangeWindowAttributes(window, { overrideRedirect: 1 });
      },
      show: (bounds) =>
        new Promise((resolve) => {
          endWait = resolve;
          if (isHeldBack) release();
          else void comeBack(bounds);
        }),
      isActive: () => (activeWindow === undefined ? undefined : activeWindow === window),
      isMinimized: () => states.includes(minimizedAtom),
      async fillsScreen() {
        await readStates();
        return states.includes(wideAtom) || states.includes(fullScreenAtom);
      },
      leaveFullScreen() {
        states = states.filter((state) => state !== fullScreenAtom);
      },
      activate: () => ask(activeAtom, [FOR_THE_USER, 0, 0, 0, 0]),
      canRaise: () => supported.includes(restackAtom),
      raise() {
        ask(restackAtom, [FOR_THE_USER, 0, 0, 0, 0]);
        // It may be on another virtual desktop. Some desktops say so in a notice, which would keep the caller's away.
        clearTimeout(attention);
        attention = setTimeout(() => {
          ask(stateAtom, [1, attentionAtom, 0, 1, 0]);
        }, TIME_FOR_NOTICE).unref();
      },
      onChange(listener) {
        for (const name of ['ConfigureNotify', 'FocusChange'])
          events.on(name, ({ wid }) => {
            if (wid === window) listener();
          });
      },
      onStateChange: (listener) =>
        void events.on('StateChange', ({ wid }) => {
          if (wid === window) listener();
        }),
      setTransparent(isTransparent) {
        if (isTransparent) X.ChangeProperty(REPLACE, window, opacityAtom, X.atoms.CARDINAL ?? 0, 32, Buffer.alloc(4));
        else X.DeleteProperty(window, opacityAtom);
      },
      setAlwaysOnTop: (isAlwaysOnTop) => ask(stateAtom, [isAlwaysOnTop ? 1 : 0, aboveAtom, 0, 1, 0]),
    };
  }

  /**
   * The browser sets the window's hints anew now and then, with a smallest size of its own. What it sets while we change
   * them is lost. So ours say all that counts: else the window manager now and then chooses a place of its own.
   */
  async function keepHints(window: number, minimum: { width: number; height: number }): Promise<void> {
    const { WM_NORMAL_HINTS: hintsAtom = 0, WM_SIZE_HINTS: hintsType = 0 } = X.atoms;
    const hints = await getProperty(X, window, hintsAtom);
    if (hints.length < GRAVITY_OFFSET + 4) return;
    const room = getCommonRoom(readDisplays());
    const wanted = Buffer.from(hints);
    wanted.writeUInt32LE((hints.readUInt32LE(0) | ALL_HOLD) >>> 0, 0);
    wanted.writeInt32LE(Math.round(Math.min(minimum.width, room.width) * scale), MINIMUM_OFFSET);
    wanted.writeInt32LE(Math.round(Math.min(minimum.height, room.height) * scale), MINIMUM_OFFSET + 4);
    wanted.writeInt32LE(STATIC_GRAVITY, GRAVITY_OFFSET);
    if (!wanted.equals(hints)) X.ChangeProperty(REPLACE, window, hintsAtom, hintsType, 32, wanted);
  }
}

function intern(X: XClient, name: string): Promise<number> {
  return new Promise((resolve) => {
    X.InternAtom(false, name, (error, atom) => resolve(error ? 0 : atom));
  });
}

/** Empty when the window or its property is gone. */
function getProperty(X: XClient, window: number, name: number): Promise<Buffer> {
  return new Promise((resolve) => {
    X.GetProperty(0, window, name, ANY_TYPE, 0, 100_000, (error, property) => {
      resolve(error ? Buffer.alloc(0) : Buffer.from(property.data));
      return true;
    });
  });
}

function queryScreens(X: XClient): Promise<Bounds[]> {
  return new Promise((resolve) => {
    X.require('xinerama', (missing, xinerama) => {
      if (missing) resolve([]);
      else xinerama.QueryScreens((error, screens) => resolve(error ? [] : screens));
    });
  });
}

function readCardinals(data: Buffer): number[] {
  return Array.from({ length: data.length >> 2 }, (_, index) => data.readUInt32LE(index * 4));
}

/** The browser counts in units of 96 to the inch, the X server in pixels. */
function readScale(resources: string): number {
  const dpi = Number(/^Xft\.dpi:\s*([\d.]+)/m.exec(resources)?.[1]);
  return dpi >= 96 ? dpi / 96 : 1;
}

/** The browser counts each unit that a window touches. One that went beyond them would grow with each return. */
export function toPixels({ x, y, width, height }: Bounds, scale: number): Bounds {
  const [left, top] = [Math.ceil(x * scale), Math.ceil(y * scale)];
  return {
    x: left,
    y: top,
    width: Math.floor((x + width) * scale) - left,
    height: Math.floor((y + height) * scale) - top,
  };
}

/**
 * The desktop names one work area for all displays together; each one's own is what it shares with that, less the title
 * bar of a window: ours are measured without it. `workArea` is x, y, width and height, or empty where no window manager
 * runs.
 */
export function describeDisplays(screens: Bounds[], workArea: number[], scale: number): Display[] {
  const [areaX = 0, areaY = 0, areaWidth = Infinity, areaHeight = Infinity] = workArea;
  const scaled = ({ x, y, width, height }: Bounds): Bounds => ({
    x: Math.round(x / scale),
    y: Math.round(y / scale),
    width: Math.round(width / scale),
    height: Math.round(height / scale),
  });
  const titleBar = workArea.length > 0 ? TITLE_BAR_HEIGHT : 0;
  const belowTitleBar = (area: Bounds) => ({ ...area, y: area.y + titleBar, height: area.height - titleBar });
  return screens.map((screen) => {
    const x = Math.max(screen.x, areaX);
    const y = Math.max(screen.y, areaY);
    const width = Math.min(screen.x + screen.width, areaX + areaWidth) - x;
    const height = Math.min(screen.y + screen.height, areaY + areaHeight) - y;
    const isCut = width > 0 && height > 0;
    return { bounds: scaled(screen), workArea: belowTitleBar(scaled(isCut ? { x, y, width, height } : screen)) };
  });
}
