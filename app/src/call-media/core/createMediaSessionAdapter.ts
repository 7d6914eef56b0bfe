import { noop } from '@pelora/utils';

import type { MediaSessionPort } from '../ports';

/** Nothing where the web view has no media session. */
export function createMediaSessionAdapter(): MediaSessionPort | undefined {
  // The standard typings know none of a call's actions yet.
  const session = navigator.mediaSession as unknown as PlatformMediaSession | undefined;
  if (!session) return undefined;
  // The platform may refuse, at once or later: then only its own button is out of date.
  const tell = (name: 'setCameraActive' | 'setMicrophoneActive') => (isActive: boolean) =>
    void (async () => session[name]?.(isActive))().catch(noop);
  return {
    setActionHandler: (action, handler) => session.setActionHandler(action, handler ?? null),
    setCameraActive: tell('setCameraActive'),
    setMicrophoneActive: tell('setMicrophoneActive'),
  };
}

type PlatformMediaSession = {
  setActionHandler(action: string, handler: (() => void) | null): void;
  setCameraActive?(isActive: boolean): unknown;
  setMicrophoneActive?(isActive: boolean): unknown;
};
