import type { PageMessages, ShellWindow } from '@pelora/desktop';
import { GENERATE_CRYPTO_STRING } from '@pelora/shell-bridge';

import type { ShellLog } from '../../utils/shellLog';
import { isEventFromMainFrame } from '../createTrustedIpc';

interface Parameters {
  messages: PageMessages;
  mainWindow: ShellWindow;
  log: Pick<ShellLog, 'info'>;
  generateCryptoString: (data: unknown) => Promise<string>;
}

/** Lets the page ask the generator that a build brings along. Returns the end of it. */
export function generateBaseString({ messages, mainWindow, log, generateCryptoString }: Parameters): () => void {
  return messages.handle(GENERATE_CRYPTO_STRING, async (sender, data) => {
    if (!isEventFromMainFrame(sender, mainWindow))
      throw new Error('Blocked crypto string request from an untrusted renderer');
    log.info('crypto string requested');
    const text = await generateCryptoString(data);
    log.info('crypto string generated');
    return text;
  });
}
