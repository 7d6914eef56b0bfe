/*
 * Shows a short confirmation beside a control once its copy action has succeeded. The hook holds
 * the visible state and its timer, `CopiedTooltip` draws the message around its child, and
 * `CopyWithTooltip` joins the two for a clickable anchor.
 */
import './CopyWithTooltip.css';

import { GrowAnimation, Icon, ToggleMenu, type ToggleMenuProps, useTimedActive } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { messagesDescriptors as texts } from '@pelora/translations';
import { noop } from '@pelora/utils';
import type { ComponentType, ReactNode } from 'react';

import { useMessages } from '../../shared';

export type CopyWithTooltipProps = Pick<ToggleMenuProps, 'placement' | 'offsetAlong'> & {
  Anchor: ComponentType<{ onClick: () => void }>;
  /**
   * Its promise decides the outcome: fulfilled, it brings the tooltip; rejected, it is logged and
   * no tooltip appears.
   */
  onCopy: () => Promise<unknown>;
};

const SHOWN_MS = 2000;

const logFailure = createDebugLogger('CopyWithTooltip').resolveDebugByMessage('failed to copy');

/** The tooltip comes once the copy is made, for which a link may first wait for the server, and soon goes. */
export function useCopyAndShowTooltip(copy: () => Promise<unknown>) {
  const { isActive, activate, deactivate, deactivateByTimeout } = useTimedActive(SHOWN_MS);
  const copyAndShow = async () => {
    // A tooltip left from an earlier click goes first, or it would pass for the success of a copy
    // that is still waiting or about to fail.
    deactivate();
    await copy();
    activate();
    deactivateByTimeout(noop);
  };
  // Failures end here in the debug log, so a caller may drop the promise, as `CopyWithTooltip`
  // does.
  return { isOpen: isActive, hide: deactivate, copyAndShow: () => copyAndShow().catch(logFailure) };
}

type CopiedTooltipProps = Pick<ToggleMenuProps, 'placement' | 'offsetAlong'> & {
  isOpen: boolean;
  hide: () => void;
  /** Where it stands. */
  children: ReactNode;
};

/**
 * The menu can close the tooltip but not open it: whatever it passes to `setParentOpen` ends in
 * `hide`.
 */
export function CopiedTooltip({ isOpen, hide, children, ...placement }: CopiedTooltipProps) {
  const formatMessage = useMessages();
  return (
    <ToggleMenu {...placement} theme="tooltip" parentOpen={isOpen} setParentOpen={hide} renderAnchor={() => children}>
      <div className="copy-tooltip" role="status">
        <GrowAnimation isShown>
          <Icon icon="done" size="small" />
        </GrowAnimation>
        {formatMessage(texts.copied)}
      </div>
    </ToggleMenu>
  );
}

export function CopyWithTooltip({ Anchor, onCopy, ...placement }: CopyWithTooltipProps) {
  const { copyAndShow, ...tooltip } = useCopyAndShowTooltip(onCopy);
  return (
    <CopiedTooltip {...placement} {...tooltip}>
      <Anchor onClick={() => void copyAndShow()} />
    </CopiedTooltip>
  );
}
