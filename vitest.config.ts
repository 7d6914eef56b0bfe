import { availableParallelism } from 'node:os';
import { relative } from 'node:path';

import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';

import { filesBelow } from './scripts/boundaries.mjs';
import { findChromium } from './scripts/chromium.mjs';
import { inventedMedia } from './scripts/inventedMedia.mjs';
import { resolve } from './scripts/pageSettings.mjs';

// The client, its browser and Node.js follow the system's language, and the tests read English.
Object.assign(process.env, { LC_ALL: 'C.UTF-8', LANGUAGE: 'en' });

/** How long a test may take on a computer that is busy with others. A good one needs a fraction of it. */
const patience = { testTimeout: 60_000, hookTimeout: 60_000 };

/**
 * Deals the page tests out to several browsers, each of which runs one file at a time. Pages of one browser would share its
 * camera, and once that has stalled it gives no frame to any of them for as long as one keeps it open.
 */
function dealPageTests() {
  const files = (filesBelow(process.cwd()) as string[])
    .filter((path) => /\.page\.test\.tsx?$/.test(path))
    .map((path) => relative(process.cwd(), path));
  // Each page has processes of its own for its media, beside the one that runs the test.
  const count = Math.ceil(availableParallelism() / 2);
  return Array.from({ length: count }, (_, index) => ({
    browser: 'chromium' as const,
    name: `page ${index + 1}`,
    include: files.filter((_, at) => at % count === index),
  }));
}

// The projects run one after another: media in the pages would stutter beside the rest.
export default defineConfig({
  test: {
    reporters: ['default', './scripts/secondTries.mjs'],
    // The first run bundles the libraries before a page can open. It is read here alone, not in a project.
    browser: { connectTimeout: 300_000 },
    projects: [
      {
        resolve,
        test: {
          name: 'node',
          environment: 'node',
          include: ['**/*.test.ts'],
          exclude: ['**/node_modules/**', '**/dist/**', '**/*.page.test.ts', 'e2e/**'],
          // Files share their modules: loading these anew for each takes four times as long as all the tests together.
          isolate: false,
          ...patience,
        },
      },
      {
        plugins: [react()],
        resolve,
        test: {
          name: 'page',
          globalSetup: ['practice-server/src/testRun.ts'],
          setupFiles: ['scripts/pageTestSetup.ts'],
          ...patience,
          retry: 1,
          expect: { poll: { timeout: 15_000 } },
          fileParallelism: false,
          sequence: { groupOrder: 1 },
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({
              // The setup file clears away what the page before has left.
              launchOptions: { executablePath: findChromium(), args: [...inventedMedia, '--js-flags=--expose-gc'] },
              // A click that waits for ever would outlive its test, and the whole run would never end.
              actionTimeout: 40_000,
            }),
            instances: dealPageTests(),
          },
        },
      },
      {
        test: {
          name: 'e2e',
          environment: 'node',
          include: ['e2e/**/*.test.ts'],
          globalSetup: ['e2e/globalSetup.ts'],
          // A journey may start several clients, and wait for a call to break and come back.
          testTimeout: 240_000,
          hookTimeout: 120_000,
          retry: 1,
          expect: { poll: { timeout: 15_000 } },
          maxWorkers: '50%',
          sequence: { groupOrder: 2 },
        },
      },
    ],
  },
});
