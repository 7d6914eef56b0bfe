/*
 * Runs the availability store, both adapters and the chat service together against a small server
 * in memory, with fake timers. Tests change the fields of `server`, let time pass and compare what
 * was heard: each list as its ids joined by commas, and "stopped" when the service ends. `start`
 * has already entered conference A when it returns, so the first list belongs to what a test
 * hears.
 */
import { createAbortedError } from '@pelora/fetch-json';
import { createDeferred } from '@pelora/framework';
import { noop } from '@pelora/utils';
import { observable, runInAction } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';

import type { Notificator } from '../../shared';
import { ChatCoreApi } from '../adapters/ChatCoreApi';
import { ChatNotificationsAdapter } from '../adapters/ChatNotificationsAdapter';
import { ChatServerApi } from '../adapters/ChatServerApi';
import type { BoundChatApi } from '../contracts';
import { ChatService } from '../service/ChatService';
import { createChatAvailabilityStore } from './createChatAvailabilityStore';

/**
 * Longer than the default 3000 ms between two checks, so one such step brings a new check.
 */
const POLL = 4000;
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

/** A server whose messages are just their ids. */
function createServer() {
  const server = {
    rooms: { A: [1, 2], B: [7] } as Record<string, number[]>,
    isEnabled: true,
    isBanned: false,
    isPollFailing: false,
    names: [] as string[],
    sending: createDeferred<{ id: number }>(),
    deleted: [] as string[],
    /** Answers to a poll tell how it was when it was asked. */
    polling: Promise.resolve(),
  };
  // `produce` runs one microtask later, and what it throws becomes a rejection. An abort rejects
  // at once, but `produce` still runs: the server may have acted although the caller heard of an
  // abort.
  const answer = (produce: () => unknown) => {
    const { promise, resolve, reject } = createDeferred<unknown>();
    Promise.resolve().then(produce).then(resolve, reject);
    return { promise, abort: () => reject(createAbortedError()) };
  };
  const chatAPI = {
    requestIsEnabledChat: () => answer(() => server.isEnabled),
    requestSetName: ({ name }: { name: string }) => answer(() => server.names.push(name)),
    // Stays open until the test settles `server.sending`, which lets a test choose what happens in
    // between.
    requestSendMessage: () => answer(() => server.sending.promise),
    requestDeleteMessage: ({ id }: { id: string }) =>
      answer(() => {
        // Deleting the same id twice fails here, as the test of the second click needs.
        if (server.deleted.includes(id)) throw new Error('gone');
        server.deleted.push(id);
      }),
    requestMessages: ({ conference, lastID }: Record<'conference' | 'lastID', string>) =>
      answer(() => {
        if (server.isPollFailing) throw new Error('away');
        const ids = server.rooms[conference] ?? [];
        const headers = new Headers({
          'X-Pelora-Total': String(ids.length),
          'X-Pelora-Last-ID': String(ids.at(-1)),
          ...(server.isBanned && { 'X-Pelora-Ban': '1' }),
        });
        // Only ids above `lastID` are sent, while the headers describe the whole room. With [2, 3]
        // and a `lastID` of 2 the answer holds just 3, but the total is 2.
        const messages = ids.filter((id) => id > Number(lastID)).map((id) => ({ id }));
        return server.polling.then(() => ({ headers, json: { data: { messages } } }));
      }),
  };
  return { server, serverApi: { chatAPI } as unknown as BoundChatApi };
}

/**
 * Fake timers come first, so that no timer of the store or the service is a real one.
 */
async function start(name = 'Ben') {
  vi.useFakeTimers();
  const { server, serverApi } = createServer();
  // Observable, because the store follows the conference through a MobX reaction.
  const conference = observable.box<string | undefined>();
  const chatService = new ChatService({ serverApi });
  // One object serves both adapters. Its notificator is empty, so a test that led to a message
  // would throw.
  const options = {
    chatService,
    serverApi,
    notificator: new ChatNotificationsAdapter({ notificator: {} as Notificator }),
    hasAvailableToStartChat: () => conference.get() !== undefined,
    getConference: () => conference.get(),
    getName: () => name,
    getServerUrl: () => undefined,
    getAccountNumber: () => undefined,
    hasModerator: () => false,
    hasShown: () => false,
    hasFocus: () => Promise.resolve(true),
    toChat: noop,
  };
  const store = createChatAvailabilityStore({
    coreApi: new ChatCoreApi(options),
    serverApi: new ChatServerApi(options),
  });
  // The store is destroyed while the timers are still fake, so that it clears the ones it has set.
  onTestFinished(() => {
    store.destroy();
    vi.useRealTimers();
  });
  const heard: string[] = [];
  chatService.onReceiveMessages(({ messages }) => heard.push(messages.map(({ id }) => id).join()));
  chatService.onStopped(() => heard.push('stopped'));
  // Passing zero milliseconds lets the pending promises run, so the check and the registration of
  // the name can finish.
  const enter = (number?: string) => {
    runInAction(() => conference.set(number));
    return pass();
  };
  await enter('A');
  // `splice(0)` empties the record: each `hear()` returns just what came since the one before.
  return { ...store.state, server, chatService, enter, hear: () => heard.splice(0) };
}

