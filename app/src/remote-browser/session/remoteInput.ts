/*
 * Converts mouse and key events into what is sent to the remote browser. A click goes from
 * viewport to box to frame coordinates and is dropped if it misses the picture. Both kinds of
 * input carry the held modifiers.
 */
import type { KeyModifier, RemoteKey } from '../../connection';

type Point = { x: number; y: number };
type Size = { width: number; height: number };
type HeldKeys = Pick<KeyboardEvent, 'altKey' | 'ctrlKey' | 'shiftKey' | 'metaKey'>;

export type RemoteMouseClick = Point & { modifiers: KeyModifier[] };

const MODIFIERS = [
  ['Alt', 'altKey'],
  ['Control', 'ctrlKey'],
  ['Shift', 'shiftKey'],
  ['Meta', 'metaKey'],
] as const;

const listModifiers = (event: HeldKeys) => MODIFIERS.filter(([, flag]) => event[flag]).map(([name]) => name);

/** Where a point of a video's box lies in its frame, which is drawn whole and centred. Nothing for one beside it. */
export function mapVideoClickToSource({ x, y }: Point, box: Size, frame: Size): Point | undefined {
  // A video reports a size of 0 until its metadata has loaded, and the scale below would divide by
  // it.
  if (![box.width, box.height, frame.width, frame.height].every((length) => length > 0)) return undefined;
  // The smaller ratio fits the whole frame. For a 1000 by 500 box and a 500 by 500 frame it is 1,
  // which leaves 250 on each side, so x 300 becomes 50.
  const scale = Math.min(box.width / frame.width, box.height / frame.height);
  const left = (box.width - frame.width * scale) / 2;
  const top = (box.height - frame.height * scale) / 2;
  if (x < left || x > box.width - left || y < top || y > box.height - top) return undefined;
  // The edges count as inside, and the cap keeps rounding from pushing a result past the frame.
  return { x: Math.min((x - left) / scale, frame.width), y: Math.min((y - top) / scale, frame.height) };
}

export function toRemoteMouseClick(
  event: HeldKeys & Pick<MouseEvent, 'clientX' | 'clientY'>,
  video: HTMLVideoElement,
): RemoteMouseClick | undefined {
  const box = video.getBoundingClientRect();
  const point = mapVideoClickToSource({ x: event.clientX - box.left, y: event.clientY - box.top }, box, {
    width: video.videoWidth,
    height: video.videoHeight,
  });
  return point && { ...point, modifiers: listModifiers(event) };
}

export function toRemoteKeyEvent(event: HeldKeys & Pick<KeyboardEvent, 'key' | 'code'>): RemoteKey {
  const { key, code } = event;
  // Named keys such as `Tab` are longer than one character and get an empty text.
  return { text: key.length > 1 ? '' : key, modifiers: listModifiers(event), key, code };
}
