import { expect, onTestFinished, test } from 'vitest';

import { createChatMessageFormStore } from './createChatMessageFormStore';

function start({ isTaken = true } = {}) {
  const sent: string[] = [];
  const sendMessage = (text: string) => {
    sent.push(text);
    return Promise.resolve(isTaken);
  };
  const { state, executableActions, destroy } = createChatMessageFormStore({ serverApi: { sendMessage } });
  onTestFinished(destroy);
  const input = state.getTextMessageField();
  const send = (text: string) => {
    input.setValue(text);
    executableActions.sendMessage.execute();
  };
  const question = state.getPollQuestionField();
  const propose = (text: string) => {
    question.setValue(text);
    for (const index of [0, 1]) state.setPollOption(index, text);
    executableActions.sendPoll.execute();
  };
  return { ...state, ...executableActions, input, send, question, propose, sent };
}

test('a message goes as it was typed, and a blank one not at all', async () => {
  const form = start();
  form.send(' Hello ');
  await Promise.resolve();
  expect(form.input.getValue()).toBe('');
  form.send(' \n');
  expect([form.sent, form.input.getValue()]).toEqual([[' Hello '], ' \n']);
});

test('messages that failed come back one by one, but never over what is being typed', async () => {
  const form = start({ isTaken: false });
  form.send('One');
  form.send('Two');
  form.input.setValue('Thr');
  await Promise.resolve();
  expect(form.input.getValue()).toBe('Thr');
  form.input.setValue('');
  expect(form.input.getValue()).toBe('One');
  form.sendMessage.execute();
  expect([form.input.getValue(), form.sent]).toEqual(['Two', ['One', 'Two', 'One']]);
});

test('what was written for one conference does not come back in the next, even if it fails only then', async () => {
  const form = start({ isTaken: false });
  form.send('For the last conference');
  form.input.setValue('Half a sen');
  form.propose('For it, too');
  form.question.setValue('Lunch?');
  form.forgetAll();
  await Promise.resolve();
  expect([form.input.getValue(), form.question.getValue()]).toEqual(['', '']);
});

test('polls that failed come back one by one, but never over one that has been begun', async () => {
  const form = start({ isTaken: false });
  form.propose('One?');
  form.propose('Two?');
  form.setPollOption(1, 'Yes');
  await Promise.resolve();
  expect([form.question.getValue(), [...form.getPollOptions()]]).toEqual(['', ['', 'Yes']]);
  form.resetPoll();
  expect([form.question.getValue(), [...form.getPollOptions()]]).toEqual(['One?', ['One?', 'One?']]);
  form.sendPoll.execute();
  expect(form.question.getValue()).toBe('Two?');
});

test('a poll has two to five answers, goes without the blank ones, and never comes back as text', async () => {
  const form = start({ isTaken: false });
  form.removePollOption(0);
  for (const text of [' ', 'a', 'b', 'c', 'd']) form.attemptCommitPollNewOptionFieldValue(text);
  expect([...form.getPollOptions()]).toEqual(['', '', 'a', 'b', 'c']);
  form.removePollOption(2);
  form.setPollOption(3, ' ');
  form.question.setValue(' Lunch? ');
  expect(form.sendPoll.canExecute()).toBe(false);

  form.setPollOption(0, ' first ');
  form.setPollMode('single');
  form.sendPoll.execute();
  expect([[...form.getPollOptions()], form.getPollMode()]).toEqual([['', ''], 'multiple']);
  await Promise.resolve();
  expect(form.sent.join().replace(/"[\da-f-]{36}"/, 'ID')).toBe(
    '[POLL]{"pollId":ID,"question":"Lunch?","options":["first","b"],"mode":"single"}',
  );
  expect([form.question.getValue(), form.getPollMode(), form.input.getValue()]).toEqual([' Lunch? ', 'single', '']);
});
