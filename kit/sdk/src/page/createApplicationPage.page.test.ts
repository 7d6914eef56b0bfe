/*
 * Takes an application page through its life in a real window: refused configurations, a refused
 * start, a normal run and a shutdown. Wrong options throw at once when the page is made, while a
 * start that can't succeed resolves with a failed status and its errors. The last test covers the
 * WebRTC adapter loader, which remembers its failure.
 */
import { expect, test, vi } from 'vitest';

import { getApplicationHost } from '../host/ApplicationHost';
import { createApplicationPage } from './createApplicationPage';
import { createWebRtcAdapterLoader } from './loadWebRtcAdapter';

const application = { theme: { onModeChange: () => {} } };
const config = { applicationId: 'test', variant: 'desktop', pwa: 'external', application } as const;
const legacy = 'Legacy persistence requires an external PWA application without namespaced storage or migration';

// Each case overrides the valid configuration with one fault. The text 'true' is refused because
// only a real boolean will do, and the two legacy cases share one message, since either a
// namespace or a missing application breaks the same rule.
test.each<[object, string]>([
  [{ legacyPersistence: 'true' }, 'Legacy persistence must be boolean'],
  [{ legacyPersistence: true, storage: { namespace: 'mine' } }, legacy],
  [{ legacyPersistence: true, application: undefined }, legacy],
  [{ migrateLegacyPreferences: true }, 'Legacy preferences migration requires a web application with PWA and storage'],
  [{ applicationId: ' ' }, 'Invalid application SDK configuration'],
])('a page can not be made with %o', (wrong, message) => {
  expect(() => createApplicationPage({ ...config, ...wrong })).toThrow(message);
});

test('a page that can not be what it should be refuses its start, and leaves its window', async () => {
  // The cast gets past the type check: a desktop page can't have a PWA of its own, which shows
  // only at the start.
  const page = createApplicationPage({ ...config, pwa: {} as never });
  expect(await page.start()).toMatchObject({
    status: 'failed',
    errors: [{ message: 'Application page startup refused', cause: { message: /PWA requires a web application/ } }],
  });
  // A refused start must not leave an entry in the window's host.
  expect(getApplicationHost(window).state.size).toBe(0);
});

test('a page starts once, and offers its services while it runs', async () => {
  const page = createApplicationPage(config);
  expect(() => page.browser.getVisibilitySource()).toThrow('Application SDK is not running');
  // Both calls return the same promise, so callers who start at the same time share one start.
  expect(page.start()).toBe(page.start());
  await page.start();
  const source = page.browser.getVisibilitySource();
  expect(page.browser.getVisibilitySource()).toBe(source);
  // Disposing the shared source makes the next request build another, so whoever still holds the
  // old one has to ask again.
  source.dispose();
  expect(page.browser.getVisibilitySource()).not.toBe(source);
  expect(page.application?.state.appState?.isVisible).toBe(true);
  await page.shutdown();
  // Even after a shutdown the start resolves with a failure instead of rejecting, so callers have
  // to look at the status.
  expect(await page.start()).toMatchObject({
    status: 'failed',
    errors: [new Error('Application SDK cannot be started after shutdown')],
  });
});

test('a WebRTC layer that does not know its browser fails for good', async () => {
  // Resolves to an adapter without browser details, and only once. The second attempt has to fail
  // with the same message without loading again.
  const load = vi.fn<() => Promise<object>>().mockResolvedValueOnce({ default: {} });
  const loadAdapter = createWebRtcAdapterLoader(load);
  await expect(loadAdapter()).rejects.toThrow('WebRTC adapter did not initialize browser details');
  await expect(loadAdapter()).rejects.toThrow('WebRTC adapter did not initialize browser details');
  expect(load).toHaveBeenCalledOnce();
});
