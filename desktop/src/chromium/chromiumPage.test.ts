/*
 * Drives a page through a simulated browser session to check how it loads, closes, reloads and
 * gives up a document that stands still. The session records the name of each command it is sent,
 * while the tests emit the browser's events by hand and decide when scripts answer. Time is
 * simulated, so waits of minutes pass at once, and advancing by 0 ms only lets settled promises
 * run on. Each test ends its page, which stops the repeating pulse.
 */
import { deferred } from '@pelora/utils';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { Emitter } from '../emitter';
import { MessageRouter } from '../messageRouter';
import { ChromiumPage, type PageSurroundings } from './chromiumPage';
import { ProtocolError, type ProtocolEvents, type ProtocolSession } from './devToolsPipe';
import { encodeValue } from './wire';

const ADDRESS = 'https://client.pelora/a';

type Opening = ProtocolEvents['Page.javascriptDialogOpening'][0];

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A page that has begun to load, in a browser that carries out what it is told. */
async function openPage() {
  const events = new Emitter<ProtocolEvents>();
  const orders: string[] = [];
  const refusals: ProtocolError[] = [];
  // Resolved from the start, so scripts answer at once until `hang` puts a pending promise here.
  let script = deferred<object>();
  script.resolve({ result: {} });
  let isPaused = false;
  const protocol = {
    on: events.on.bind(events),
    send: (method: string) => {
      orders.push(method);
      // A refusal counts once, and only the last in the list is compared: the same command
      // succeeds when it is sent again.
      if (refusals.at(-1)?.method === method) return Promise.reject(refusals.pop()!);
      // The promise is taken at the moment of sending. Commands sent before a `hang` keep their
      // earlier one, and a later `hang` doesn't hold them up.
      return isPaused || method === 'Runtime.evaluate' ? script.promise : Promise.resolve({});
    },
  } as unknown as ProtocolSession;
  const onCloseRequested = vi.fn<() => void>();
  const page = new ChromiumPage({}, {
    title: '',
    session: { attach() {}, isHeadless: false },
    messages: new MessageRouter(),
    report: vi.fn(),
    onAsked: () => false,
    onCloseRequested,
    openDevTools: () => Promise.resolve('tools'),
  } as unknown as PageSurroundings);
  // The target's id doubles as the main frame's id, so events for the frame "main" count as the
  // page's own.
  page.attach(protocol, 'main');
  return {
    page,
    events,
    refusals,
    onCloseRequested,
    /** From now on a script holds the page up, or its whole process is paused; the result lets it go on. */
    hang(by: 'script' | 'pause' = 'script') {
      // Kept apart from `script`, so that the returned function releases this hold even after
      // another `hang` has replaced it.
      const held = deferred<object>();
      script = held;
      isPaused = by === 'pause';
      return () => held.resolve({ result: {} });
    },
    /** The first document has come. */
    arrive() {
      // Without this context the page would take the unload report in `ask` for one from a
      // subframe and drop it.
      const context = { id: 1, auxData: { frameId: 'main', isDefault: true } };
      events.emit('Runtime.executionContextCreated', {
        context,
      } as ProtocolEvents['Runtime.executionContextCreated'][0]);
      // Gives the page its address. Without one, closing would send `Page.close` instead of
      // navigating to the empty page.
      const frame = { id: 'main', url: ADDRESS };
      events.emit('Page.frameNavigated', { frame } as ProtocolEvents['Page.frameNavigated'][0]);
    },
    /** The browser asks whether the page may go. */
    ask(agreement: number) {
      // `agreement` is the number of the newest order to leave that the page had heard of, 0 for
      // none. The page waits for this report before it answers the dialog.
      events.emit('Runtime.bindingCalled', {
        name: 'peloraToShell',
        payload: encodeValue({ kind: 'unload', agreement }),
        executionContextId: 1,
      });
      events.emit('Page.javascriptDialogOpening', { type: 'beforeunload' } as Opening);
    },
    count: (method: string) => orders.filter((order) => order === method).length,
  };
}

type OpenPage = Awaited<ReturnType<typeof openPage>>;

