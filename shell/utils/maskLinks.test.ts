/*
 * Checks that `maskLink` hides secrets in plain, escaped and twice escaped links, and leaves the
 * rest readable.
 */
import { expect, test } from 'vitest';

import { maskLink } from './maskLinks';

// `spin` and `tokens` stay, since the whole name between separator and equals sign has to match.
test.each([
  ['pelora://3002%3Fhost%3Dconf.example%26pin%3D4711', 'pelora://3002%3Fhost%3Dconf.example%26pin%3D***'],
  ['pelora://open?link=3002%253Fpin%253D4711&a=1', 'pelora://open?link=3002%253Fpin%253D***&a=1'],
  ['pelora://3002?token=abc&name=Ann&Password=x%26y', 'pelora://3002?token=***&name=Ann&Password=***'],
  ['pelora://auth?access_token=abc', 'pelora://auth?access_token=***'],
  ['pelora://3002?spin=1&tokens=2', 'pelora://3002?spin=1&tokens=2'],
])('%s is logged as %s', (link, masked) => {
  expect(maskLink(link)).toBe(masked);
});
