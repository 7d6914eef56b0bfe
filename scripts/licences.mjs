// Writes the licences of all that a page is built from beside it: libraries, fonts, pictures, models, compiled programs.
import { existsSync } from 'node:fs';
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { dirname, join, relative, resolve } from 'node:path';

const PACKAGE_FOLDER = /^(?<folder>.*[\\/]node_modules[\\/](?:@[^\\/]+[\\/])?[^\\/]+)[\\/]/;
const LICENCE_FILE = /^(licen[cs]e|copying|notice)(?!.*\.(js|ts)$)/i;
/** Lies beside files of our own tree that others have made. */
const OWN_LICENCE_FILE = 'LICENCE.txt';

async function describe(folder) {
  const files = (await readdir(folder)).filter((file) => LICENCE_FILE.test(file)).toSorted();
  const texts = await Promise.all(files.map((file) => readFile(join(folder, file), 'utf8')));
  const text = texts.join('\n').trim();
  if (files.includes(OWN_LICENCE_FILE)) return { title: relative(resolve('.'), folder), text };
  const { name, version, license } = JSON.parse(await readFile(join(folder, 'package.json'), 'utf8'));
  return { title: `${name} ${version}`, licence: license, text };
}

/** `collect` belongs into the build of the page in `root` and into that of its workers; `write` into the page's alone. */
export function listLicences(root) {
  const folders = new Set();
  const collect = {
    name: 'collect-licences',
    generateBundle(_, bundle) {
      const files = Object.values(bundle).flatMap(({ modules = {}, originalFileNames = [] }) => [
        ...Object.keys(modules).filter((id) => modules[id].renderedLength > 0),
        ...originalFileNames.map((name) => resolve(root, name)),
      ]);
      for (const file of files) {
        const folder = PACKAGE_FOLDER.exec(file.replace(/^\0/, ''))?.groups.folder ?? dirname(file);
        if (folder.includes('node_modules') || existsSync(join(folder, OWN_LICENCE_FILE))) folders.add(folder);
      }
    },
  };
  const write = {
    name: 'write-licences',
    async writeBundle({ dir }) {
      const all = await Promise.all([...folders].map(describe));
      const sections = all
        .toSorted((a, b) => a.title.localeCompare(b.title, 'en'))
        .map(({ title, licence, text }) => {
          if (text) return `${title}${licence ? ` (${licence})` : ''}\n\n${text}\n`;
          // "Apache-2.0" is found where somebody's text begins with "Apache License".
          const [family] = licence.toLowerCase().split('-');
          const other = all.find((one) => one.licence === licence && one.text.toLowerCase().startsWith(family));
          if (!other) throw new Error(`${title} has no licence text`);
          return `${title} (${licence})\n\nThe text of this licence stands under "${other.title}".\n`;
        });
      await writeFile(join(dir, 'licences.txt'), sections.join(`\n${'-'.repeat(80)}\n\n`));
    },
  };
  return { collect, write };
}
