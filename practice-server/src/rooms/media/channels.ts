/** The languages that somebody hears (`input`) and speaks into (`output`), each a list of ids as clients write it. */
export type Channels = { readonly input: string; readonly output: string };

export const ON_THE_FLOOR: Channels = { input: '1', output: '1' };

/** Added to an input's id, it asks for that channel in the background. */
const QUIETER_OFFSET = 100;
const QUIETER_GAIN = 0.25;

const toIds = (list: string) => list.split(',').filter(Boolean).map(Number);

/** How loud `listener` hears `speaker`, from 0 to 1. Who is heard on several channels counts once, on the loudest. */
export function getGain(listener: Channels, speaker: Channels): number {
  const heard = toIds(listener.input);
  const spoken = toIds(speaker.output);
  if (spoken.some((id) => heard.includes(id))) return 1;
  return spoken.some((id) => heard.includes(id + QUIETER_OFFSET)) ? QUIETER_GAIN : 0;
}
