import './CopyWithTooltip.css';

import { GrowAnimation, Icon, ToggleMenu, type ToggleMenuProps, useTimedActive } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { messagesDescriptors as texts } from '@pelora/translations';
import { type ComponentType, useState } from 'react';

import { useMessages } from '../../shared';

export type CopyWithTooltipProps = Pick<ToggleMenuProps, 'placement' | 'offsetAlong'> & {
  Anchor: ComponentType<{ onClick: () => void }>;
  onCopy: () => Promise<unknown>;
};

const SHOWN_MS = 2000;

const logFailure = createDebugLogger('CopyWithTooltip').resolveDebugByMessage('failed to copy');

/** The tooltip opens with the press. It is active, and soon goes, once the copy is made; a failure closes it. */
export function useCopyAndShowTooltip(copy: () => Promise<unknown>) {
  const [isOpen, setIsOpen] = useState(false);
  const { isActive, activate, deactivate, deactivateByTimeout } = useTimedActive(SHOWN_MS);

  const hide = () => {
    setIsOpen(false);
    deactivate();
  };
  const copyAndShow = async () => {
    deactivate();
    setIsOpen(true);
    try {
      await copy();
      activate();
      deactivateByTimeout(() => setIsOpen(false));
    } catch (error) {
      logFailure(error);
      hide();
    }
  };
  return { isOpen, isActive, hide, copyAndShow: () => void copyAndShow() };
}

export function CopyWithTooltip({ Anchor, onCopy, ...placement }: CopyWithTooltipProps) {
  const formatMessage = useMessages();
  const { isOpen, isActive, hide, copyAndShow } = useCopyAndShowTooltip(onCopy);
  return (
    <ToggleMenu
      {...placement}
      theme="tooltip"
      parentOpen={isOpen}
      setParentOpen={hide}
      renderAnchor={() => <Anchor onClick={copyAndShow} />}
    >
      <div className="copy-tooltip" role="status">
        <GrowAnimation isShown={isActive}>
          <Icon icon="done" size="small" />
        </GrowAnimation>
        {formatMessage(texts.copied)}
      </div>
    </ToggleMenu>
  );
}
