import { type ChangeEvent, type CompositionEvent, useState } from 'react';

/**
 * For a text field whose owner may make something else of what is typed. While a word is being composed, as in Chinese, the
 * field keeps the text of the input method, which loses its place when that changes under it. The owner hears each change all
 * the same, and its own text shows once the word is complete.
 */
export function useComposedText(value: string, onChange?: (text: string) => void) {
  const [composed, setComposed] = useState<string>();
  return {
    value: composed ?? value,
    onChange({ currentTarget, nativeEvent }: ChangeEvent<HTMLInputElement>) {
      setComposed((nativeEvent as InputEvent).isComposing ? currentTarget.value : undefined);
      onChange?.(currentTarget.value);
    },
    onCompositionEnd({ currentTarget }: CompositionEvent<HTMLInputElement>) {
      setComposed(undefined);
      // Some browsers tell of the finished word only after this.
      if (composed !== undefined && currentTarget.value !== composed) onChange?.(currentTarget.value);
    },
  };
}
