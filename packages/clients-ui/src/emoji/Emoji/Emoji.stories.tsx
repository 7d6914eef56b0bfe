/*
 * Shows the reactions of the picker and one emoji that it lacks at 40 pixels, and others within a
 * line of text.
 */
import { EMOJI_PICKER_NAMES } from '../EmojiPicker/EmojiPicker';
import { Emoji } from './Emoji';

export const Reactions = () => (
  <div style={{ display: 'flex', gap: 12, fontSize: 40 }}>
    {[...EMOJI_PICKER_NAMES, 'WAVING_HAND'].map((name) => (
      <Emoji key={name} emotion={name} />
    ))}
  </div>
);

export const InText = () => (
  <span>
    Ann <Emoji emotion="THUMBS_UP" /> and Bo <Emoji emotion="SMILING_FACE_WITH_HEARTS" />
  </span>
);
