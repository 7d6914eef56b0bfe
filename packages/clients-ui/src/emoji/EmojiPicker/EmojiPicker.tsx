import './EmojiPicker.css';

import { createBlock } from '../../className';
import { EMOJI_TABLE } from '../emojiTable';

/** What people can react with, in the order of the picker. */
export const EMOJI_PICKER_NAMES = [
  'GRINNING_FACE',
  'LAUGHING',
  'THUMBS_UP',
  'FIRE',
  'CLAPPING_HANDS',
  'HEART',
  'THINKING_FACE',
  'CRYING_FACE',
  'ASTONISHED_FACE',
  'THUMBS_DOWN',
];

const block = createBlock('emoji-picker');

/** The reactions in a row, as pictures that need no font. `onSelect` gets the name of one. */
export function EmojiPicker({ onSelect }: { onSelect: (name: string) => void }) {
  return (
    <div className={block()}>
      {EMOJI_PICKER_NAMES.map((name) => (
        <button key={name} type="button" className={block.element('item')} onClick={() => onSelect(name)}>
          <img alt={EMOJI_TABLE[name]?.staticSource} src={EMOJI_TABLE[name]?.dynamicPath} draggable={false} />
        </button>
      ))}
    </div>
  );
}
