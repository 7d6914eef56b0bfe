export { Emoji } from './Emoji/Emoji';
export { EMOJI_PICKER_NAMES, EmojiPicker } from './EmojiPicker/EmojiPicker';
export { EmojiPickerFull, type EmojiPickerFullProps } from './EmojiPickerFull/EmojiPickerFull';
export { EMOJI_TABLE, type EmojiRecord, getEmojiRecord } from './emojiTable';
