import { createDeferred } from '@pelora/framework';
import { observable, runInAction } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';

import type { ChatMessage, PollFeedItem, PollMode } from '../contracts';
import { buildPollMessage, buildVoteMessage, decodeChatText, parseChatMessageContent } from './content';
import { createChatMessagesStore } from './createChatMessagesStore';

const message = (id: string, text = id, title = 'Anna') => ({ id, text, title, my: title === 'Me', timestamp: 0 });
const poll = (pollId: string, mode: PollMode) =>
  message(pollId, buildPollMessage({ pollId, question: 'Lunch?', options: ['Yes', 'No'], mode }));
const vote = (id: string, pollId: string, optionIndex: number, title?: string) =>
  message(id, buildVoteMessage({ pollId, optionIndex }), title);

function start(taken = Promise.resolve(true)) {
  vi.useFakeTimers();
  const flags = observable({ isAvailable: false, isShown: false });
  const set = (change: Partial<typeof flags>) => runInAction(() => Object.assign(flags, change));
  const [requests, notices]: [string[], unknown[]] = [[], []];
  let listener: ((messages: ChatMessage[]) => void) | undefined;
  const { state, executableActions, destroy } = createChatMessagesStore({
    serverApi: {
      sendMessage: (text) => (requests.push(text), taken),
      deleteMessage: (id) => void requests.push(`delete ${id}`),
      onReceiveMessages(callback) {
        listener = callback;
        return () => (listener = undefined);
      },
    },
    coreApi: {
      hasAvailable: () => flags.isAvailable,
      hasShown: () => flags.isShown,
      notifyAboutOneNewMessage: ({ title }) => void notices.push(title),
      notifyAboutManyNewMessages: ({ length }) => void notices.push(length),
    },
  });
  onTestFinished(() => {
    destroy();
    vi.useRealTimers();
  });
  set({ isAvailable: true });
  const deliver = (...messages: ChatMessage[]) => listener?.(messages);
  return { ...state, ...executableActions, set, deliver, requests, notices };
}

test.each([
  [' [POLL] {"pollId":"a","question":"q","options":["x"],"mode":"single"} ', { type: 'poll', mode: 'single' }],
  ['[POLL]{"pollId":"a","question":"q","options":[],"mode":"SINGLE"}', { type: 'poll', mode: 'multiple' }],
  ['[POLL]{"pollId":1,"question":"q","options":["x"]}', { type: 'plain' }],
  ['[POLL]{"pollId":"a","question":"q","options":["x",{}]}', { type: 'plain' }],
  ['[POLL]{"pollId":', { type: 'plain' }],
  ['[POLL]null', { type: 'plain' }],
  [`[POLL]{"pollId":"a","question":"q","options":[""${',""'.repeat(50)}]}`, { type: 'plain' }],
  [' [VOTE] {"pollId":"a","optionIndex":0}', { type: 'vote', optionIndex: 0 }],
  ['[VOTE]{"pollId":"a","optionIndex":1.5}', { type: 'plain' }],
  ['[VOTE]{"pollId":"a","optionIndex":-1}', { type: 'plain' }],
])('%s is read as %o', (text, content) => {
  expect(parseChatMessageContent(text)).toMatchObject(content);
});

test.each([
  ['%D0%AF%20a%21%2F', 'Я%20a!%2F'],
  ['%21 %E0%A4%A', '%21 %E0%A4%A'],
  ['50%', '50%'],
])('"%s" is shown as "%s"', (text, shown) => {
  expect(decodeChatText(text)).toBe(shown);
});

test('marks that turn the direction are dropped, so that no link or name can pose as another', () => {
  const chat = start();
  chat.deliver(
    message('1', 'https://a.org/%E2%80%AEgpj.exe', '\u202EannA'),
    message('2', buildPollMessage({ pollId: 'p', question: '\u2067Why?', options: ['\u202Aa', 'b'], mode: 'single' })),
  );
  expect(chat.getFeedItems()).toMatchObject([
    { text: 'https://a.org/gpj.exe', author: 'annA' },
    { question: 'Why?', options: ['a', 'b'] },
  ]);
});

test('of a text or name without end, only the beginning is drawn', () => {
  const chat = start();
  chat.deliver(message('1', 'a\n'.repeat(1e5), 'A'.repeat(1e5)));
  const shown = chat.getFeedItems()[0] as { text: string; author: string };
  expect([shown.text.length, shown.author.length]).toEqual([5001, 5001]);
});

