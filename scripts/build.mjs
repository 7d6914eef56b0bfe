// Builds the client into dist/, laid out as the shell expects it: the shell itself, its bridge script and the page.
import { execFileSync } from 'node:child_process';
import { cp, mkdir, readFile, writeFile } from 'node:fs/promises';
import { join, relative, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';

import react from '@vitejs/plugin-react';
import { build, createLogger } from 'vite';

import { listLicences } from './licences.mjs';
import { resolve as pageResolve, target as pageTarget } from './pageSettings.mjs';
import { renewParts } from './renewParts.mjs';

export const root = resolve(fileURLToPath(import.meta.url), '../..');
/** Each run of the journeys names a folder of its own. */
export const clientFolder = process.env.PELORA_BUILD_FOLDER ?? join(root, 'dist');

export const shared = { configFile: false, logLevel: 'warn', envDir: false };

/** On a busy computer it would tell the user which plugin took how long. */
const checks = { bundlerTimings: false };

/** Chromium compiles files side by side, and those with Latin letters alone faster. */
const PAGE_FILES = [
  { name: 'texts-wide', test: /[\\/]translations[\\/]src[\\/].*(ru|vi-VN|zh)\.ts$/, priority: 3 },
  { name: 'view', test: /[\\/]node_modules[\\/](react|react-dom|scheduler|mobx-react-lite)[\\/]/, priority: 3 },
  { name: 'texts', test: /[\\/]translations[\\/]/, priority: 2 },
];

const isMainModule = ({ isDynamicEntry, name }) => isDynamicEntry && name === 'mainModule';

/** What the first screen loads late is on its way from the start. */
const preloadMainModule = {
  name: 'preload-main-module',
  transformIndexHtml: {
    order: 'post',
    handler(html, { bundle = {} }) {
      const files = Object.values(bundle).filter(isMainModule);
      for (const file of files)
        files.push(
          ...file.imports
            .map((name) => bundle[name])
            .filter((other) => !html.includes(other.fileName) && !files.includes(other)),
        );
      const styles = files.flatMap(({ viteMetadata }) => [...(viteMetadata?.importedCss ?? [])]);
      const link = (attrs, fileName) => ({
        tag: 'link',
        attrs: { ...attrs, crossorigin: true, href: `./${fileName}` },
        injectTo: 'head',
      });
      return [
        ...files.map(({ fileName }) => link({ rel: 'modulepreload' }, fileName)),
        ...styles.map((fileName) => link({ rel: 'preload', as: 'style' }, fileName)),
      ];
    },
  },
};

/** Libraries that no first screen needs: for dates, Markdown, dropped files, links, sliders, archives and the like. */
const LATE_LIBRARIES =
  /[\\/](node_modules[\\/](react-datepicker|date-fns|react-markdown|dompurify|react-dropzone|react-easy-crop|linkifyjs|@rc-component|fflate|fuse\.js|hls\.js|@litertjs|socket\.io-client)|packages[\\/](whiteboard-editor|noise-suppression|video-processor))[\\/]/;

/** One careless import puts a whole library into the start, and nothing else would tell. */
const refuseLateLibraries = {
  name: 'refuse-late-libraries',
  generateBundle(_, bundle) {
    const atStart = new Set(Object.values(bundle).filter((file) => file.isEntry || isMainModule(file)));
    for (const file of atStart) {
      for (const name of file.imports) atStart.add(bundle[name]);
      const [found] = Object.entries(file.modules).filter(
        ([id, { renderedLength }]) => renderedLength > 0 && LATE_LIBRARIES.test(id),
      );
      if (found) this.error(`The start of the page loads ${relative(root, found[0])}, which has to be loaded late.`);
    }
  },
};

/** The segmentation's runtime names modules of Node.js in a branch that no browser takes. */
function createPageLogger() {
  const logger = createLogger('warn');
  const isHarmless = (text) => /externalized for browser compatibility.*@litertjs/.test(text);
  return { ...logger, warn: (text, options) => isHarmless(text) || logger.warn(text, options) };
}

/** Writes down which source files a page is made of, for whoever wants to check what it loads. */
const listModules = (path) => ({
  name: 'list-modules',
  async writeBundle(_, bundle) {
    const ids = Object.values(bundle).flatMap(({ moduleIds = [] }) => moduleIds);
    await writeFile(path, JSON.stringify(ids.map((id) => relative(root, id))));
  },
});

/** When the whiteboard last changed, and in which commit. Sources without a history have none. */
function readWhiteboardVersion() {
  const log = ['log', '-1', '--date=format-local:%Y-%m-%dT%H:%M:%SZ', '--format=%cd-%h', '--'];
  try {
    return execFileSync('git', [...log, 'packages/whiteboard-editor', 'app/src/whiteboard'], {
      cwd: root,
      env: { ...process.env, TZ: 'UTC' },
      stdio: ['ignore', 'pipe', 'ignore'],
      encoding: 'utf8',
    }).trim();
  } catch {
    return '';
  }
}

/** @param {{ outDir: string, base: string, plugins: import('vite').PluginOption[] }} parameters */
export async function buildPage({ outDir, base, plugins }) {
  const licences = listLicences(join(root, 'app'));
  return build({
    ...shared,
    customLogger: createPageLogger(),
    root: join(root, 'app'),
    base,
    plugins: [...plugins, react(), refuseLateLibraries, preloadMainModule, licences.collect, licences.write],
    worker: { plugins: () => [licences.collect] },
    define: { 'import.meta.env.VITE_WHITEBOARD_VERSION': JSON.stringify(readWhiteboardVersion()) },
    resolve: pageResolve,
    build: {
      outDir,
      emptyOutDir: true,
      ...pageTarget,
      modulePreload: { polyfill: false },
      // Nobody downloads it.
      chunkSizeWarningLimit: Infinity,
      // Loggers are named after classes.
      rolldownOptions: { checks, output: { keepNames: true, codeSplitting: { groups: PAGE_FILES } } },
    },
  });
}

/** Stands behind the questions of macOS: the first moment of the page, without the client that follows it. */
async function buildLoaderPage(folder) {
  const changes = [
    [/.*<link rel="icon".*\n/, ''],
    [/.*<script type="module".*\n/, ''],
    [/.*<div id="root".*\n/, ''],
    ['class="loader-poster--active"', 'class="loader-poster--active loader-poster--animating"'],
    ['#f7f7f7', '#f2f2f2'],
    ['#42464d', '#3c4566'],
  ];
  let page = await readFile(join(root, 'app/index.html'), 'utf8');
  for (const [from, to] of changes) {
    if (page.search(from) < 0) throw new Error(`The page has no ${from} for the loader page to change`);
    page = page.replace(from, to);
  }
  await mkdir(folder, { recursive: true });
  await writeFile(join(folder, 'index.html'), page);
}

/** A program for Node.js, `main.mjs` in `outDir`. Our own packages are bundled, libraries stay where npm put them. */
export async function buildProgram(outDir, folder, entry) {
  return build({
    ...shared,
    root: join(root, folder),
    publicDir: false,
    ssr: { noExternal: [/^@pelora\//] },
    build: {
      ssr: entry,
      target: 'node20',
      outDir,
      emptyOutDir: true,
      // Nobody downloads it.
      chunkSizeWarningLimit: Infinity,
      rolldownOptions: {
        checks,
        output: { entryFileNames: 'main.mjs', chunkFileNames: '[name].mjs' },
        // The shell speaks with few of the texts, and would load them all at its start.
        treeshake: { moduleSideEffects: [{ test: /[\\/]translations[\\/]/, sideEffects: false }] },
      },
    },
  });
}

async function buildBridgeScript(outDir) {
  return build({
    ...shared,
    root: join(root, 'shell'),
    publicDir: false,
    build: {
      lib: { entry: 'bridgeScript.ts', formats: ['iife'], name: 'bridge', fileName: () => 'bridge.js' },
      ...pageTarget,
      outDir,
      emptyOutDir: true,
    },
  });
}

const addPracticeServer = (folder) =>
  buildProgram(join(folder, 'practice-server'), 'practice-server', 'src/command.ts');

export const buildPracticeServer = () => renewParts(clientFolder, (folder) => [addPracticeServer(folder)]);

export const buildClient = () =>
  renewParts(clientFolder, (folder) => [
    buildPage({
      outDir: join(folder, 'desktop-client-web-build'),
      base: './',
      plugins: [listModules(join(folder, 'page-modules.json'))],
    }),
    buildLoaderPage(join(folder, 'desktop-client-loader-build')),
    buildBridgeScript(join(folder, 'bridge')),
    buildProgram(join(folder, 'shell'), 'shell', 'main.ts'),
    addPracticeServer(folder),
    cp(join(root, 'shell/public'), join(folder, 'public'), { recursive: true }),
    cp(join(root, 'shell/releaseNotes'), join(folder, 'releaseNotes'), { recursive: true }),
  ]);

if (process.argv[1] === fileURLToPath(import.meta.url)) await buildClient();
