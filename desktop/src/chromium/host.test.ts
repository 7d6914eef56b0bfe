/*
 * Runs the host against a real Chromium without a screen and checks what page and shell see of
 * each other. One client serves all tests: `beforeAll` writes a small page, starts the host and
 * keeps the window, while listeners fill `started`, `warnings` and `menus` for the tests to read.
 * Functions given to `window.page.run` execute in the page, so what they need from this process is
 * handed over as arguments. The order of the tests matters: the first expects a page that has
 * loaded once, and the last closes the window and thereby ends the client.
 */
import { createHash, X509Certificate } from 'node:crypto';
import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Duplex } from 'node:stream';

import { generate } from 'selfsigned';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';

import type { BridgePort, ContextMenuRequest, ShellPlatform, ShellWindow } from '../platform';
import { runOnChromium } from './host';

/** What the bridge script below gives the page. */
declare const shell: BridgePort;
/**
 * A global of the page, set by SCRIPT and declared here for the functions that run there. While it
 * is true, the page's `beforeunload` listener objects to being left.
 */
declare let isHeld: boolean;
/**
 * Also a global of the page. It keeps a request open between two calls of `run`, so that a later
 * call can await what an earlier one has begun.
 */
declare let answer: Promise<unknown>;
/**
 * Counts the `beforeunload` events of the present page. A new load runs SCRIPT again and starts
 * from 0.
 */
declare const unloads: number;

/**
 * The title differs from that of the window, so the first test can tell which one wins. The frame
 * writes the types of both bridge names to its parent, which gives "undefinedundefined" when it
 * sees neither.
 */
const PAGE = `<!doctype html><title>Page</title>
<iframe srcdoc="<script>parent.frameSees = typeof shell + typeof peloraToShell</script>"></iframe>
<a id="out" href="https://example.org/">out</a> <a id="new" href="https://example.org/new" target="_blank">new</a>
<script type="module" src="page.js"></script>`;
/**
 * A module is strict code, so the globals are first made as properties of `window`; the bare names
 * work after that. The last statement sends one message for each load, which is how the tests
 * count loads.
 */
const SCRIPT = `window.isHeld = false;
window.unloads = 0;
addEventListener('beforeunload', (event) => {
  unloads += 1;
  if (isHeld) event.preventDefault();
});
shell.send('started', shell.startData);`;

/** A busy machine takes its time. */
const eventually = (check: () => unknown) => vi.waitFor(check, { timeout: 20_000 });

/** Answers requests and opens sockets, under a certificate that nobody vouches for. */
async function startServer() {
  // Each call makes a new key, so two servers of the same name still have different fingerprints.
  // The certificate test tells them apart by that alone.
  const { private: key, cert } = await generate([{ name: 'commonName', value: 'conference' }]);
  // The page has another origin than this server, so without the first header its `fetch` could
  // not read "hello".
  const server = createServer({ key, cert }, (_request, response) => {
    response
      .setHeader('Access-Control-Allow-Origin', '*')
      .setHeader('Set-Cookie', 'session=a=b; HttpOnly')
      .end('hello');
  });
  // Gets one entry for each socket that is opened, `undefined` if the browser sent no cookie with
  // it.
  const cookies: (string | undefined)[] = [];
  // Answers the WebSocket handshake by hand. No frame is read or written afterwards, as the tests
  // wait for nothing but the `open` event.
  server.on('upgrade', ({ headers }, socket) => {
    cookies.push(headers.cookie);
    // The one constant of the handshake.
    const answer = `${headers['sec-websocket-key']}258EAFA5-E914-47DA-95CA-C5AB0DC85B11`;
    // The browser computes the same hash from the key that it sent, and fails the socket if the
    // two differ.
    const accept = createHash('sha1').update(answer).digest('base64');
    const lines = ['HTTP/1.1 101 OK', 'Connection: Upgrade', 'Upgrade: websocket', `Sec-WebSocket-Accept: ${accept}`];
    // The error listener has to be there before anything is written: a connection reset by the
    // browser would otherwise be an unhandled error event and bring down the test process.
    socket.on('error', () => {}).write(`${lines.join('\r\n')}\r\n\r\n`);
    // Once upgraded, a socket is no longer among those that `closeAllConnections` ends, so `close`
    // needs its own list.
    sockets.push(socket);
  });
  const sockets: Duplex[] = [];
  await new Promise<void>((resolve) => {
    // With port 0 the system picks a free one, so several servers can run side by side. The
    // address is known only after this has called back.
    server.listen(0, '127.0.0.1', resolve);
  });
  return {
    host: `127.0.0.1:${(server.address() as AddressInfo).port}`,
    fingerprint256: new X509Certificate(cert).fingerprint256,
    /** What each socket brought along. */
    cookies,
    close() {
      for (const socket of sockets) socket.destroy();
      server.closeAllConnections();
      server.close();
    },
  };
}