test('read marks outlast deliveries, and only the first unread messages raise a notice', () => {
  const chat = start();
  chat.deliver(message('1'), message('2'), vote('3', 'a', 0));
  vi.advanceTimersByTime(1000);
  chat.deliver(message('1'), message('2'), vote('3', 'a', 0), message('4'));
  vi.advanceTimersByTime(1000);
  expect([chat.getCountUnreadMessages(), chat.notices]).toEqual([4, [3]]);

  chat.set({ isShown: true });
  chat.set({ isShown: false });
  chat.deliver(message('2'), message('5', 'Hi', 'Ben'), message('1'));
  chat.deliver(message('1'), message('2'), message('5', 'Hi', 'Ben'));
  vi.advanceTimersByTime(1000);
  expect([chat.getCountUnreadMessages(), chat.notices]).toEqual([1, [3, 'Ben']]);
  expect(chat.getFeedItems()).toMatchObject([{ id: '2' }, { id: '5' }, { id: '1' }]);
});

test('a list that has only grown keeps its rows and their read marks', () => {
  const chat = start();
  const [first, second, third] = [message('1'), message('2'), message('3')];
  chat.deliver(first);
  const [row] = chat.getFeedItems();
  chat.set({ isShown: true });
  chat.set({ isShown: false });
  chat.deliver(first, second);
  chat.deliver(first, second, third);
  expect(chat.getFeedItems()[0]).toBe(row);
  expect(chat.getCountUnreadMessages()).toBe(2);

  chat.deliver(first, second);
  expect([chat.getFeedItems(), chat.getCountUnreadMessages()]).toMatchObject([[{ id: '1' }, { id: '2' }], 1]);
});

test('a chat that stops forgets its messages and the notice that was due', () => {
  const chat = start();
  chat.deliver(message('1'));
  chat.set({ isAvailable: false });
  chat.deliver(message('2'));
  vi.advanceTimersByTime(1000);
  expect([chat.getFeedItems(), chat.hasUnreadMessages(), chat.notices]).toEqual([[], false, []]);
});

test("votes count only for answers that their poll has, whatever a stranger's keys are", () => {
  const chat = start();
  const id = '__proto__';
  chat.deliver(poll(id, 'single'), vote('1', id, 1), vote('2', id, 1), vote('3', id, 4e9), vote('4', 'constructor', 0));
  expect(chat.getFeedItems()).toEqual([
    expect.objectContaining({ votesByOptionIndex: new Map([[1, ['Anna', 'Anna']]]) }),
  ]);
});

test('one votes once for an answer, once in all where a poll takes a single one, and takes back all own votes', () => {
  const chat = start();
  const polls = [poll('one', 'single'), poll('many', 'multiple')];
  chat.deliver(...polls, vote('1', 'one', 0, 'Me'), vote('2', 'many', 0, 'Me'), vote('3', 'many', 1));
  chat.sendVote.execute({ pollId: 'one', optionIndex: 1 });
  chat.sendVote.execute({ pollId: 'many', optionIndex: 0 });
  chat.sendVote.execute({ pollId: 'many', optionIndex: 1 });
  chat.deliver(...polls, vote('2', 'many', 0, 'Me'), vote('3', 'many', 1), vote('4', 'many', 1, 'Me'));
  chat.resetVote.execute({ pollId: 'many' });
  expect(chat.requests).toEqual(['[VOTE]{"pollId":"many","optionIndex":1}', 'delete 2', 'delete 4']);
  expect(chat.resetVote.canExecute({ pollId: 'one' })).toBe(false);
});

test('a vote counts from the click on, until the server refuses it, and is taken back once the server has it', async () => {
  const { promise, resolve } = createDeferred<boolean>();
  const chat = start(promise);
  chat.deliver(poll('one', 'single'), poll('many', 'multiple'));
  for (const pollId of ['one', 'many'])
    for (const optionIndex of [0, 1]) chat.sendVote.execute({ pollId, optionIndex });
  const look = () =>
    ['one', 'many'].map((pollId, index) => {
      const { votesByOptionIndex } = chat.getFeedItems()[index] as PollFeedItem;
      const counts = [0, 1].map((option) => votesByOptionIndex.get(option)?.length ?? 0);
      return [...counts, chat.hasMyVoteForPoll(pollId), chat.resetVote.canExecute({ pollId })];
    });
  expect(chat.requests).toHaveLength(3);
  expect(look()).toEqual([
    [1, 0, true, false],
    [1, 1, true, false],
  ]);

  chat.deliver(poll('one', 'single'), poll('many', 'multiple'), vote('1', 'many', 0, 'Me'));
  expect(look()[1]).toEqual([1, 1, true, false]);
  resolve(false);
  await promise;
  await Promise.resolve();
  expect(look()).toEqual([
    [0, 0, false, false],
    [1, 0, true, true],
  ]);
});
