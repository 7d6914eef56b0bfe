/*
 * Reduces the options to two plain strings during render, and reports them from an effect that
 * runs only when one of them or the setter changes. New stream objects with the same id therefore
 * cause no further call.
 */
import type { ShellApi } from '@pelora/shell-bridge';
import { useEffect } from 'react';

type Stream = Pick<MediaStream, 'id'>;

export type AutoPictureInPictureTargetOptions = {
  setAutoPictureInPictureTarget?: ShellApi['sendAutoPictureInPictureTarget'];
  isEnabledPip: boolean;
  isAudioCall?: boolean;
  mainStream?: Stream;
  isHiddenMainStream?: boolean;
  contentedStream?: Stream;
  isHiddenContentedStream?: boolean;
  testIds: { remoteMediaStream: string; remoteContentMediaStream: string };
};

/** Tells the shell which video to keep in sight when the window isn't: what is shared, else the people. */
export function useAutoPictureInPictureTarget({
  setAutoPictureInPictureTarget: setTarget,
  isEnabledPip,
  isAudioCall,
  mainStream,
  isHiddenMainStream,
  contentedStream,
  isHiddenContentedStream,
  testIds,
}: AutoPictureInPictureTargetOptions): void {
  const content = isHiddenContentedStream ? undefined : contentedStream;
  // An audio call rules out the people's stream but not shared content.
  const main = isAudioCall || isHiddenMainStream ? undefined : mainStream;
  const streamId = isEnabledPip ? (content ?? main)?.id : undefined;
  const testId = content ? testIds.remoteContentMediaStream : testIds.remoteMediaStream;

  // Has no cleanup, so a switch from one target to another sends no undefined in between.
  useEffect(() => {
    setTarget?.(streamId === undefined ? undefined : { testId, streamId });
  }, [setTarget, streamId, testId]);
  // Kept apart from the effect above so that it clears the target only on unmount, or through the
  // old setter when that is replaced.
  useEffect(() => () => setTarget?.(undefined), [setTarget]);
}
