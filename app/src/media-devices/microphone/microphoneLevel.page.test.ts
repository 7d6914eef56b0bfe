/*
 * Checks how a muted user who speaks is told of it, through the whole store in a browser page, and
 * the throttling of such reminders by itself. The hints stand for subscribers and remember whether
 * they were last shown or hidden.
 */
import { expect, onTestFinished, test, vi } from 'vitest';

import { throttleWindow } from '../store/throttleWindow';
import { inventDevices } from '../testing/inventDevices';
import { startMediaDevices } from '../testing/startMediaDevices';

function createHint() {
  const hint = {
    isShown: false,
    showNotification: () => void (hint.isShown = true),
    hideNotification: () => void (hint.isShown = false),
  };
  return hint;
}

test('who speaks while muted is reported to the subscribers, and only then is the microphone opened twice', async () => {
  const devices = await inventDevices(['Desk']);
  const { actions, call } = await startMediaDevices();
  const [first, second] = [createHint(), createHint()];
  actions.subscribeMicrophoneLevel.execute(first);
  await call();
  await expect.poll(devices.inUse).toEqual(['Desk']);

  actions.muteAudioFromUser.execute();
  await expect.poll(() => first.isShown).toBe(true);
  actions.subscribeMicrophoneLevel.execute(second);
  actions.unsubscribeMicrophoneLevel.execute(first);
  // There is no polling here: a subscriber who joins during speech is notified at once, and one
  // who leaves has its hint taken back at once.
  expect([first.isShown, second.isShown]).toEqual([false, true]);

  // The user falls silent.
  devices.opened.at(-1)!.track.enabled = false;
  await expect.poll(() => second.isShown).toBe(false);
  actions.unmuteAudioFromClient.execute();
  await expect.poll(devices.inUse).toEqual(['Desk']);
});

test('who goes on speaking is reminded at once, and then once a window', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const reminded: number[] = [];
  const remind = throttleWindow((second: number) => reminded.push(second), 5000, { isLeading: true });
  for (let second = 0; second < 12; second += 1) {
    remind(second);
    vi.advanceTimersByTime(1000);
  }
  // Second 0 passes at once and opens a window of five seconds. When it ends at 5000 the latest
  // value is 4, at 10000 it is 9; 10 and 11 still wait for 15000 when the loop ends.
  expect(reminded).toEqual([0, 4, 9]);
});