let folder: string;
let platform: ShellPlatform;
let window: ShellWindow;
/**
 * Settles with the exit code once the host has cleaned up, so it stays open for as long as the
 * client runs.
 */
let ended: Promise<number>;
/**
 * One entry per load of the page: whether the main frame sent it, then the start data. Tests note
 * the length before a reload and wait for one more.
 */
const started: unknown[][] = [];
const warnings: string[] = [];
const menus: ContextMenuRequest[] = [];
/**
 * The number in the start data that was handed out last.
 */
let startCount = 0;

// One browser for all tests: each start costs most of a second.
beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'host-'));
  mkdirSync(join(folder, 'page'));
  writeFileSync(join(folder, 'page/index.html'), PAGE);
  writeFileSync(join(folder, 'page/page.js'), SCRIPT);
  // With neither variable set, the host takes a Linux machine to be without a screen, so the tests
  // open no window on a developer's desktop.
  for (const name of ['DISPLAY', 'WAYLAND_DISPLAY']) vi.stubEnv(name, undefined);
  vi.stubEnv('XDG_CONFIG_HOME', folder);
  vi.stubEnv('LC_ALL', 'C.UTF-8');
  // The first test expects the page's languages to be "de-AT" and "fr" because of this, whatever
  // the machine is set to.
  vi.stubEnv('LANGUAGE', 'de_AT:fr');
  // There is no socket at this path, so the outcome doesn't depend on the machine's own system
  // bus. The last test leaves warnings about a missing system bus out of its check.
  vi.stubEnv('DBUS_SYSTEM_BUS_ADDRESS', `unix:path=${join(folder, 'none')}`);

  // Waits for the first load and not for `runOnChromium` itself, whose promise settles only when
  // the client has ended.
  await new Promise<void>((resolve, reject) => {
    ended = runOnChromium(
      {
        name: 'Client',
        pages: { origin: 'https://client.pelora', folder: join(folder, 'page') },
        warn: (text) => warnings.push(text),
      },
      (given) => {
        platform = given;
        const { application, messages } = given;
        // Makes this the running client of its folder. The test of second starts relies on that
        // when it expects `false` from the same call.
        expect(application.requestSingleInstanceLock()).toBe(true);
        application.on('all-windows-closed', () => application.quit());
        // Listens before there is a window, so the message of the first load cannot be missed.
        messages.on('started', ({ isMainFrame }, ...values) => started.push([isMainFrame, ...values]));
        application
          .whenReady()
          .then(async () => {
            const source = 'globalThis.shell = bridgePort;';
            // A function and not a fixed value: each load gets the next number, by which the
            // reload test knows fresh data from old.
            const startData = () => ({ start: (startCount += 1) });
            window = given.createWindow({
              title: 'The client 1.0',
              width: 900,
              height: 600,
              page: { bridge: { path: 'bridge.js', source, startData } },
            });
            window.page.on('context-menu', (request) => menus.push(request));
            await window.page.load('https://client.pelora/index.html?a=1', { userAgent: 'Client' });
            resolve();
          })
          .catch(reject);
      },
    );
    // A start that fails early would otherwise leave this hook waiting until its timeout. Once the
    // promise above has resolved, the call has no effect.
    ended.catch(reject);
  });
});

afterAll(async () => {
  // Ends the client if the last test was left out or failed before it got that far; otherwise the
  // next line might wait for good.
  platform.application.exit(0);
  await ended;
  vi.unstubAllEnvs();
  // Comes after `ended`, as the browser's profile lies in this folder. Removal is tried again if
  // the folder is still busy.
  rmSync(folder, { recursive: true, maxRetries: 5 });
});

