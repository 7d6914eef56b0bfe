export async function copyToClipboard(text: string): Promise<void> {
  // A page that wasn't served securely has no clipboard.
  const clipboard = navigator.clipboard as Clipboard | undefined;
  if (clipboard) {
    await clipboard.writeText(text);
    return;
  }
  const { default: copy } = await import('copy-to-clipboard');
  if (!(await copy(text))) throw new Error('Copy failed');
}
