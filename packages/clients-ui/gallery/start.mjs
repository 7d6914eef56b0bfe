// Shows the gallery in a browser, or takes its pictures:
//
//   npm run gallery
//   npm run gallery -- --pictures [family or component] [--scale 1.5]
//
// Pictures go to dist/gallery, one for each theme and family.
import { mkdirSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { parseArgs } from 'node:util';

import react from '@vitejs/plugin-react';
import { chromium } from 'playwright-core';
import { createServer } from 'vite';

import { findChromium } from '../../../scripts/chromium.mjs';

const here = fileURLToPath(new URL('.', import.meta.url));
const pictureFolder = resolve(here, '../../../dist/gallery');
const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { pictures: { type: 'boolean' }, scale: { type: 'string', default: '1' } },
});

const server = await createServer({
  root: here,
  configFile: false,
  logLevel: values.pictures ? 'warn' : 'info',
  plugins: [react()],
  resolve: { dedupe: ['mobx', 'mobx-state-tree', 'react', 'react-dom'] },
  cacheDir: resolve(here, '../../../node_modules/.vite/gallery'),
});
await server.listen();
const address = server.resolvedUrls.local[0];

async function takePictures(wanted) {
  mkdirSync(pictureFolder, { recursive: true });
  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: ['--autoplay-policy=no-user-gesture-required'],
  });
  const page = await browser.newPage({
    viewport: { width: 1280, height: 670 },
    deviceScaleFactor: Number(values.scale),
  });
  page.on('pageerror', (error) => console.error(error));
  // The first page waits until Vite has prepared every library.
  page.setDefaultTimeout(180_000);

  const show = async (query) => {
    await page.goto(`${address}?${new URLSearchParams(query)}`);
    await page.locator('.gallery-component').first().waitFor();
    await page.evaluate(() => document.fonts.ready);
    // Videos have their first picture by then.
    await page.waitForLoadState('networkidle');
  };
  if (wanted.length === 0) {
    await show({});
    wanted = await page.locator('.gallery-index__family > strong').allTextContents();
  }
  for (const only of wanted) {
    for (const theme of ['dark', 'light']) {
      await show({ only, theme });
      const path = join(pictureFolder, `${only}-${theme}.png`);
      await page.screenshot({ path, fullPage: true, animations: 'disabled' });
      console.log(path);
    }
  }
  await browser.close();
}

if (values.pictures) {
  await takePictures(positionals);
  await server.close();
} else {
  server.printUrls();
}
