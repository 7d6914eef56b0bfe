/*
 * Starts a Chromium with an empty profile and drives its page through the debugging protocol, over
 * two pipes instead of a network port. A command travels from the page object through `Wire`,
 * which gives it a number, and the answer with that number settles its promise. Messages without a
 * number are events and go to the listeners. The gauges of a page are built from such commands,
 * and whoever needs an event must listen before sending the command that causes it. `createPage`
 * takes any send function with its wire, so it does not depend on the launch here.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';

import { findChromium } from '../../../scripts/chromium.mjs';

/**
 * Both sides of a comparison need steady conditions: no slowing of hidden or covered windows, no
 * background downloads, and a synthetic camera and microphone that are granted without a question.
 */
const FLAGS = [
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-background-timer-throttling',
  '--disable-backgrounding-occluded-windows',
  '--disable-renderer-backgrounding',
  '--use-fake-device-for-media-stream=fps=30',
  '--use-fake-ui-for-media-stream',
  '--autoplay-policy=no-user-gesture-required',
];

/**
 * One shape for both kinds of message: an answer has `id` with `result` or `error`, an event has
 * `method` and `params`.
 */
interface Answer {
  id?: number;
  method?: string;
  params?: { sessionId?: string; targetInfo?: { type: string }; chunk?: string };
  result?: never;
  error?: { message: string };
}

/** A page of a bare browser, and the gauges that the client's own page is measured with. */
export interface BarePage {
  send<T>(method: string, params?: object): Promise<T>;
  /** Runs a function in the page, with its arguments as JSON, and waits for what it gives. */
  run<Values extends unknown[], T>(fn: (...values: Values) => T, ...values: Values): Promise<Awaited<T>>;
  /** Milliseconds that the main thread has been busy since the page began. */
  busy(): Promise<number>;
  /** Bytes of the heap that are in use after a collection. */
  heap(): Promise<number>;
  /** The part of it that scripts have made. The rest is compiled code, which comes and goes as the engine likes. */
  data(): Promise<number>;
  /** Objects of a class, "RTCPeerConnection" say, that outlive a collection. */
  countAlive(className: string, counts?: (object: never) => boolean): Promise<number>;
}

export interface BareBrowser {
  pid: number;
  page: BarePage;
  close(): Promise<void>;
}

/**
 * The least that a client could do: the machine's Chromium with one window, driven over a pipe. It is headless where
 * there is no display.
 */
