import { expect, onTestFinished, test } from 'vitest';

import { UnsentMessages } from '../messages/UnsentMessages';
import { createChatMessageFormStore } from './createChatMessageFormStore';

function start({ isTaken = true, unsentMessages = new UnsentMessages() } = {}) {
  const sent: string[] = [];
  const sendMessage = (text: string) => {
    sent.push(text);
    return Promise.resolve(isTaken);
  };
  const { state, executableActions, destroy } = createChatMessageFormStore({
    serverApi: { sendMessage },
    unsentMessages,
  });
  onTestFinished(destroy);
  const input = state.getTextMessageField();
  const send = (text: string) => {
    input.setValue(text);
    executableActions.sendMessage.execute();
  };
  return { ...state, ...executableActions, destroy, input, send, sent, unsentMessages };
}

test('a message goes as it was typed, and a blank one not at all', async () => {
  const form = start();
  form.send(' Hello ');
  await Promise.resolve();
  expect(form.input.getValue()).toBe('');
  form.send(' \n');
  expect([form.sent, form.input.getValue()]).toEqual([[' Hello '], ' \n']);
});

test('messages that failed come back one by one, also into a later form, but never over what is being typed', async () => {
  const first = start({ isTaken: false });
  first.send('One');
  first.send('Two');
  first.input.setValue('Thr');
  await Promise.resolve();
  expect(first.input.getValue()).toBe('Thr');
  first.input.setValue('');
  expect(first.input.getValue()).toBe('One');
  first.destroy();

  const second = start({ unsentMessages: first.unsentMessages });
  expect([second.input.getValue(), second.sent]).toEqual(['One', []]);
  second.sendMessage.execute();
  expect(second.input.getValue()).toBe('Two');
  second.input.setValue('');
  expect([second.input.getValue(), second.sent]).toEqual(['', ['One']]);
});

test('a message that fails after its call has ended does not come back', async () => {
  const form = start({ isTaken: false });
  form.send('For the last conference');
  form.unsentMessages.forget();
  await Promise.resolve();
  expect(form.input.getValue()).toBe('');
});

test('a poll has two to five answers, goes without the blank ones, and never comes back as text', async () => {
  const form = start({ isTaken: false });
  form.removePollOption(0);
  for (const text of [' ', 'a', 'b', 'c', 'd']) form.attemptCommitPollNewOptionFieldValue(text);
  expect([...form.getPollOptions()]).toEqual(['', '', 'a', 'b', 'c']);
  form.removePollOption(2);
  form.setPollOption(3, ' ');
  form.getPollQuestionField().setValue(' Lunch? ');
  expect(form.sendPoll.canExecute()).toBe(false);

  form.setPollOption(0, ' first ');
  form.setPollMode('single');
  form.sendPoll.execute();
  await Promise.resolve();
  expect(form.sent.join().replace(/"[\da-f-]{36}"/, 'ID')).toBe(
    '[POLL]{"pollId":ID,"question":"Lunch?","options":["first","b"],"mode":"single"}',
  );
  expect([[...form.getPollOptions()], form.getPollMode(), form.input.getValue()]).toEqual([['', ''], 'multiple', '']);
});
