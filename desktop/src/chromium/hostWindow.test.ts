/*
 * Checks how the host's window behaves on a desktop, using an X server of its own where the test
 * itself plays the window manager. `beforeAll` starts the X server, the practice desktop and the
 * client, and opens a second X connection that records the windows that appear and the messages
 * that are sent. Tests write the properties that a window manager would write, then compare what
 * the window reports and what the host asks for. They share one window and both records, so tests
 * that show the window hide it again, and the last one ends the client. Where Xvfb or the practice
 * desktop is not available, the suite is skipped.
 */
import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { runAsyncCleanups } from '@pelora/async';
import { PNG } from 'pngjs';
import { afterAll, beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest';
import x11, { type XDisplay } from 'x11';

import { PracticeDesktop } from '../fake/practiceDesktop';
import type { ShellPlatform, ShellWindow } from '../platform';
import { runOnChromium } from './host';

/**
 * `error` is set if the program could not be started at all; the exit code of the help text
 * doesn't matter.
 */
const hasXServer = !spawnSync('Xvfb', ['-help'], { stdio: 'ignore' }).error;
const TITLE = 'The client 1.0';
/**
 * The map state of a window that is mapped together with all that it lies in.
 */
const IS_VIEWABLE = 2;

/** Whether the window with our title is on the screen, as the X server sees it. */
async function isOnScreen({ client: X, screen }: XDisplay): Promise<boolean> {
  // Asks for the direct children of the root. No window manager puts a frame around the client's
  // window here, so it is among them.
  const tree = await new Promise<number[]>((resolve) =>
    X.QueryTree(screen[0]?.root ?? 0, (_error, { children }) => resolve(children)),
  );
  // Windows may go while they are being asked about: `true` says that the error has been dealt with.
  const states = tree.map(async (window) => {
    // A window that has gone meanwhile gets an empty name, which never equals the title.
    const name = await new Promise<string>((resolve) => {
      X.GetProperty(0, window, X.atoms.WM_NAME ?? 0, 0, 0, 100, (error, property) => {
        resolve(error ? '' : property.data.toString());
        return true;
      });
    });
    const isViewable = await new Promise<boolean>((resolve) => {
      X.GetWindowAttributes(window, (error, attributes) => {
        resolve(!error && attributes.mapState === IS_VIEWABLE);
        return true;
      });
    });
    return name === TITLE && isViewable;
  });
  return (await Promise.all(states)).includes(true);
}

/** A busy machine takes its time. */
const eventually = (check: () => unknown) => vi.waitFor(check, { timeout: 20_000 });

describe.skipIf(!hasXServer || !PracticeDesktop.isPossible())('on a desktop', () => {
  /** What ends each thing that was started, newest first. */
  const ends: (() => unknown)[] = [];
  let desktop: PracticeDesktop;
  let display: XDisplay;
  let platform: ShellPlatform;
  let window: ShellWindow;
  let ended: Promise<number>;
  let folder: string;
  /** Windows that a window manager would have taken up. */
  const offered: number[] = [];
  /** What a window manager was asked for. */
  const wishes: (number | undefined)[] = [];
  // Also serves as a pause: the X server handles the requests of a connection in order, so the
  // reply shows that it has dealt with all that this connection sent before.
  const readAtom = (name: string) =>
    new Promise<number>((resolve) => display.client.InternAtom(false, name, (_error, atom) => resolve(atom)));
  /** What a window manager says of the whole desktop. */
  const tell = async (name: string, ...values: number[]) => {
    const { client: X, screen } = display;
    // X properties of format 32 consist of 32-bit values, so the numbers are laid out as such
    // before they become bytes.
    const data = Buffer.from(Uint32Array.from(values).buffer);
    X.ChangeProperty(0, screen[0]?.root ?? 0, await readAtom(name), X.atoms.CARDINAL ?? 0, 32, data);
  };

  beforeAll(async () => {
    folder = mkdtempSync(join(tmpdir(), 'host-'));
    // Registered first and therefore run last: browser, desktop and X server have ended before
    // their folder goes.
    ends.unshift(() => rmSync(folder, { recursive: true, maxRetries: 5 }));
    mkdirSync(join(folder, 'page'));
    writeFileSync(join(folder, 'page/index.html'), '<!doctype html><p>Hello');
    writeFileSync(join(folder, 'icon.png'), PNG.sync.write(new PNG({ width: 16, height: 16 })));

    // The server picks a free display number itself and writes it to its standard output, hence
    // the pipe. Positions and sizes in the tests are worked out from this screen of 1600 by 1000.
    const server = spawn(
      'Xvfb',
      ['-displayfd', '1', '-screen', '0', '1600x1000x24', '-nolisten', 'tcp', '-terminate'],
      {
        stdio: ['ignore', 'pipe', 'ignore'],
      },
    );
    // Listens before anything can stop the server, so that its exit isn't missed.
    const gone = once(server, 'exit');
    ends.unshift(() => {
      server.kill();
      return gone;
    });
    // Also tells that the server is ready. A line with 5 becomes the display ":5" below.
    const [number] = (await once(server.stdout, 'data')) as [Buffer];
    desktop = await PracticeDesktop.start();
    ends.unshift(() => desktop.stop());
    const environment = { ...desktop.environment, DISPLAY: `:${number.toString().trim()}` };
    for (const [name, value] of Object.entries(environment)) vi.stubEnv(name, value);
    // Leaves the X server as the one screen that the client can find.
    vi.stubEnv('WAYLAND_DISPLAY', undefined);
    // Everything that depends on the user's folders ends up in the temporary one; the download
    // test reads its file there.
    for (const name of ['HOME', 'XDG_CONFIG_HOME', 'XDG_RUNTIME_DIR']) vi.stubEnv(name, folder);
    ends.unshift(() => vi.unstubAllEnvs());
    display = await new Promise((resolve, reject) => {
      x11.createClient({ shm: false, disableBigRequests: true }, (error, result) =>
        error ? reject(error) : resolve(result),
      );
    });
    ends.unshift(() => display.client.terminate());
    // `offered` takes up ordinary windows, leaving out those that place themselves, such as menus.
    // Its first entry is the client's window, from which later tests take `wid`.
    display.client.on('event', ({ name, wid, overrideRedirect, message_type: wish }) => {
      if (name === 'MapNotify' && !overrideRedirect) offered.push(wid);
      if (name === 'ClientMessage') wishes.push(wish);
    });
    // Asks to be told, and not to decide: windows are mapped without the test's consent, as if no
    // window manager were running.
    const eventMask = x11.eventMask.SubstructureNotify;
    display.client.ChangeWindowAttributes(display.screen[0]?.root ?? 0, { eventMask });

    await new Promise<void>((resolve, reject) => {
      ended = runOnChromium(
        {
          name: 'Client',
          pages: { origin: 'https://client.pelora', folder: join(folder, 'page') },
          // Any warning before the first load fails the setup. Later ones have no effect, as the
          // promise has settled by then.
          warn: (text) => reject(new Error(text)),
        },
        (given) => {
          platform = given;
          const { application } = given;
          // These stand in for a real camera and microphone, and for the dialog in which a user
          // would pick what to capture.
          application.appendSwitch('use-fake-device-for-media-stream');
          application.appendSwitch('auto-select-desktop-capture-source', 'Entire');
          // Registered as soon as there is an application, so the browser is ended even if the
          // window or its page fails afterwards.
          ends.unshift(() => {
            application.exit(0);
            return ended;
          });
          application.on('all-windows-closed', () => application.quit());
          application
            .whenReady()
            .then(async () => {
              const size = { width: 900, height: 600 };
              window = given.createWindow({
                title: TITLE,
                ...size,
                minWidth: 900,
                minHeight: 600,
                startsHidden: true,
                page: {},
              });
              // More than a way to click: the host counts hidden windows as possible only while a
              // tray icon is shown, since nobody could bring the window back otherwise.
              given.createTray({ icon: join(folder, 'icon.png'), tooltip: TITLE }).on('click', () => {
                window.show();
                window.focus();
              });
              await window.page.load('https://client.pelora/');
              resolve();
            })
            .catch(reject);
        },
      );
      ended.catch(reject);
    });
  });

  afterAll(() => runAsyncCleanups(ends, 'Something was left behind'));

  test('a window that starts hidden comes from the tray, in the middle, and goes back there', async () => {
    await eventually(async () => expect(await isOnScreen(display)).toBe(false));
    expect(window.isVisible()).toBe(false);
    // `isOnScreen` knows just the present moment. The empty list adds that the window hasn't
    // flashed up since the start.
    expect(offered).toEqual([]);
    expect(await window.page.run(() => document.readyState, [])).toBe('complete');

    await desktop.clickTray();
    await eventually(async () => expect([await isOnScreen(display), window.isFocused()]).toEqual([true, true]));
    // The middle of the screen: (1600 - 900) / 2 = 350 and (1000 - 600) / 2 = 200.
    expect(window.getBounds()).toEqual({ x: 350, y: 200, width: 900, height: 600 });

    window.hide();
    await eventually(async () => expect(await isOnScreen(display)).toBe(false));
    expect([window.isVisible(), window.isFocused()]).toEqual([false, false]);
  });

  test('a window that is minimised while its page is busy is known to be', async () => {
    window.show();
    await eventually(async () => expect(await isOnScreen(display)).toBe(true));
    const server = createServer();
    await new Promise<void>((resolve) => void server.listen(0, '127.0.0.1', resolve));
    const asked = once(server, 'request') as Promise<[IncomingMessage, ServerResponse]>;
    const waitForAnswer = (url: string) => {
      const request = new XMLHttpRequest();
      // The third argument makes the request synchronous, so the page can run nothing else, and
      // report nothing, until the server answers.
      request.open('GET', url, false);
      try {
        request.send();
      } catch {} // it may not read the answer
    };
    const busy = window.page.run(waitForAnswer, [`http://127.0.0.1:${(server.address() as AddressInfo).port}`]);
    // Once the request is here the page is known to be stuck. The answer is kept back until the
    // end of the test.
    const [, answer] = await asked;

    const [wid = 0] = offered;
    const data = Buffer.alloc(4);
    data.writeUInt32LE(await readAtom('_NET_WM_STATE_HIDDEN'));
    const state = await readAtom('_NET_WM_STATE');
    // What a window manager writes when it minimises a window. As the page is busy, the host has
    // to learn of it from the X server.
    display.client.ChangeProperty(0, wid, state, display.client.atoms.ATOM ?? 0, 32, data);
    await eventually(() => expect(window.isMinimized()).toBe(true));
    display.client.DeleteProperty(wid, state);
    await eventually(() => expect(window.isMinimized()).toBe(false));

    // Sets the page free; `busy` could not settle before this.
    answer.end();
    await busy;
    server.close();
    window.hide();
    await eventually(async () => expect(await isOnScreen(display)).toBe(false));
  });

  test('a window manager knows better than the page who has the focus, and gives it to whom the user wants', async () => {
    const [wid = 0] = offered;
    window.show();
    await eventually(async () => expect(await isOnScreen(display)).toBe(true));
    // Any number but that of the client's window will do: it says that the focus is elsewhere.
    await tell('_NET_ACTIVE_WINDOW', wid + 1);
    window.focus();
    await eventually(async () => expect(await window.page.run(() => document.hasFocus(), [])).toBe(true));
    // The page believes that it has the focus, yet the window follows the property on the root.
    await eventually(() => expect(window.isFocused()).toBe(false));
    const wish = await readAtom('_NET_ACTIVE_WINDOW');
    // Without `isByUser` the host must not ask for the focus that another window has.
    expect(wishes).not.toContain(wish);
    window.focus({ isByUser: true });
    await eventually(() => expect(wishes).toContain(wish));
    await tell('_NET_ACTIVE_WINDOW', wid);
    await eventually(() => expect(window.isFocused()).toBe(true));
    // Takes the statement back, so that the next tests start without a window manager that names
    // an active window.
    display.client.DeleteProperty(display.screen[0]?.root ?? 0, wish);
    window.hide();
  });

  test('a window manager that can, even one that has come later, puts the window above the others without the focus', async () => {
    const [restack, activate] = [await readAtom('_NET_RESTACK_WINDOW'), await readAtom('_NET_ACTIVE_WINDOW')];
    // Nobody has announced support for restacking yet, so there is no way to raise the window
    // without the focus.
    expect(window.raise()).toBe(false);
    // Emptied in place, because the event listener keeps adding to this same array.
    wishes.length = 0;
    // Comes long after the client has started, which shows that the host goes on watching the
    // property. It stays set, and the next test needs it.
    await tell('_NET_SUPPORTED', activate, restack);
    await eventually(() => expect(window.raise()).toBe(true));
    await eventually(async () => expect([await isOnScreen(display), wishes.includes(restack)]).toEqual([true, true]));
    expect(wishes).not.toContain(activate);
    window.hide();
    await eventually(async () => expect(await isOnScreen(display)).toBe(false));
  });

  test('a window that came by itself asks for attention a moment later, unless the user has been there meanwhile', async () => {
    // Only these two are replaced, so that the delay can be skipped; the exchange with the X
    // server goes on as usual.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    // Restores the timers even when an expectation fails, so later tests don't inherit the
    // replaced ones.
    onTestFinished(() => void vi.useRealTimers());
    const [wid = 0] = offered;
    const [restack, state] = [await readAtom('_NET_RESTACK_WINDOW'), await readAtom('_NET_WM_STATE')];
    const [attention, above] = [
      await readAtom('_NET_WM_STATE_DEMANDS_ATTENTION'),
      await readAtom('_NET_WM_STATE_ABOVE'),
    ];
    const asked: (number | undefined)[] = [];
    // In a request to change the window's state, the second value names the state in question.
    display.client.on('event', ({ message_type: wish, data = [] }) => {
      if (wish === state) asked.push(data[1]);
    });
    const comeByItself = async () => {
      wishes.length = 0;
      window.raise();
      await eventually(() => expect(wishes).toContain(restack));
    };
    await comeByItself();
    // The user visits the window and leaves it again, which must cancel the request for attention
    // that is due.
    await tell('_NET_ACTIVE_WINDOW', wid);
    await eventually(() => expect(window.isFocused()).toBe(true));
    await tell('_NET_ACTIVE_WINDOW', wid + 1);
    await eventually(() => expect(window.isFocused()).toBe(false));
    vi.advanceTimersByTime(2000);
    // A marker: requests arrive in order, so once this one is seen, a request for attention sent
    // earlier would have been seen too.
    window.setAlwaysOnTop(false);
    await eventually(() => expect(asked).toContain(above));
    expect(asked).not.toContain(attention);

    // The same again without a visit, and now the request has to come.
    await comeByItself();
    vi.advanceTimersByTime(2000);
    await eventually(() => expect(asked).toContain(attention));
    display.client.DeleteProperty(display.screen[0]?.root ?? 0, await readAtom('_NET_ACTIVE_WINDOW'));
    window.hide();
    await eventually(async () => expect(await isOnScreen(display)).toBe(false));
  });

  test('a maximised window comes back in its ordinary size once it has been let go of, and is maximised only then', async () => {
    const [wid = 0] = offered;
    const { client: X } = display;
    const [high, wide] = [
      await readAtom('_NET_WM_STATE_MAXIMIZED_VERT'),
      await readAtom('_NET_WM_STATE_MAXIMIZED_HORZ'),
    ];
    const [state, managed] = [await readAtom('_NET_WM_STATE'), await readAtom('WM_STATE')];
    // Writes a list of atoms to the client's window, as a window manager does to tell its state.
    const say = (name: number, ...values: number[]) =>
      X.ChangeProperty(0, wid, name, X.atoms.ATOM ?? 0, 32, Buffer.from(Uint32Array.from(values).buffer));
    window.show();
    await eventually(async () => expect(await isOnScreen(display)).toBe(true));
    // Stands for a window manager that has taken the window up. Until the property is gone, the
    // window counts as not let go of.
    say(managed, 1);
    say(state, wide, high);
    // Nobody else resizes the window here, so the test has to give it the size of the screen
    // itself.
    X.ConfigureWindow(wid, { width: 1600, height: 1000 });
    await eventually(() => expect(window.isMaximized()).toBe(true));
    window.hide();
    await eventually(async () => expect(await isOnScreen(display)).toBe(false));

    const sight: string[] = [];
    // From here on, changes of this window are reported twice, through the root and through the
    // window itself.
    X.ChangeWindowAttributes(wid, { eventMask: x11.eventMask.StructureNotify });
    X.on('event', ({ name, wid: about, width, data = [] }) => {
      if (about !== wid) return;
      if (name === 'ConfigureNotify') sight.push(`${width} wide`);
      if (name === 'MapNotify') sight.push('seen');
      // Takes the action and the two states that it is about.
      if (name === 'ClientMessage') sight.push(`asks for ${data.slice(0, 3).join()}`);
    });
    window.show();
    await readAtom('WM_STATE'); // time for whoever doesn't wait
    // Anything that the host did too early stands before this entry and spoils the order checked
    // below.
    sight.push('let go');
    X.DeleteProperty(wid, managed);
    X.DeleteProperty(wid, state);
    // Here 1 means that the states are to be added.
    const fills = `asks for 1,${high},${wide}`;
    await eventually(() => expect(sight).toContain(fills));
    // Drops entries equal to the one before, as events come twice: "900 wide, 900 wide, seen,
    // seen" becomes "900 wide, seen". What remains shows the ordinary size first, then the window,
    // then the request to maximise.
    expect(sight.filter((each, index) => each !== sight[index - 1])).toEqual(['let go', '900 wide', 'seen', fills]);
    window.hide();
    await eventually(async () => expect(await isOnScreen(display)).toBe(false));
  });

  test('a window whose page leaves full screen while nobody sees it comes back in its ordinary size', async () => {
    const [wid = 0] = offered;
    const { client: X } = display;
    const [state, fullScreen, above] = [
      await readAtom('_NET_WM_STATE'),
      await readAtom('_NET_WM_STATE_FULLSCREEN'),
      await readAtom('_NET_WM_STATE_ABOVE'),
    ];
    window.show();
    await eventually(async () => expect(await isOnScreen(display)).toBe(true));
    window.setFullScreen(true);
    // The test confirms the full screen in place of a window manager; the window reports it once
    // the property says so.
    X.ChangeProperty(0, wid, state, X.atoms.ATOM ?? 0, 32, Buffer.from(Uint32Array.of(fullScreen).buffer));
    await eventually(() => expect(window.isFullScreen()).toBe(true));
    window.hide();
    // A window manager forgets the state of a window that has been hidden, so the host cannot read
    // it from here later.
    X.DeleteProperty(wid, state);
    await eventually(async () => expect(await isOnScreen(display)).toBe(false));

    const added: (number | undefined)[] = [];
    X.on('event', ({ message_type: wish, data = [] }) => {
      // Keeps only requests that add a state; leaving full screen would be one that removes it.
      if (wish === state && data[0] === 1) added.push(data[1]);
    });
    window.setFullScreen(false);
    window.show();
    await eventually(async () => expect(await isOnScreen(display)).toBe(true));
    window.setAlwaysOnTop(true); // the last that is asked for
    await eventually(() => expect(added).toContain(above));
    // A request for full screen would have been sent earlier and stand before this one.
    expect(added).toEqual([above]);
    window.hide();
    await eventually(async () => expect(await isOnScreen(display)).toBe(false));
  });

  test('a window that is as high as the screen, beside another, comes back there', async () => {
    const [wid = 0] = offered;
    const { client: X } = display;
    const [state, high] = [await readAtom('_NET_WM_STATE'), await readAtom('_NET_WM_STATE_MAXIMIZED_VERT')];
    window.show();
    await eventually(async () => expect(await isOnScreen(display)).toBe(true));
    X.ChangeProperty(0, wid, state, X.atoms.ATOM ?? 0, 32, Buffer.from(Uint32Array.of(high).buffer));
    // The right-hand part of the screen at full height: 650 + 950 = 1600.
    const beside = { x: 650, y: 0, width: 950, height: 1000 };
    X.ConfigureWindow(wid, beside);
    await eventually(() => expect(window.getBounds()).toEqual(beside));
    window.hide();
    X.DeleteProperty(wid, state);
    await eventually(async () => expect(await isOnScreen(display)).toBe(false));
    // Gives the hidden window a wrong width, so that the host has to set the right one itself to
    // pass.
    X.ConfigureWindow(wid, { width: 1000 }); // it may lie anywhere meanwhile
    const widths: (number | undefined)[] = [];
    X.on('event', ({ name, wid: about, width }) => {
      if (name === 'ConfigureNotify' && about === wid) widths.push(width);
    });
    window.show();
    await eventually(async () => expect(await isOnScreen(display)).toBe(true));
    // The last width counts: 950 as before hiding, and neither 1000 nor the original 900.
    expect(widths.at(-1)).toBe(beside.width);
    window.hide();
    await eventually(async () => expect(await isOnScreen(display)).toBe(false));
  });

  test('a window that is hidden again on its way back takes no focus when it comes some other time', async () => {
    const [wid = 0] = offered;
    const { client: X } = display;
    const [managed, activate] = [await readAtom('WM_STATE'), await readAtom('_NET_ACTIVE_WINDOW')];
    X.ChangeProperty(0, wid, managed, managed, 32, Buffer.from(Uint32Array.of(1).buffer)); // not let go of yet
    wishes.length = 0;
    // The window still counts as held, so showing has to wait, and the wish for the focus with it.
    // Hiding it must drop both.
    window.show();
    window.focus({ isByUser: true });
    window.hide();
    await readAtom('WM_STATE'); // the wish would be on its way
    X.DeleteProperty(wid, managed);
    // An ordinary return without `focus`. A wish left over from the first attempt would be sent
    // now.
    window.show();
    await eventually(async () => expect(await isOnScreen(display)).toBe(true));
    window.setAlwaysOnTop(true); // the last wish
    const state = await readAtom('_NET_WM_STATE');
    // The state is asked for last, so by now a request for the focus would be in the list.
    await eventually(() => expect(wishes).toContain(state));
    expect(wishes).not.toContain(activate);
    window.hide();
    await eventually(async () => expect(await isOnScreen(display)).toBe(false));
  });

  test('a window can be made as small as the desktop that has come to know its panel', async () => {
    const [wid = 0] = offered;
    const { client: X } = display;
    const readSmallest = () =>
      new Promise((resolve) => {
        // The size hints are a row of 32-bit fields; the smallest width and height are the sixth
        // and seventh, at bytes 20 and 24.
        X.GetProperty(0, wid, X.atoms.WM_NORMAL_HINTS ?? 0, 0, 0, 100, (_error, { data }) =>
          resolve([data.readInt32LE(20), data.readInt32LE(24)]),
        );
      });
    await eventually(async () => expect(await readSmallest()).toEqual([900, 600]));
    // Position and size of the area that panels leave free: narrower than the window's smallest
    // width of 900.
    await tell('_NET_WORKAREA', 0, 0, 800, 600);
    // The width falls to the 800 of the area, the height from 600 to 500, which is 100 less than
    // the area has.
    await eventually(async () => expect(await readSmallest()).toEqual([800, 500]));
  });

  test('the shell is asked before the page whether the user may close the window', async () => {
    const asked = vi.fn((request: { prevent(): void }) => request.prevent());
    const stop = window.on('close', asked);
    await window.page.run(() => {
      // Leaves a trace in the page if it is asked to go, which must not happen once the shell has
      // refused.
      addEventListener('beforeunload', () => document.body.append('cleaning up'));
    }, []);
    const [wid = 0] = offered;
    // The message that a window manager sends when the user clicks the close button. Five values
    // fill the message's fixed length.
    const data = [await readAtom('WM_DELETE_WINDOW'), 0, 0, 0, 0];
    const click = { name: 'ClientMessage', wid, format: 32, message_type: await readAtom('WM_PROTOCOLS'), data };
    display.client.SendEvent(wid, 0, 0, click);
    await eventually(() => expect(asked).toHaveBeenCalledOnce());
    // Unchanged text shows that the page's listener never ran.
    expect(await window.page.run(() => document.body.textContent, [])).toBe('Hello');
    stop();
  });

  test('the window can stay above all others', async () => {
    // Earlier tests have caused the same kind of request, so the record has to be emptied for this
    // one to count.
    wishes.length = 0;
    window.setAlwaysOnTop(true);
    const wish = await readAtom('_NET_WM_STATE');
    await eventually(() => expect(wishes).toContain(wish));
  });

  test('the page gets the camera once the shell allows it', async () => {
    const { session } = window.page;
    // Turns both outcomes into plain values that can travel back: the number of tracks, or the
    // name of the error.
    const open = () =>
      navigator.mediaDevices.getUserMedia({ audio: true, video: true }).then(
        (stream) => stream.getTracks().length,
        (error: Error) => error.name,
      );
    session.setPermissionHandlers({ check: () => false, request: () => false, device: () => false });
    expect(await window.page.run(open, [])).toBe('NotAllowedError');
    session.setPermissionHandlers({ check: () => true, request: () => true, device: () => false });
    // One track for sound and one for the picture. The handlers are exchanged without a reload, so
    // the new answer must hold for the same page.
    expect(await window.page.run(open, [])).toBe(2);
  });

  test('the page captures the source that the host lists', async () => {
    const [source] = await platform.getCaptureSources({ types: ['screen', 'window'] });
    const capture = async (chromeMediaSourceId: string) => {
      // Chromium's own form of constraints, unknown to the standard types, hence the cast below.
      // The limit lies under the screen's width of 1600, so a result of 640 shows that it was
      // obeyed.
      const mandatory = { chromeMediaSource: 'desktop', chromeMediaSourceId, maxWidth: 640 };
      const video = { mandatory } as MediaTrackConstraints;
      const [track] = (await navigator.mediaDevices.getUserMedia({ video })).getTracks();
      return [track?.getSettings().displaySurface, track?.getSettings().width];
    };
    // An empty list of sources yields an empty id here, so the failure shows up in the page's
    // capture.
    const facts = await window.page.run(capture, [source?.id ?? ''], { userGesture: true });
    expect(facts).toEqual(['monitor', 640]);
  });

  test('a file that the page saves goes to the downloads of the user', async () => {
    const save = () => {
      const link = document.createElement('a');
      link.href = URL.createObjectURL(new Blob(['a line of the log']));
      link.download = 'client.log';
      link.click();
    };
    await window.page.run(save, [], { userGesture: true });
    // Reading throws until the file is there, and that simply leads to another try. The path
    // follows from HOME, which is the temporary folder.
    await eventually(() =>
      expect(readFileSync(join(folder, 'Downloads/client.log'), 'utf8')).toBe('a line of the log'),
    );
  });

  test('the clipboard can be used while the window is hidden', async () => {
    // Relies on an earlier test having hidden the window. Both calls go through the client's page,
    // which has to serve them unseen.
    await platform.clipboard.writeText('pelora://7701@conf.example.org');
    expect(await platform.clipboard.readText()).toBe('pelora://7701@conf.example.org');
  });

  test('the tray has the one icon of the client, and none of its browser', () => {
    expect(desktop.trayItems).toHaveLength(1);
  });

  test('a window that is closed before it has loaded a page ends its client', async () => {
    const pages = { origin: 'https://client.pelora', folder: join(folder, 'page') };
    // The other name gives this client a folder and a browser of its own, so it isn't taken for a
    // second start of the first one.
    const closing = runOnChromium({ name: 'Other', pages, warn() {} }, ({ application, createWindow }) => {
      application.on('all-windows-closed', () => application.quit());
      void application
        .whenReady()
        .then(() => createWindow({ title: 'Other', width: 900, height: 600, page: {} }).close());
    });
    expect(await closing).toBe(0);
  });

  test('the end of the session ends the client in order', async () => {
    const quit = vi.fn(() => platform.application.quit());
    platform.application.on('session-end', quit);
    // Calls the listeners in this process without sending a real signal, which could end the test
    // run. The client above has removed its own, so this reaches the shared one.
    process.emit('SIGTERM');
    expect(await ended).toBe(0);
    // The code alone would not do: the host also exits with 0 when its patience of five seconds
    // runs out. The call shows that the shell was told of the session's end.
    expect(quit).toHaveBeenCalled();
  });
});
