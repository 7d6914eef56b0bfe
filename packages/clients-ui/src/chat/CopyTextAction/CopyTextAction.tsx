import { createDebugLogger } from '@pelora/features';
import { copyToClipboard, resolveGetBemMods } from '@pelora/utils';

import { IconButton } from '../../buttons/IconButton/IconButton';
import { createBlock } from '../../className';
import { useTimedFlag } from '../../helpers/timedState';

export type CopyTextActionProps = {
  /** The text to copy, without markup. */
  decodedText: string;
  copyTextTitle?: string;
  copiedMessage?: string;
};

const COPIED_DURATION = 2000;

const block = createBlock('messenger');
const getModifiers = resolveGetBemMods<{ copied: boolean }>({ settings: ['copied'] });
const logError = createDebugLogger('CopyTextAction').resolveDebugByMessage('error');

/** Copies a message, and says so for a moment. Its place is in a `MessengerMessage`. */
export function CopyTextAction({ decodedText, copyTextTitle, copiedMessage }: CopyTextActionProps) {
  const [copied, showCopied] = useTimedFlag(false, COPIED_DURATION);
  const copy = () => {
    copyToClipboard(decodedText).then(() => {
      // A second copy doesn't prolong the first one's confirmation.
      if (!copied) showCopied();
    }, logError);
  };

  return (
    <>
      <span className={block.element(['message', 'copy-message-info'], getModifiers({ copied }))}>
        {copiedMessage}{' '}
      </span>
      <div className={block.element(['message', 'copy-message'])}>
        <IconButton
          size="small"
          title={copyTextTitle}
          icon={copied ? 'check' : 'content_copy'}
          color={copied ? 'green' : 'gray'}
          onClick={copy}
        />
      </div>
    </>
  );
}
