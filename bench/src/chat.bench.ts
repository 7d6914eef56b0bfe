// A chat of 10,000 messages in a call of the started client, against the barest page with the same bytes.
import { launchBareBrowser } from './kit/browser';
import { CALL_FLAGS, startPracticeServer } from './kit/calls';
import { launchClient } from './kit/client';
import { provideDisplay } from './kit/display';
import { median, type Result } from './kit/result';
import { serveSite } from './kit/site';
import { type BareChat, type ChatWatch, createBareChat, createChatWatch } from './pages/chatWatch';
import { createUser, type User } from './pages/user';

declare const user: User;
declare const chat: ChatWatch;
declare const bareChat: BareChat;

/**
 * Both the switches and the practice server must be in place before the client starts.
 */
const SWITCHES = [...CALL_FLAGS, '--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'];
const ROUNDS = 5;
const MESSAGES_PER_ROUND = 6;

export async function run(): Promise<Result[]> {
  // What has to be undone, in the order it was set up. The list is filled before the `try`, so a
  // failure half-way undoes exactly what exists by then.
  const ends: (() => unknown)[] = [await provideDisplay()];
  const own = <Owned extends { close(): unknown }>(owned: Owned) => {
    ends.push(() => owned.close());
    return owned;
  };
  // oxlint-disable no-await-in-loop -- one after another is the purpose
  try {
    const site = own(await serveSite({ '/': '<!doctype html><title>chat</title><body>' }));
    const { page: bare } = own(await launchBareBrowser(site.url));
    // The inner `own` runs first, so the server is on the list before the client and is closed
    // after it.
    const { page } = own(await launchClient(own(await startPracticeServer()), SWITCHES));
    // These functions arrive as source text and are called in the page, so they may use nothing
    // from their module. What they return becomes the global that is declared above.
    await bare.send('Runtime.evaluate', { expression: `globalThis.bareChat = (${createBareChat.toString()})()` });
    await page.send('Runtime.evaluate', {
      expression: `globalThis.user = (${createUser.toString()})(); globalThis.chat = (${createChatWatch.toString()})()`,
    });

    const rounds: { client: number; plain: number; more: number[] }[] = [];
    for (let round = 0; round <= ROUNDS; round += 1) {
      // Each round calls a number of its own, 90000 to 90005, so no round meets the messages of an
      // earlier one.
      await page.run((room) => user.call(room), String(90_000 + round));
      const client = await page.run(() => chat.open());
      const more: number[] = [];
      for (let count = 0; count < MESSAGES_PER_ROUND; count += 1)
        more.push(await page.run((text) => chat.add(text), `One more, number ${count}`));
      // Read after the added messages and before hanging up, then given to the bare page, so that
      // both paint the same history.
      const history = await page.run(() => chat.getHistory());
      // `reset` waits for the end of the call. It is handed over without its object, so it must
      // not rely on `this`.
      await page.run(() => user.hangUp().then(chat.reset));
      const plain = await bare.run((text) => bareChat.open(text), history);
      // The first round lets the engine compile.
      if (round > 0) rounds.push({ client, plain, more });
    }

    const client = median(rounds.map((round) => round.client));
    const plain = median(rounds.map((round) => round.plain));
    // The single messages of all kept rounds form one list, 5 rounds of 6, and the median is taken
    // over those 30 times.
    const more = median(rounds.flatMap((round) => round.more));
    return [
      { label: 'bare: answer to painted', value: plain, unit: 'ms' },
      { label: 'client: answer to painted', value: client, unit: 'ms' },
      { label: 'answer to painted, client / bare', value: client / plain, unit: 'x', target: 3 },
      { label: 'one message more, until laid out', value: more, unit: 'ms', target: 8 },
    ];
  } finally {
    // Last in, first out: a browser goes before the server it talks to, and the display goes last.
    for (const end of ends.toReversed()) await end();
  }
}
