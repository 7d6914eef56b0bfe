// Builds the client for a browser tab into dist/web/: the page, its two workers and its manifest.
import { createHash } from 'node:crypto';
import { cp, readFile, writeFile } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';
import { fileURLToPath } from 'node:url';

import { build } from 'vite';

import { filesBelow } from './boundaries.mjs';
import { buildPage, clientFolder, root, shared } from './build.mjs';
import { target } from './pageSettings.mjs';
import { completeAll, renewParts } from './renewParts.mjs';

export const webFolder = join(clientFolder, 'web');

const source = (name) => join(root, 'app/src/application/web', name);

/** Fetched when somebody wants them, and not kept for a start without the server. */
const OPTIONAL_FILES = /^\/backgroundVideo\//;

/** The desktop's document, with another first script and another entry. */
const webDocument = {
  name: 'web-document',
  transformIndexHtml: {
    order: 'pre',
    async handler(html) {
      const changes = [
        [/<script>.*?<\/script>/s, await readFile(source('head.html'), 'utf8')],
        [/\.\/src\/main\.tsx/, './src/application/web/index.ts'],
        [/<title>.*?<\/title>/, '<title>Pelora</title>'],
      ];
      return changes.reduce((page, [from, to]) => {
        if (!from.test(page)) throw new Error(`The page has no ${from} for the web page to change`);
        return page.replace(from, () => to);
      }, html);
    },
  },
};

function buildWorker(outDir, entry, fileName, define) {
  return build({
    ...shared,
    root: join(root, 'app'),
    publicDir: false,
    define,
    build: {
      lib: { entry: source(entry), formats: ['iife'], name: 'worker', fileName: () => fileName },
      ...target,
      outDir,
      emptyOutDir: false,
      // Of the packages that it shares with the page, a worker takes what it calls and nothing else.
      rolldownOptions: { treeshake: { moduleSideEffects: false } },
    },
  });
}

const listPaths = (folder) =>
  filesBelow(folder)
    .map((file) => `/${relative(folder, file).replaceAll(sep, '/')}`)
    .toSorted();

async function buildSite(outDir) {
  await buildPage({ outDir, base: '/', plugins: [webDocument] });
  await cp(source('manifest.webmanifest'), join(outDir, 'manifest.webmanifest'));
  await cp(join(root, 'shell/public/icons/icon.png'), join(outDir, 'icon.png'));
  const digests = {};
  for (const path of listPaths(outDir).filter((name) => name !== '/index.html' && !OPTIONAL_FILES.test(name)))
    digests[path] = createHash('sha256')
      .update(await readFile(join(outDir, path)))
      .digest('base64');
  await completeAll([
    buildWorker(outDir, 'notificationWorker.ts', 'notification-worker.js'),
    buildWorker(outDir, 'applicationWorker.ts', 'application-worker.js', {
      WEB_BUILD: JSON.stringify({ buildId: 'BUILD_ID', digests }),
    }),
  ]);

  // The worker leaves it to the server.
  await cp(source('invitation.html'), join(outDir, 'client/index.html'));

  // The id stands in these two files alone.
  const hash = createHash('sha256');
  for (const path of listPaths(outDir)) hash.update(path).update(await readFile(join(outDir, path)));
  const buildId = hash.digest('hex').slice(0, 24);
  for (const file of ['index.html', 'application-worker.js'].map((name) => join(outDir, name))) {
    await writeFile(file, (await readFile(file, 'utf8')).replaceAll('BUILD_ID', buildId));
  }
}

/** The draft lies within the site's own folder, which may be mounted from another disk: files can't be moved between two. */
export const buildWebPage = () => renewParts(webFolder, (folder) => [buildSite(folder)]);

if (process.argv[1] === fileURLToPath(import.meta.url)) await buildWebPage();