test.each<[string, (opened: OpenPage) => unknown, string]>([
  ['the end of the window', ({ page }) => page.end(), 'ERR_ABORTED'],
  ['a crash', ({ events }) => events.emit('Inspector.targetCrashed'), 'ERR_FAILED'],
  ['another load', ({ page }) => void page.load('https://client.pelora/b').catch(() => {}), 'ERR_ABORTED'],
])('%s ends the wait for a page that is still loading', async (_name, cut, code) => {
  const opened = await openPage();
  const loading = opened.page.load('https://client.pelora/a');
  // Attached before the cut, so that the rejection never goes unhandled.
  const failed = expect(loading).rejects.toMatchObject({ code });
  // Lets the load get past its navigation, to where it waits for the document.
  await vi.advanceTimersByTimeAsync(0);
  cut(opened);
  await failed;
  opened.page.end();
});

test('a page whose first document is not in place yet loads all the same', async () => {
  const { page, events, refusals, count } = await openPage();
  refusals.push(new ProtocolError('Page.navigate', 'Not attached to an active page'));
  const loading = page.load('https://client.pelora/a');
  await vi.advanceTimersByTimeAsync(100);
  expect(count('Page.navigate')).toBe(2);

  const hasLoaded = vi.fn<() => void>();
  void loading.then(hasLoaded);
  const finishLoad = () => events.emit('Page.loadEventFired', {} as ProtocolEvents['Page.loadEventFired'][0]);
  finishLoad(); // that of the first document
  await vi.advanceTimersByTimeAsync(0);
  expect(hasLoaded).not.toHaveBeenCalled();
  const frame = { id: 'main', url: 'https://client.pelora/a' };
  // Only the arrival of the awaited document makes the next load event count.
  events.emit('Page.frameNavigated', { frame } as ProtocolEvents['Page.frameNavigated'][0]);
  finishLoad();
  await loading;
  page.end();
});

test('an order to close that comes while the browser still asks about the one before is given again', async () => {
  const { page, arrive, ask, hang, count } = await openPage();
  arrive();
  page.close();
  const finishFirst = hang();
  ask(1);
  await vi.advanceTimersByTimeAsync(0);
  page.close();
  const finishSecond = hang();
  ask(2);
  // The page has cleaned up and closes itself before it runs on.
  page.close();
  await vi.advanceTimersByTimeAsync(0);
  finishFirst();
  await vi.advanceTimersByTimeAsync(0);
  // Handling the first question has just repeated the order, since order 3 is newer than the
  // agreement 1. The second question compares 3 with 2 and must repeat it once more.
  const orders = count('Page.navigate');
  finishSecond();
  await vi.advanceTimersByTimeAsync(0);
  expect(count('Page.navigate')).toBe(orders + 1);

  // Now the page has heard of the newest order, and stays.
  ask(3);
  await vi.advanceTimersByTimeAsync(0);
  expect(count('Page.navigate')).toBe(orders + 1);
  page.end();
});

/**
 * A reload that starts without a request from the page, an order of the shell or open developer
 * tools is taken for a stray key.
 */
const pressReloadKey = ({ events }: OpenPage) =>
  events.emit('Page.frameStartedNavigating', {
    frameId: 'main',
    url: ADDRESS,
    loaderId: '',
    navigationType: 'reload',
  });

test.each<[string, number, (opened: OpenPage) => unknown]>([
  ['a key that went to the browser reloads nothing', 0, pressReloadKey],
  [
    'the page reloads itself',
    1,
    ({ events }) =>
      events.emit('Page.frameRequestedNavigation', {
        frameId: 'main',
        url: ADDRESS,
        reason: 'reload',
        disposition: 'currentTab',
      }),
  ],
  [
    'the developer tools reload the page',
    1,
    async (opened) => {
      opened.page.openDevTools();
      // The developer tools count as open only once their target's id has come back.
      await vi.advanceTimersByTimeAsync(0);
      pressReloadKey(opened);
    },
  ],
])('%s', async (_name, reloads, begin) => {
  const opened = await openPage();
  const { page, arrive, ask, count } = opened;
  const requested = vi.fn<() => void>();
  page.on('reload-requested', requested);
  arrive();
  await begin(opened);
  // With 0 the shell has agreed to nothing, so the navigation that was begun decides what follows.
  ask(0);
  await vi.advanceTimersByTimeAsync(0);
  expect([requested.mock.calls.length, count('Page.reload')]).toEqual([reloads, reloads]);
  page.end();
});