test('the page runs on its own secure origin with its start data, and its frames get no bridge', async () => {
  const facts = () => ({
    address: location.href,
    title: document.title,
    agent: navigator.userAgent,
    languages: navigator.languages,
    isSecure: isSecureContext,
    frameSees: (globalThis as { frameSees?: string }).frameSees,
  });
  expect(await window.page.run(facts, [])).toEqual({
    address: 'https://client.pelora/index.html?a=1',
    title: 'The client 1.0',
    agent: 'Client',
    languages: ['de-AT', 'fr'],
    isSecure: true,
    frameSees: 'undefinedundefined',
  });
  // Holds while the page has loaded exactly once, so this test has to stay ahead of those that
  // load it again.
  expect(started).toEqual([[true, { start: expect.any(Number) }]]);
});

test('requests settle as the handler does, events reach every listener', async () => {
  const { messages } = platform;
  // The byte array is there to show that binary data arrives in the page as a `Uint8Array`, and
  // not as a plain object.
  const stop = messages.handle('half', (_sender, value) => {
    if (typeof value !== 'number') throw new TypeError('No number');
    return { half: value / 2, bytes: Uint8Array.of(1, 2) };
  });
  // The values travel as one array and are spread again in the page. Both outcomes become strings,
  // so a refusal can be compared like an answer.
  const ask = (...values: unknown[]) =>
    window.page.run(
      (given: unknown[]) => shell.request('half', ...given).then(String, (error: Error) => `failed: ${error.message}`),
      [values],
    );
  const half = await window.page.run(async () => {
    const answer = (await shell.request('half', 5)) as { half: number; bytes: Uint8Array };
    return [answer.half, answer.bytes instanceof Uint8Array, answer.bytes.length];
  }, []);
  expect(half).toEqual([2.5, true, 2]);
  expect(await ask('x')).toBe('failed: No number');
  // Without its handler a request must fail with a message that names it, and not stay open.
  stop();
  expect(await ask(5)).toBe('failed: No handler for "half"');

  const heard = window.page.run(
    () =>
      Promise.all(
        ['first', 'second'].map(
          (name) =>
            new Promise<string>((resolve) => void shell.on('news', (value) => resolve(`${name} ${String(value)}`))),
        ),
      ),
    [],
  );
  // Must come before `heard` is awaited: that promise settles only when both listeners have got
  // this event, so the other order would wait for ever.
  window.page.send('news', 7);
  expect(await heard).toEqual(['first 7', 'second 7']);
});

test('a right click tells what is selected, unless it is a password, and whether something can be pasted', async () => {
  // Markup, expected selection, and whether something can be pasted. The password field yields an
  // empty selection but still takes a paste, while the read-only field is the reverse. For the
  // checkbox any text will do.
  const expected = [
    ['<input value="Bo">', 'Bo', true],
    ['<input type="email" value="bo@example.org">', 'bo@example.org', true],
    ['<input type="password" value="secret">', '', true],
    ['<input value="Bo" readonly>', 'Bo', false],
    ['<input type="checkbox">', expect.any(String), false],
  ] as const;
  const clickRight = (elements: string[]) => {
    for (const element of elements) {
      document.body.insertAdjacentHTML('beforeend', element);
      const target = document.body.lastElementChild as HTMLInputElement;
      target.focus();
      target.select();
      // The element is removed straight after this, so whatever the menu needs to know has to be
      // read while the event is being handled.
      target.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }));
      target.remove();
    }
  };
  await window.page.run(clickRight, [expected.map(([element]) => element)]);
  // The requests reach this process on their own schedule, so their number is awaited before they
  // are compared with the rows in order.
  await eventually(() => expect(menus).toHaveLength(expected.length));
  const facts = menus.map(({ selectionText, isEditable }) => [selectionText, isEditable]);
  expect(facts).toEqual(expected.map(([, ...known]) => known));
});

