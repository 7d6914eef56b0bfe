type Keys = Pick<KeyboardEvent, 'code' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey' | 'defaultPrevented'>;

export const isMacPlatform = () => navigator.platform.includes('Mac');

/** By the key's place, so that it works with every layout. */
export function isPaletteShortcut(event: Keys, isMac: boolean): boolean {
  const { code, ctrlKey, metaKey, altKey, shiftKey, defaultPrevented } = event;
  if (defaultPrevented || altKey || shiftKey) return false;
  return code === 'KeyK' && metaKey === isMac && ctrlKey !== isMac;
}
