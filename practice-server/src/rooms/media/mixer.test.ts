/*
 * Checks what the mixer hands to each viewer. Every participant sends an even picture and a
 * constant sample value, so one pixel or one sample tells who came through. Some tests call `draw`
 * and `play` directly, others move the fake clock that drives the mixer's intervals.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { createFrame, fillArea, type Frame } from '../picture/frame';
import { Mixer, Seat, type Viewer } from './mixer';
import { type Block, BLOCK_LENGTH } from './sound';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const BRIGHT = 200;

/** Somebody whose camera shows one brightness and whose microphone gives one value. */
function createViewer(name: string, level: number) {
  // Stays changeable, because the seat reads it anew at each drawing: a test can hide somebody in
  // the middle of a call.
  const sitter = { caption: name, isHidden: false };
  const seat = new Seat(sitter);
  const picture = createFrame(64, 48);
  fillArea(picture, { left: 0, top: 0, width: 64, height: 48 }, [level, 128, 128]);
  const got = { picture: 0, sound: new Int16Array() as Block };
  // The pixel read here is row 90, column 160, the centre only for scale 1 and the 320 by 180
  // format of `createMixer`.
  const viewer: Viewer = {
    seat,
    scale: 1,
    isWatching: true,
    // What it shows in the middle.
    show: (frame: Frame) => (got.picture = frame.data[90 * 320 + 160]!),
    play: (sound) => (got.sound = sound),
  };
  const send = () => {
    seat.show(picture);
    seat.sound.add(new Int16Array(BLOCK_LENGTH).fill(level));
  };
  return { viewer, got, send, sitter };
}

const createMixer = (silent: string[] = []) =>
  new Mixer({
    number: '12',
    title: 'Planning 12',
    format: { width: 320, height: 180, framesPerSecond: 15 },
    listSilent: () => silent,
  });

test('everybody gets the others and not what they send themselves', () => {
  const mixer = createMixer();
  const [ann, ben] = [createViewer('Ann', BRIGHT), createViewer('Ben', 100)];
  for (const { viewer, send } of [ann, ben]) {
    mixer.join(viewer);
    send();
  }
  mixer.draw(0);
  mixer.play(0);
  expect([ann.got.picture, ben.got.picture]).toEqual([100, BRIGHT]);
  expect([ann.got.sound[7], ben.got.sound[7]]).toEqual([100, BRIGHT]);

  // Ben now has no tile left and gets the room's title, while Ann still sees him.
  ann.sitter.isHidden = true;
  mixer.draw(0);
  expect(ben.got.picture).not.toBe(BRIGHT);
  expect(ann.got.picture).toBe(100);
});

// Ann gives 200 on channel 1, the interpreter 1000 on 3 and 10. Input `101,3` takes the floor at a
// quarter: 200 * 0.25 + 1000 = 1050. Input `3,10` meets the interpreter twice but counts once.
test.each([
  ['the floor', '1', 200],
  ['German', '3', 1000],
  ['German over the quieter floor', '101,3', 1050],
  ['German and the private channel, which carry one voice', '3,10', 1000],
  ['English, into which nobody speaks', '2', 0],
])('a listener to %s hears those who speak there', (_, input, level) => {
  const mixer = createMixer();
  const [listener, speaker, interpreter] = [
    createViewer('Ben', 0),
    createViewer('Ann', 200),
    createViewer('Cat', 1000),
  ];
  interpreter.viewer.seat!.channels = { input: '1', output: '3,10' };
  mixer.join({ ...listener.viewer, channels: { input, output: '1' } });
  for (const { viewer, send } of [speaker, interpreter]) {
    mixer.join(viewer);
    send();
  }
  // With input `2` nobody matches, yet the result is silence and not the tune, since other seats
  // exist.
  mixer.play(0);
  expect(listener.got.sound[7]).toBe(level);
});

test('loud voices together stay as loud as can be', () => {
  const mixer = createMixer();
  const listener = createViewer('Ann', 0);
  for (const { viewer, send } of [listener, createViewer('Ben', 30_000), createViewer('Cat', 30_000)]) {
    mixer.join(viewer);
    send();
  }
  // 30,000 twice makes 60,000, which has to stop at the 16-bit maximum instead of wrapping around.
  mixer.play(0);
  expect(listener.got.sound[7]).toBe(32_767);
});

test('a picture that has stopped gives way to a drawn one', () => {
  const mixer = createMixer();
  const [ann, ben] = [createViewer('Ann', BRIGHT), createViewer('Ben', 100)];
  for (const { viewer } of [ann, ben]) mixer.join(viewer);
  ann.send();
  // At 500 ms Ann's only picture is still within its lifetime of 1000 ms; at 1500 ms it has run
  // out.
  vi.advanceTimersByTime(500);
  expect(ben.got.picture).toBe(BRIGHT);
  vi.advanceTimersByTime(1000);
  expect(ben.got.picture).not.toBe(BRIGHT);
});

test('it works only while somebody is there', () => {
  // Dora is listed but has no seat, so Ann still counts as alone for the sound.
  const mixer = createMixer(['Dora']);
  const { viewer, got } = createViewer('Ann', BRIGHT);
  const leave = mixer.join(viewer);
  vi.advanceTimersByTime(200);
  // Alone, one hears the tune.
  expect(got.sound.some((sample) => Math.abs(sample) > 1000)).toBe(true);
  // The last viewer to go stops both intervals, the picture's and the sound's.
  leave();
  expect(vi.getTimerCount()).toBe(0);
});