export async function launchBareBrowser(url: string, flags: string[] = []): Promise<BareBrowser> {
  const profile = mkdtempSync(join(tmpdir(), 'pelora-bench-'));
  const window = process.env.DISPLAY ? [`--app=${url}`] : ['--headless', url];
  // Chromium refuses to start as root with its sandbox on. `getuid` is missing on Windows, hence
  // the optional call.
  const sandbox = process.getuid?.() === 0 ? ['--no-sandbox'] : [];
  const program = findChromium() ?? 'chromium';
  const child = spawn(
    program,
    [...FLAGS, ...sandbox, ...flags, `--user-data-dir=${profile}`, '--remote-debugging-pipe', ...window],
    { stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'] },
  );
  // Registered at once, so that `close` also finishes when the browser has already ended by
  // itself.
  const ended = once(child, 'exit');
  // With this switch Chromium reads commands from descriptor 3 and writes to descriptor 4, the
  // last two pipes opened above.
  const wire = new Wire(child.stdio[3] as Writable, child.stdio[4] as Readable);

  // Waiting starts before the command below, because the event can arrive ahead of its answer.
  const firstPage = wire.next(
    ({ method, params }) => method === 'Target.attachedToTarget' && params?.targetInfo?.type === 'page',
  );
  // With `flatten` the page shares this one pipe, and its session id on each command tells it from
  // the browser.
  await wire.send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: false, flatten: true });
  const { params } = await firstPage;
  const page = createPage((method, given) => wire.send(method, given, params?.sessionId), wire);
  // At first the page may be blank or in the middle of loading, when an evaluation can fail.
  // Failures count as an empty address and are tried again, so callers get a page that is at their
  // URL, though its scripts may not have run yet.
  while (!(await page.run(() => location.href).catch(() => '')).startsWith(url)) await pause(2);

  return {
    pid: child.pid ?? 0,
    page,
    async close() {
      // A browser that has not ended after five seconds is killed. The profile is removed after
      // the exit, as the browser writes to it until then.
      const late = setTimeout(() => child.kill('SIGKILL'), 5000);
      await wire.send('Browser.close').catch(() => undefined);
      await ended;
      clearTimeout(late);
      rmSync(profile, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}

/** The debugging protocol over two pipes: JSON texts, each ended by a zero. */
export class Wire {
  readonly #waiting = new Map<number, (answer: Answer) => void>();
  readonly #listeners = new Set<(event: Answer) => void>();
  #lastId = 0;
  #rest = '';

  constructor(
    private readonly output: Writable,
    input: Readable,
  ) {
    // A chunk can end anywhere. `{"id":1}`, a zero and `{"id"` give one whole text, and `{"id"`
    // waits in `#rest` for the next chunk. A chunk that ends with a zero leaves an empty rest. The
    // encoding set here keeps characters whole that are split between chunks.
    input.setEncoding('utf8').on('data', (chunk: string) => {
      const texts = (this.#rest + chunk).split('\0');
      this.#rest = texts.pop() ?? '';
      for (const text of texts) this.#take(JSON.parse(text) as Answer);
    });
  }

  async send<T>(method: string, params: object = {}, sessionId?: string): Promise<T> {
    const id = ++this.#lastId;
    // The entry is in the map before the command is written, so no answer can come too early.
    const answer = new Promise<Answer>((resolve) => {
      this.#waiting.set(id, resolve);
    });
    // JSON leaves out an undefined session id, and the command is then meant for the browser
    // itself.
    this.output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    const { result, error } = await answer;
    if (error) throw new Error(`${method}: ${error.message}`);
    return result as T;
  }

  listen(listener: (event: Answer) => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  /**
   * Gives the first fitting event from now on and then stops listening. There is no time limit:
   * without such an event it stays pending.
   */
  next(fits: (event: Answer) => boolean): Promise<Answer> {
    return new Promise((resolve) => {
      const stop = this.listen((event) => {
        if (!fits(event)) return;
        stop();
        resolve(event);
      });
    });
  }

  #take(message: Answer) {
    if (message.id === undefined) {
      // A listener may remove itself during this loop, as `next` does; a Set allows that.
      for (const listener of this.#listeners) listener(message);
    } else {
      this.#waiting.get(message.id)?.(message);
      this.#waiting.delete(message.id);
    }
  }
}

type Snapshot = {
  snapshot: { meta: { node_fields: string[]; node_types: [string[]] } };
  nodes: number[];
};

/**
 * Kinds of heap nodes that count as data. Compiled code is left out, because its size changes
 * without the page holding more.
 */
const DATA = new Set(['object', 'closure', 'array', 'string', 'concatenated string', 'sliced string', 'number']);

/**
 * A snapshot lists its nodes in one flat array, with the same number of fields for each. With the
 * fields type, name, id and self_size, the types object and code, and the nodes 0, 9, 9, 24, 1, 9,
 * 9, 40, the step is 4 and the sum is 24: the second node is code.
 */
function sumData({ snapshot: { meta }, nodes }: Snapshot): number {
  const [type, size] = [meta.node_fields.indexOf('type'), meta.node_fields.indexOf('self_size')];
  let sum = 0;
  for (let at = 0; at < nodes.length; at += meta.node_fields.length) {
    if (DATA.has(meta.node_types[0][nodes[at + type]!]!)) sum += nodes[at + size]!;
  }
  return sum;
}

export function createPage(send: BarePage['send'], wire: Wire): BarePage {
  return {
    send,
    // The function is sent as its source text, so it sees the page's globals and its arguments but
    // no variables from here. The result must survive JSON too. An exception in the page becomes
    // an error here.
    async run(fn, ...values) {
      const { result, exceptionDetails } = await send<{
        result: { value: never };
        exceptionDetails?: { text: string; exception?: { description?: string } };
      }>('Runtime.evaluate', {
        expression: `(${fn.toString()})(${values.map((value) => JSON.stringify(value)).join(',')})`,
        awaitPromise: true,
        returnByValue: true,
        userGesture: true,
      });
      if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
      return result.value;
    },
    async busy() {
      await send('Performance.enable');
      const { metrics } = await send<{ metrics: { name: string; value: number }[] }>('Performance.getMetrics');
      // The protocol counts in seconds: 0.25 becomes 250. A missing metric gives NaN, not a
      // believable zero.
      return (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? NaN) * 1000;
    },
    async heap() {
      await send('HeapProfiler.collectGarbage');
      return (await send<{ usedSize: number }>('Runtime.getHeapUsage')).usedSize;
    },
    async data() {
      const chunks: string[] = [];
      // The snapshot arrives as events before the command is answered, so listening has to start
      // first and can stop right after.
      const stop = wire.listen(({ method, params }) => {
        if (method === 'HeapProfiler.addHeapSnapshotChunk') chunks.push(params?.chunk ?? '');
      });
      // It collects first.
      await send('HeapProfiler.takeHeapSnapshot');
      stop();
      return sumData(JSON.parse(chunks.join('')) as Snapshot);
    },
    // Asks the engine for all objects with the class's prototype in their chain. `counts` is sent
    // as text like the functions of `run`, and an object on which it throws is not counted.
    async countAlive(className, counts = () => true) {
      const objectGroup = 'alive';
      await send('HeapProfiler.collectGarbage');
      const prototype = await send<{ result: { objectId: string } }>('Runtime.evaluate', {
        expression: `${className}.prototype`,
        objectGroup,
      });
      const { objects } = await send<{ objects: { objectId: string } }>('Runtime.queryObjects', {
        prototypeObjectId: prototype.result.objectId,
        objectGroup,
      });
      const { result } = await send<{ result: { value: number } }>('Runtime.callFunctionOn', {
        objectId: objects.objectId,
        // The prototypes of subclasses are among them, and refuse to be asked.
        functionDeclaration: `function () { return this.filter((object) => { try { return (${counts.toString()})(object); } catch { return false; } }).length; }`,
        returnByValue: true,
      });
      // The handles of this group keep the found objects alive. Unless they are released, the next
      // count would find objects that nothing else holds.
      await send('Runtime.releaseObjectGroup', { objectGroup });
      return result.value;
    },
  };
}

export const pause = (ms: number) =>
  new Promise<void>((resolve) => {
    setTimeout(resolve, ms);
  });
