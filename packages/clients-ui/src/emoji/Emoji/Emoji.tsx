import './Emoji.css';

import { createBlock } from '../../className';
import { getEmojiRecord } from '../emojiTable';

const block = createBlock('emoji');

/** One emoji by its name, as large as the text around. Reactions are pictures, the others characters. */
export function Emoji({ emotion }: { emotion: string }) {
  const record = getEmojiRecord(emotion);
  if (!record) return null;
  const { dynamicPath, staticSource } = record;
  return dynamicPath === staticSource ? (
    <span className={block()} data-value={emotion}>
      {staticSource}
    </span>
  ) : (
    <img className={block()} data-value={emotion} alt={emotion} src={dynamicPath} />
  );
}
