export const AvatarColor = ['purple', 'blue', 'green', 'pink', 'gray', 'orange'] as const;
export type AvatarColorName = (typeof AvatarColor)[number];

/**
 * The colour that belongs to a text, the same on every machine: its code points, written one after the other, are read as
 * one number. It has to be a plain number, not an exact one, or long texts would change their colours.
 */
export function getAvatarColor(text: string | undefined): AvatarColorName | undefined {
  if (!text) return undefined;
  const digits = Array.from(text, (character) => character.codePointAt(0)).join('');
  return AvatarColor[Number(digits) % AvatarColor.length];
}
