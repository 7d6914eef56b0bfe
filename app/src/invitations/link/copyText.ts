import { createCancelError } from '@pelora/async';
import { copyToClipboard, getBrowserInfo } from '@pelora/utils';

/** Some engines let a page write only within the user's click, which is over by the time a server has answered. */
function needsGesture(): boolean {
  const { isSafari, isIOS } = getBrowserInfo();
  return (isSafari || isIOS) && typeof ClipboardItem !== 'undefined';
}

/** Copies a text once it is known. A run that is no longer active copies nothing, and ends as a cancellation. */
export async function copyText(pendingText: Promise<string>, isActive: () => boolean): Promise<void> {
  const requireActive = () => {
    if (!isActive()) throw createCancelError('Profile');
  };
  requireActive();
  const text = pendingText.then((known) => {
    requireActive();
    return known;
  });
  if (needsGesture()) {
    const content = text.then((known) => new Blob([known], { type: 'text/plain' }));
    await Promise.all([content, navigator.clipboard.write([new ClipboardItem({ 'text/plain': content })])]);
  } else {
    await copyToClipboard(await text);
  }
}
