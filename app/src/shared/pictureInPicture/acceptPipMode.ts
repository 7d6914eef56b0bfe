import { AutoPictureInPictureMode } from '@pelora/sdk';

/** Makes a handler for a control that reports any text. What is no mode is dropped. */
export function acceptPipMode(onChange: (mode: AutoPictureInPictureMode) => void) {
  return (value: unknown): void => {
    const mode = Object.values(AutoPictureInPictureMode).find((known) => known === value);
    if (mode) onChange(mode);
  };
}
