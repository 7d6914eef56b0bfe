/*
 * Feeds failures of a start to `explainFailedStart` and checks the words meant for the terminal,
 * whether the cause lies in the error, in the log or in neither.
 */
import { expect, test } from 'vitest';

import { explainFailedStart } from './explainFailedStart';

const full = new Error('ENOSPC: no space left on device, write');
/**
 * Chromium's words come on a second line, so a cause must be found beyond the first one.
 */
const ended = (words: string) => new Error(`Chromium ended before it had opened a window.\n${words}`);

// Patterns with `[^\n]*$` demand a single line: a known cause replaces Chromium's output. The last
// case has no known cause, so the message is passed on as it is.
test.each([
  [{}, /^main\.log tells why/],
  [{ logFailure: full }, /^the disk is full/],
  [{ error: full }, /^the disk is full/],
  [{ logFailure: new Error('EACCES: permission denied') }, /log can't be written \(EACCES/],
  [{ error: ended('[7:7:ERROR:zygote_host_impl_linux.cc:128] No usable sandbox!') }, /^Chromium's sandbox[^\n]*$/],
  [{ error: ended('main.cc:520] Failed to create a ProcessSingleton for your profile') }, /^[^\n]*snap[^\n]*install/],
  [{ error: ended('DevTools remote debugging is disallowed by the system admin.') }, /^an administrator[^\n]*$/],
  [{ error: ended('ProtocolError: Target.attachToTarget: Not allowed') }, /^an administrator[^\n]*$/],
  [{ error: ended('Missing X server or $DISPLAY') }, /Missing X server/],
])('%o is explained', (failure, explanation) => {
  expect(explainFailedStart({ logPath: 'main.log', ...failure })).toMatch(explanation);
});
