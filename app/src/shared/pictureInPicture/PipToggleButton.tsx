/*
 * Draws one toggle in one of two shapes, a small icon button in the corner of the video or a
 * floating button at its right edge. `active` picks icon, title and, for the floating one, colour.
 * The click goes to the same `onClick` in both states, so the caller decides which way to switch.
 */
import { Fab, FloatContent, IconButton } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';
import type { MouseEvent } from 'react';

import { alwaysTrue } from '../constantFunctions';

export type PipToggleButtonProps = {
  active: boolean;
  onClick: (event: MouseEvent) => void;
  titleActivate: string;
  titleDeactivate: string;
  isPipSecondary?: boolean;
  /**
   * Left out, it counts as true, so the small shape is the default.
   */
  shouldUseSmallButton?: () => boolean;
  testIdPipPrimary?: string;
  testIdPipSecondary?: string;
  testidMediaWithPIPFloat?: string;
};

/** Lies on a video, and moves it into a window of its own and back. */
export const PipToggleButton = observer(function PipToggleButton({
  active,
  onClick,
  titleActivate,
  titleDeactivate,
  isPipSecondary = false,
  shouldUseSmallButton = alwaysTrue,
  testIdPipPrimary,
  testIdPipSecondary,
  testidMediaWithPIPFloat,
}: PipToggleButtonProps) {
  const button = active
    ? { icon: 'pin_end', title: titleDeactivate, onClick }
    : { icon: 'picture_in_picture', title: titleActivate, onClick };
  // `isPipSecondary` rules out the small shape before the callback is asked. The callback runs
  // during the observer's render, so observables it reads redraw the button.
  const isSmall = !isPipSecondary && shouldUseSmallButton();
  return (
    <FloatContent
      type="opacity"
      position={isSmall ? 'top-right-no-padding' : 'right-center'}
      testid={testidMediaWithPIPFloat}
    >
      {isSmall ? (
        <IconButton {...button} size="small" color="light" testid={testIdPipSecondary} />
      ) : (
        <Fab
          {...button}
          ariaLabel={button.title}
          mini={isPipSecondary}
          color={active ? 'light-gray' : 'light-black'}
          testid={testIdPipPrimary}
        />
      )}
    </FloatContent>
  );
});