test('after a reload key that was held, the window closes at the first click', async () => {
  const opened = await openPage();
  const { page, arrive, ask, hang, onCloseRequested } = opened;
  arrive();
  pressReloadKey(opened);
  const goOn = hang();
  ask(0);
  await vi.advanceTimersByTimeAsync(0);
  // This second reload begins while the first is still being refused. If it stayed on record, the
  // question at the later click would be put down to it, and the window would not close.
  pressReloadKey(opened);
  goOn();
  await vi.advanceTimersByTimeAsync(0);
  expect(onCloseRequested).not.toHaveBeenCalled();
  ask(0);
  await vi.advanceTimersByTimeAsync(0);
  expect(onCloseRequested).toHaveBeenCalledOnce();
  page.end();
});

test('a reload that is to be refused keeps no page that stands still', async () => {
  const opened = await openPage();
  const { page, arrive, hang, count } = opened;
  arrive();
  const goOn = hang();
  pressReloadKey(opened);
  // Pulses go out at 10 and 20 s and stay unanswered. At 30 s two are open, which is the limit,
  // and the script is broken off. The stray reload has to be stopped first, because the browser
  // refuses to crash a page with a navigation under way.
  await vi.advanceTimersByTimeAsync(30_000);
  goOn();
  await vi.advanceTimersByTimeAsync(0);
  expect([count('Page.stopLoading'), count('Page.crash')]).toEqual([1, 1]);
  page.end();
});

test('a page whose script was broken off is given up, but nobody hurries a user who reads a message of the page', async () => {
  const { page, events, hang, count } = await openPage();
  await vi.advanceTimersByTimeAsync(120_000);
  const goOn = hang();
  events.emit('Page.javascriptDialogOpening', { type: 'alert' } as Opening);
  await vi.advanceTimersByTimeAsync(120_000);
  expect(count('Runtime.terminateExecution')).toBe(0);
  goOn();
  events.emit('Page.javascriptDialogClosed', {} as ProtocolEvents['Page.javascriptDialogClosed'][0]);
  await vi.advanceTimersByTimeAsync(120_000);

  // From here one pulse is open after 15 s, which is not enough. The third turn, 30 s after the
  // hold began, breaks the script off. The count of open pulses then rises past the limit and no
  // longer equals it, so the remaining time brings no second attempt.
  hang();
  await vi.advanceTimersByTimeAsync(15_000);
  expect(count('Runtime.terminateExecution')).toBe(0);
  await vi.advanceTimersByTimeAsync(100_000);
  expect([count('Runtime.terminateExecution'), count('Page.crash')]).toEqual([1, 1]);
  page.end();
  expect(vi.getTimerCount()).toBe(0);
});

test('what a page still answers once it is given up counts for nothing, and the one that follows is heard', async () => {
  const { page, events, hang } = await openPage();
  const goOn = hang();
  const answered = vi.fn<() => void>();
  const running = page.run(() => 'last word', []).finally(answered);
  const failed = expect(running).rejects.toThrow('stood still');
  await vi.advanceTimersByTimeAsync(30_000);
  goOn();
  await vi.advanceTimersByTimeAsync(0);
  // The script has answered, but `run` also waits for the break-off, which is pending until the
  // crash is reported.
  expect(answered).not.toHaveBeenCalled();
  events.emit('Inspector.targetCrashed');
  await failed;
  await page.run(() => undefined, []);
  page.end();
});

test('a page that gives way to another document as its script is broken off keeps nobody waiting', async () => {
  const { page, refusals, hang } = await openPage();
  refusals.push(new ProtocolError('Page.crash', 'Page has pending navigations, not killing'));
  const goOn = hang();
  await vi.advanceTimersByTimeAsync(30_000);
  goOn();
  // The simulated browser runs no function, so undefined is the only possible value. What counts
  // is that the call resolves, as the refused crash has ended the break-off.
  expect(await page.run(() => 'next document', [])).toBeUndefined();
  page.end();
});

test('a page whose process was paused goes on', async () => {
  const { page, hang, count } = await openPage();
  const goOn = hang('pause');
  const answer = page.run(() => undefined, []);
  // The order to break off goes out at 30 s and is held like everything else. Its answer comes 10
  // s later, far over the limit of one second, so the page is not crashed.
  await vi.advanceTimersByTimeAsync(40_000);
  goOn();
  await answer;
  // The late answers have set the open pulses back to 0, so another 40 s bring no second
  // break-off.
  await vi.advanceTimersByTimeAsync(40_000);
  expect([count('Runtime.terminateExecution'), count('Page.crash')]).toEqual([1, 0]);
  page.end();
});
