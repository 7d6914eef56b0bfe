/*
 * Fills a conference with a crowd on the first call and changes some microphones on later ones.
 * The count of calls per conference decides between the two and shifts which people are picked.
 */
import type { Conference } from './conference';

const SIZE = 1000;
const FIRST_NUMBER = 700_000;
const CHANGES_PER_LIST = 20;
const NAMES = ['Ada Moreno', 'Bruno Keller', 'Chen Wei', 'Dana Ilic', 'Eero Laine', 'Farah Nasser', 'Gita Rao'];

/**
 * Weak keys let a removed conference be collected together with its count.
 */
const listsTold = new WeakMap<Conference, number>();

function gatherCrowd(conference: Conference): void {
  for (let index = 0; index < SIZE; index += 1) {
    const name = `${NAMES[index % NAMES.length]} ${index}`;
    // Index 4, 9, 14 and so on are anonymous, which makes 200 of the 1000.
    const person = conference.enter(String(FIRST_NUMBER + index), name, { isAnonymous: index % 5 === 4, type: 'WS' });
    person.params.remoteCam = index % 2 === 0;
  }
}

/** Fills a conference with a thousand people at first. Later it flips the microphones of twenty, spread over the list. */
export function stirCrowd(conference: Conference): void {
  const round = listsTold.get(conference) ?? 0;
  listsTold.set(conference, round + 1);
  if (round === 0) {
    gatherCrowd(conference);
    return;
  }
  const stride = SIZE / CHANGES_PER_LIST;
  // The stride is 50, so round 1 flips 1, 51, up to 951, and round 2 starts at 2. After 50 rounds
  // each place has had its turn.
  for (let index = round % stride; index < SIZE; index += stride) {
    const params = conference.participants.get(String(FIRST_NUMBER + index))?.params;
    if (params) params.remoteMic = !params.remoteMic;
  }
}