test('the list follows what others add, delete and clear', async () => {
  const { server, hear } = await start();
  await pass(POLL);
  expect(hear()).toEqual(['1,2']);
  server.rooms.A = [2, 3];
  // The new 3 is heard before the loss of 1, hence "1,2,3" and then "2,3". Three rounds leave time
  // for both.
  await pass(3 * POLL);
  expect(hear()).toEqual(['1,2,3', '2,3']);
  server.rooms.A = [];
  await pass(POLL);
  expect(hear()).toEqual(['']);
});

test('what others wrote before the own message stands before it, though it arrives later', async () => {
  const { server, chatService, hear } = await start();
  server.rooms.A = [1, 2, 3, 4];
  server.sending.resolve({ id: 4 });
  await chatService.sendMessage('Mine');
  await pass(POLL);
  // The own 4 is shown at once, and the 3 that comes later is put before it.
  expect(hear()).toEqual(['1,2', '1,2,4', '1,2,3,4']);
});

test('a message that was sent or deleted while a poll was under way stays so when the poll is answered', async () => {
  const { server, chatService, hear } = await start();
  await pass(POLL);
  const { promise, resolve } = createDeferred();
  server.rooms.A = [2];
  await pass(POLL);
  // From here a poll is held back: it has already noted the room as [2] but can't answer yet.
  server.polling = promise;
  await pass(POLL);
  hear();

  server.sending.resolve({ id: 3 });
  await chatService.sendMessage('Mine');
  await chatService.deleteMessage(2);
  server.rooms.A = [3];
  // Later polls are to answer directly, so this is reset before the old one is released.
  server.polling = Promise.resolve();
  resolve();
  await pass();
  // The old answer still knows 2 and not 3. Neither may the deleted message return nor the sent
  // one vanish.
  expect(hear().at(-1)).toBe('3');
});

test('a second click on "Delete message" is no failure, which would begin the chat anew', async () => {
  const { server, chatService, hear } = await start();
  await pass(POLL);
  hear();
  const deleting = chatService.deleteMessage('1');
  // The message is gone from the list before the server has answered.
  expect(hear()).toEqual(['2']);
  await Promise.all([deleting, chatService.deleteMessage('1')]);
  await chatService.deleteMessage('1');
  // The same list may be heard several times, so a set is compared. A "stopped" in it would mean
  // that the chat had begun anew.
  expect([new Set(hear()), server.deleted]).toEqual([new Set(['2']), ['1']]);
});

test('two failed polls in a row pass unnoticed; after three the chat begins anew', async () => {
  const { server, hear, hasActive } = await start();
  const fail = async (count: number) => {
    server.isPollFailing = true;
    await pass(count * POLL);
    server.isPollFailing = false;
    await pass(POLL);
  };
  await fail(2);
  // Four polls have failed by now, but a good one after the first two has begun the count again.
  await fail(2);
  expect(hear()).toEqual(['1,2']);
  await fail(3);
  expect([hear(), hasActive()]).toEqual([['stopped', '1,2'], true]);
});

test('a ban keeps the chat running, and the switch of the moderator stops it', async () => {
  const chat = await start();
  const change = async (state: Partial<typeof chat.server>) => {
    Object.assign(chat.server, state);
    await pass(POLL);
    return [chat.hasBanned(), chat.hasNotAvailable(), chat.chatService.isStarted];
  };
  expect(await change({ isBanned: true })).toEqual([true, false, true]);
  // The ban is still set on the server. Switching off outranks it, and after switching on again
  // the chat goes through ACTIVE back to banned.
  expect(await change({ isEnabled: false })).toEqual([false, true, false]);
  expect(await change({ isEnabled: true })).toEqual([true, false, true]);
  expect(await change({ isBanned: false })).toEqual([false, false, true]);
});

test.each([true, false])('a late answer (taken: %s) leaves the next conference alone', async (isTaken) => {
  const { server, chatService, enter, hear } = await start();
  const sending = chatService.sendMessage('For A');
  // Goes from A to B directly, with no moment without a conference in between.
  await enter('B');
  if (isTaken) server.sending.resolve({ id: 3 });
  else server.sending.reject(new Error('refused'));
  expect(await sending).toBe(isTaken);
  await pass(POLL);
  // The 3 that was sent to A must not turn up in the list of B.
  expect(hear()).toEqual(['1,2', 'stopped', '7']);

  await enter(undefined);
  // After leaving, neither the checks nor the polls may have a timer left.
  expect(vi.getTimerCount()).toBe(0);
});

// The empty name never reaches the server, so nothing is registered and the chat becomes not
// available.
test.each([
  ['x'.repeat(150), ['x'.repeat(120)], true],
  ['', [], false],
])('a long name is cut, and without one there is no chat (%#)', async (name, registered, isActive) => {
  const { server, hasActive, hasNotAvailable } = await start(name);
  expect([server.names, hasActive(), hasNotAvailable()]).toEqual([registered, isActive, !isActive]);
});