// Key, key code, held modifiers, and whether the page's default is prevented. The Cyrillic and
// Greek rows carry the same code 82 as "r" and must be treated alike, so the code decides and not
// the character. The same 82 without Control is left alone.
test.each([
  ['r', 82, 'Control', true],
  ['к', 82, 'Control', true],
  ['ρ', 82, 'Control', true],
  ['Е', 84, 'Control Shift', true],
  ['F5', 116, '', true],
  ['F5', 116, 'Shift', true],
  ['BrowserRefresh', 168, '', true],
  ['ArrowLeft', 37, 'Alt', true],
  ['к', 82, '', false],
  ['с', 67, 'Control', false],
  ['м', 86, 'Control', false],
  ['Delete', 46, '', false],
])('"%s" (%i) with "%s" is kept from the browser: %s', async (key, keyCode, held, isKept) => {
  const press = (name: string, code: number, modifiers: string) => {
    // An empty string gives `false` three times; "Control Shift" gives true, false, true.
    const [ctrlKey, altKey, shiftKey] = ['Control', 'Alt', 'Shift'].map((modifier) => modifiers.includes(modifier));
    const options = { key: name, keyCode: code, ctrlKey, altKey, shiftKey, bubbles: true, cancelable: true };
    // `dispatchEvent` returns `false` if a listener prevented the default, so the negation is true
    // for a key that is kept from the browser.
    return !document.body.dispatchEvent(new KeyboardEvent('keydown', options));
  };
  expect(await window.page.run(press, [key, keyCode, held])).toBe(isKept);
});

test('the page can neither leave the client nor open a window', async () => {
  const asked: string[] = [];
  const stops = [
    window.page.on('open-window', (url) => asked.push(`open ${url}`)),
    window.page.on('will-navigate', (request, url) => {
      asked.push(`go ${url}`);
      // Without this the page would be free to leave, and the checks below need it to be still
      // there.
      request.prevent();
    }),
  ];
  // The gesture makes this count as a click of the user, without which a browser may hold back a
  // new window.
  await window.page.run(() => document.getElementById('new')?.click(), [], { userGesture: true });
  await window.page.run(() => document.getElementById('out')?.click(), [], { userGesture: true });
  await eventually(() => expect(asked).toEqual(['open https://example.org/new', 'go https://example.org/']));
  // A script that navigates without any click has to be reported just like the link.
  await window.page.run(() => location.assign('https://example.org/script'), []);
  await eventually(() => expect(asked).toContain('go https://example.org/script'));
  // A page that is asked to go begins to clean up, so it hears of none of this.
  expect(await window.page.run(() => [location.host, unloads], [])).toEqual(['client.pelora', 0]);
  for (const stop of stops) stop();
});

test('a click that is to open a link in a window of its own is a plain click, for the page too', async () => {
  const asked: string[] = [];
  const stop = window.page.on('open-window', (url) => asked.push(url));
  const clickSpecially = () => {
    const link = document.getElementById('new')!;
    const heard: string[] = [];
    for (const type of ['click', 'auxclick'] as const)
      link.addEventListener(type, ({ button, ctrlKey }) => heard.push(`${type} ${button} ${ctrlKey}`));
    const options = { bubbles: true, cancelable: true, composed: true };
    link.dispatchEvent(new PointerEvent('click', { ...options, ctrlKey: true }));
    // The middle button arrives at the link as an ordinary `click` with button 0, which is why the
    // expected list has two equal entries.
    link.dispatchEvent(new PointerEvent('auxclick', { ...options, button: 1 }));
    const back = 3;
    // This button doesn't ask for a new window, so the event passes unchanged and opens nothing:
    // three events are heard, but only two addresses are asked for.
    link.dispatchEvent(new PointerEvent('auxclick', { ...options, button: back }));
    return heard;
  };
  const heard = await window.page.run(clickSpecially, [], { userGesture: true });
  expect(heard).toEqual(['click 0 false', 'click 0 false', 'auxclick 3 false']);
  await eventually(() => expect(asked).toEqual(['https://example.org/new', 'https://example.org/new']));
  stop();
});

test('a reload brings fresh start data, unless the page holds it', async () => {
  const requested = vi.fn();
  window.page.on('reload-requested', requested);
  const before = started.length;
  const loaded = new Promise<void>((resolve) => void window.page.once('finish-load', resolve));
  await window.page.run(() => {
    isHeld = true;
    // The page's own listener objects, so the reload doesn't happen and the shell gets
    // `reload-requested` instead.
    location.reload();
  }, []);
  await eventually(() => expect(requested).toHaveBeenCalledOnce());
  // Still true means still the same page, as a fresh one would have set it to false.
  expect(await window.page.run(() => isHeld, [])).toBe(true);
  await window.page.run(() => {
    isHeld = false;
  }, []);
  window.page.reload();
  await loaded;
  // One more and not two: the reload that was held has brought no new page.
  await eventually(() => expect(started).toHaveLength(before + 1));
  expect(started.at(-1)).toEqual([true, { start: startCount }]);
  expect(requested).toHaveBeenCalledOnce();
});

