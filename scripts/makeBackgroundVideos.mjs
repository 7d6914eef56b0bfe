// Films the scenes of backgroundScenes.mjs into app/public/backgroundVideo. Run it after changing one; with names, it
// makes only those.
import { mkdir, writeFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';

import { chromium } from 'playwright-core';

import { scenes } from './backgroundScenes.mjs';
import { findChromium } from './chromium.mjs';

/** The processor waits for one frame of the background for each of the camera, so fewer would slow the call down. */
const FPS = 30;
const SECONDS = 4;
/** The bit rates keep all files together below 3 MB. */
const SIZES = {
  CIF: { width: 352, height: 288, bitrate: 40_000 },
  360: { width: 640, height: 360, bitrate: 60_000 },
  720: { width: 1280, height: 720, bitrate: 140_000 },
  1080: { width: 1920, height: 1080, bitrate: 220_000 },
};
const PREVIEW = { width: 256, height: 144 };

/** Only a secure page may encode. Nothing listens there: the script answers itself. */
const ORIGIN = 'http://localhost';
const MODULES = {
  '/scenes.mjs': new URL('backgroundScenes.mjs', import.meta.url),
  '/encoder.mjs': new URL('../../bundles/mediabunny.mjs', import.meta.resolve('mediabunny')),
};

/** Runs in the page. */
async function film({ id, width, height, bitrate, fps, seconds, modules }) {
  const [{ drawFrame }, encoder] = await Promise.all(modules.map((path) => import(path)));
  const canvas = new OffscreenCanvas(width, height);
  const output = new encoder.Output({
    format: new encoder.Mp4OutputFormat({ fastStart: 'in-memory' }),
    target: new encoder.BufferTarget(),
  });
  const source = new encoder.CanvasSource(canvas, { codec: 'vp9', bitrate, keyFrameInterval: seconds });
  output.addVideoTrack(source, { frameRate: fps });
  await output.start();
  for (let frame = 0; frame < fps * seconds; frame += 1) {
    drawFrame(canvas, id, frame / (fps * seconds));
    await source.add(frame / fps, 1 / fps);
  }
  await output.finalize();
  return new Uint8Array(output.target.buffer);
}

/** Runs in the page. */
async function photograph({ id, width, height, modules }) {
  const { drawFrame } = await import(modules[0]);
  const canvas = new OffscreenCanvas(width, height);
  drawFrame(canvas, id, 0);
  const picture = await canvas.convertToBlob({ type: 'image/png' });
  return new Uint8Array(await picture.arrayBuffer());
}

async function makeBackground(browser, id) {
  const page = await browser.newPage();
  await page.route(`${ORIGIN}/**`, (route) => {
    const file = MODULES[new URL(route.request().url()).pathname];
    return route.fulfill(
      file ? { path: fileURLToPath(file), contentType: 'text/javascript' } : { body: '', contentType: 'text/html' },
    );
  });
  await page.goto(ORIGIN);

  const folder = new URL(`../app/public/backgroundVideo/${id}/`, import.meta.url);
  const job = { id, fps: FPS, seconds: SECONDS, modules: Object.keys(MODULES) };
  await mkdir(folder, { recursive: true });
  await writeFile(new URL('preview.png', folder), await page.evaluate(photograph, { ...job, ...PREVIEW }));
  for (const [name, size] of Object.entries(SIZES))
    await writeFile(new URL(`${name}.mp4`, folder), await page.evaluate(film, { ...job, ...size }));
  console.log(`Made ${id}`);
}

const ids = process.argv.length > 2 ? process.argv.slice(2) : Object.keys(scenes);
const unknown = ids.find((id) => !Object.hasOwn(scenes, id));
if (unknown) throw new Error(`There is no scene "${unknown}"`);

const browser = await chromium.launch({ executablePath: findChromium(), args: ['--disable-background-networking'] });
try {
  await Promise.all(ids.map((id) => makeBackground(browser, id)));
} finally {
  await browser.close();
}
