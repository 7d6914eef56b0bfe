import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';

import { findChromium } from './scripts/chromium.mjs';

// A camera, a microphone and a screen that need no hardware and ask nobody for permission.
const mediaFlags = [
  '--use-fake-device-for-media-stream',
  '--use-fake-ui-for-media-stream',
  '--auto-select-desktop-capture-source=Entire',
  '--autoplay-policy=no-user-gesture-required',
  '--use-angle=swiftshader',
  '--enable-unsafe-swiftshader',
  '--disable-background-networking',
];

export default defineConfig({
  test: {
    projects: [
      {
        // The model and view libraries come in one copy, however many packages ask for them.
        resolve: { dedupe: ['mobx', 'mobx-state-tree', 'react', 'react-dom'] },
        test: {
          name: 'node',
          environment: 'node',
          include: ['**/*.test.ts'],
          exclude: ['**/node_modules/**', '**/dist/**', '**/*.page.test.ts', 'e2e/**'],
        },
      },
      {
        plugins: [react()],
        resolve: { dedupe: ['mobx', 'mobx-state-tree', 'react', 'react-dom'] },
        test: {
          name: 'page',
          include: ['**/*.page.test.ts', '**/*.page.test.tsx'],
          exclude: ['**/node_modules/**', '**/dist/**', 'e2e/**'],
          globalSetup: ['practice-server/src/testRun.ts'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({
              launchOptions: { executablePath: findChromium(), args: mediaFlags },
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        test: {
          name: 'e2e',
          environment: 'node',
          include: ['e2e/**/*.test.ts'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
});
