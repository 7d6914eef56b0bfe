import { useEffect, useState } from 'react';

import { ActionsItem, type ActionsItemProps } from '../../blocks/Actions/Actions';
import { useTimedFlag } from '../../helpers/timedState';
import { ProgressCircular, ProgressCircularWrapper } from '../../progress/ProgressCircular/ProgressCircular';
import { IconButton, type IconButtonProps } from '../IconButton/IconButton';

export type CooldownIconButtonProps = Pick<
  IconButtonProps,
  'icon' | 'size' | 'color' | 'title' | 'disabled' | 'testid' | 'onClick'
> &
  Pick<ActionsItemProps, 'noIndent'> & {
    /** Changed by the owner when the action starts, and changed back when it is over. */
    value?: unknown;
  };

const COOLDOWN = 10_000;

/** An icon button that is locked, with a ring around it, while its action runs. */
export function CooldownIconButton({ value, disabled = false, noIndent = false, ...button }: CooldownIconButtonProps) {
  const [valueAtRest] = useState(() => value);
  const [isCoolingDown, start, stop] = useTimedFlag(false, COOLDOWN);
  useEffect(() => {
    if (value === valueAtRest) stop();
    else start();
  }, [value, valueAtRest, start, stop]);

  return (
    <ActionsItem noIndent={noIndent}>
      <ProgressCircularWrapper>
        <IconButton {...button} disabled={isCoolingDown || disabled} />
        <ProgressCircular alignment="center" active={isCoolingDown} />
      </ProgressCircularWrapper>
    </ActionsItem>
  );
}