test('an answer that comes after a reload settles no request of the new page', async () => {
  const answers: ((value: string) => void)[] = [];
  // Leaves each request open until the test settles it by hand. The first resolver belongs to the
  // old page, the second to the new one.
  const stop = platform.messages.handle('ask', () => new Promise((resolve) => answers.push(resolve)));
  const ask = async () => {
    const count = answers.length;
    // The braces matter: an arrow function that returned the request would make `run` wait for an
    // answer that is given only later.
    await window.page.run(() => {
      answer = shell.request('ask');
    }, []);
    await eventually(() => expect(answers).toHaveLength(count + 1));
  };
  await ask();
  const before = started.length;
  window.page.reload();
  await eventually(() => expect(started).toHaveLength(before + 1));
  await ask();
  // The late answer goes first, while the new page has a request of its own open. If the two could
  // be mistaken for each other, `answer` would be "old".
  answers[0]?.('old');
  answers[1]?.('new');
  expect(await window.page.run(() => answer, [])).toBe('new');
  stop();
});

test('the page and its workers reach a server on this computer, if its certificate is the confirmed one', async () => {
  const servers = await Promise.all([startServer(), startServer()]);
  const [confirmed, other] = servers;
  const refused: unknown[] = [];
  // Asked about both servers, it accepts the one fingerprint and notes host and error of whatever
  // it turns down.
  const stop = platform.application.onCertificateError(({ url, error, certificate }) => {
    const isConfirmed = certificate.fingerprint256 === confirmed.fingerprint256;
    if (!isConfirmed) refused.push([new URL(url).host, error]);
    return isConfirmed;
  });
  const reach = (hosts: string[]) => {
    // Uses nothing from outside its own body, because the worker below gets it as source text.
    const ask = (host: string) =>
      Promise.all([
        fetch(`https://${host}`).then(
          (response) => response.text(),
          () => 'refused',
        ),
        new Promise((resolve) => {
          const socket = new WebSocket(`wss://${host}`);
          socket.addEventListener('open', () => resolve('open'));
          socket.addEventListener('error', () => resolve('refused'));
        }),
      ]);
    const program = `(${ask.toString()})(location.hash.slice(1)).then(postMessage)`;
    const address = URL.createObjectURL(new Blob([program]));
    const askFromWorker = (host: string) =>
      new Promise((resolve) => {
        new Worker(`${address}#${host}`).addEventListener('message', ({ data }) => resolve(data));
      });
    // Page and worker take turns for each host, hence the expected order: both for the confirmed
    // server, then both for the other.
    return Promise.all(hosts.flatMap((host) => [ask(host), askFromWorker(host)]));
  };
  try {
    // Both servers are admitted, so that their certificates alone make the difference.
    await Promise.all(servers.map(({ host }) => platform.application.admitServer(host)));
    const answers = await window.page.run(reach, [[confirmed.host, other.host]]);
    const [open, closed] = [
      ['hello', 'open'],
      ['refused', 'refused'],
    ];
    expect(answers).toEqual([open, open, closed, closed]);
    // A set, as the same refusal may be reported several times. `String` joins host and error with
    // a comma.
    expect(new Set(refused.map(String))).toEqual(new Set([`${other.host},net::ERR_CERT_AUTHORITY_INVALID`]));
  } finally {
    stop();
    for (const server of servers) server.close();
  }
});

test('a cookie that the shell sees and copies travels with the sockets of the page', async () => {
  const server = await startServer();
  const { session } = window.page;
  const stops = [platform.application.onCertificateError(() => true)];
  try {
    await platform.application.admitServer(server.host);
    // The function given to the promise runs at once, so the listener is in place before the page
    // fetches.
    const seen = new Promise((resolve) => {
      stops.push(session.onResponse(`https://${server.host}/name`, resolve));
    });
    const url = `https://${server.host}/name`;
    await window.page.run((address: string) => fetch(address).then((response) => response.text()), [url]);
    expect(await seen).toEqual({ url, method: 'GET', setCookies: ['session=a=b; HttpOnly'] });

    // The page belongs to another site than the server, so its sockets carry the cookie only if it
    // is unrestricted and secure. Its value contains an equals sign too: the name ends at the
    // first one.
    await session.setCookie({ url, name: 'session', value: 'a=b', sameSite: 'no_restriction', secure: true });
    const openSocket = (host: string) =>
      new Promise<void>((resolve, reject) => {
        const socket = new WebSocket(`wss://${host}`);
        socket.addEventListener('open', () => resolve());
        socket.addEventListener('error', reject);
      });
    await window.page.run(openSocket, [server.host]);
    // A plain `fetch` to another origin stores no cookies, so what the socket brought along is the
    // copy made by the shell.
    expect(server.cookies).toEqual(['session=a=b']);
  } finally {
    for (const stop of stops) stop();
    server.close();
  }
});

