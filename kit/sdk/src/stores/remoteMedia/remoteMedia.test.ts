/*
 * Checks the remote media state through its commands and its observer. The first test covers
 * announcement and stream identity, the second the reset at the end of a call, including an end
 * that falls between two observations.
 */
import { observable, runInAction } from 'mobx';
import { expect, test } from 'vitest';

import { createRemoteMedia } from './createRemoteMedia';

const createStream = (id: string) => ({ id }) as MediaStream;
const fail = (error: unknown) => {
  throw error;
};

test('what is shared counts only once the server has announced it', () => {
  const { state, commands } = createRemoteMedia();
  const contentedStream = createStream('slides');
  commands.setMediaStreams({ contentedStream });
  expect([state.isExistsMediaStreams, state.isExistContentedStream]).toEqual([true, false]);
  commands.setAvailableContentedStream();
  expect(state.contentedStream).toBe(contentedStream);
  // A new object with a known id does not replace the stream, so the first object stays.
  commands.setMediaStreams({ contentedStream: createStream('slides') });
  expect(state.contentedStream).toBe(contentedStream);
  commands.setMediaStreams({});
  expect(state.isExistsMediaStreams).toBe(false);
});

test('the end of a call clears everything, also when it came while nobody watched', () => {
  const { state, commands, createObserver } = createRemoteMedia();
  const call = observable.box(false);
  const isCallInProgress = () => call.get();
  const observe = createObserver();
  const mainStream = createStream('main');
  const seen = () => [state.mainStream, state.isHiddenMainStream, state.isAvailableContentedStream];
  const fill = () => {
    commands.setMediaStreams({ mainStream });
    commands.toggleMainStream();
    commands.setAvailableContentedStream();
  };

  fill();
  // Finding no call at the first look is not the end of one, so what was filled in beforehand
  // survives.
  const stop = observe(isCallInProgress, fail);
  runInAction(() => call.set(true));
  expect(seen()).toEqual([mainStream, true, true]);
  runInAction(() => call.set(false));
  expect(seen()).toEqual([undefined, false, false]);

  fill();
  runInAction(() => call.set(true));
  stop();
  runInAction(() => call.set(false));
  expect(seen()).toEqual([mainStream, true, true]);
  // The watch last saw a call and now finds none, so it makes up for the missed end at once.
  observe(isCallInProgress, fail);
  expect(seen()).toEqual([undefined, false, false]);
});