// In the second row nobody runs in the folder "Other", so the host gives up that claim and starts
// over under its ordinary name, where it finds the running client.
test.each([
  ['beside the running client', {}],
  ['that was for a client of another folder, which has ended,', { folderName: 'Other', isForRunningClient: true }],
])('a start %s hands its command line over, and ends once it has said so', async (_which, options) => {
  const heard = new Promise((resolve) => void platform.application.once('second-instance', resolve));
  const onHandedOver = vi.fn<() => void>();
  const pages = { origin: 'https://client.pelora', folder: join(folder, 'page') };
  const code = await runOnChromium(
    { name: 'Client', pages, onHandedOver, warn: () => {}, ...options },
    ({ application }) => {
      expect(application.requestSingleInstanceLock()).toBe(false);
      application.quit();
    },
  );
  // The host waits for the handover before it returns, so the callback has been counted by now.
  // Both clients live in this process, hence the same `process.argv`.
  expect([code, onHandedOver.mock.calls.length, await heard]).toEqual([0, 1, process.argv]);
});

test('a page whose process is gone comes back with a reload', async () => {
  const before = started.length;
  const gone = new Promise((resolve) => {
    window.page.once('process-gone', (details) => {
      // Reloads from within the event itself, which is where a shell would do it.
      window.page.reload();
      resolve(details);
    });
  });
  // Whoever waits for its answer hears of it.
  const unanswered = expect(window.page.run(() => new Promise(() => {}), [])).rejects.toThrow();
  const crashing = window.page.load('chrome://crash');
  await expect(crashing).rejects.toThrow('ERR_ABORTED');
  expect(await gone).toEqual({ reason: 'crashed' });
  // The expectation was set up before the crash, so the rejection had a listener when it came;
  // here the test merely waits for its result.
  await unanswered;
  await eventually(() => expect(started).toHaveLength(before + 1));
  // The reload leads back to the client's own page, and not to the address that caused the crash.
  expect(await window.page.run(() => location.pathname, [])).toBe('/index.html');
});

test('shell and page may each hold the close; then the client ends and leaves nothing running', async () => {
  const prevented = vi.fn((request: { prevent(): void }) => request.prevent());
  const stop = window.on('close', prevented);
  window.close();
  // No waiting here: the shell's listeners are asked during the call to `close`.
  expect(prevented).toHaveBeenCalledOnce();
  stop();

  await window.page.run(() => {
    isHeld = true;
  }, []);
  const asked = vi.fn();
  window.on('close', asked);
  window.close();
  // The page's refusal has been heard once it answers again.
  expect(await window.page.run(() => isHeld, [])).toBe(true);
  // The shell was asked once and agreed, so it is the page that has kept the window open.
  expect([asked.mock.calls.length, window.isDestroyed()]).toEqual([1, false]);
  await window.page.run(() => globalThis.close(), []);
  await eventually(() => expect(asked).toHaveBeenCalledTimes(2));
  // Some pages have cleaned up before the browser has heard that they stay for it.
  await window.page.run(() => {
    // Runs after the listener of SCRIPT, which still saw `isHeld` as true and objected. This one
    // then lifts the hold and asks to close again, while the first attempt is still being dealt
    // with.
    addEventListener('beforeunload', () => {
      isHeld = false;
      globalThis.close();
    });
  }, []);
  window.close();
  // The closed window raises `all-windows-closed`, whose listener quits the client with code 0.
  expect(await ended).toBe(0);
  expect(window.isDestroyed()).toBe(true);
  expect(warnings.filter((text) => !text.startsWith('No system bus'))).toEqual([]);
  // The crash above has left no piece of its memory, neither here nor in the folder of the user's own browser.
  expect(['Client/browser/Crash Reports', 'chromium'].filter((path) => existsSync(join(folder, path)))).toEqual([]);
});
