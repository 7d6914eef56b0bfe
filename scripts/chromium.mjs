import { accessSync, constants } from 'node:fs';
import { delimiter, resolve, sep } from 'node:path';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

/** Full path of the machine's Chromium: the one that the setting PELORA_CHROMIUM names, else the first on PATH. */
export function findChromium(env = process.env) {
  const wanted = env.PELORA_CHROMIUM;
  if (wanted?.includes(sep)) return isProgram(resolve(wanted)) ? resolve(wanted) : undefined;
  const names = wanted ? [wanted] : NAMES;
  const folders = (env.PATH ?? '').split(delimiter);
  return folders.flatMap((folder) => names.map((name) => resolve(folder, name))).find(isProgram);
}

function isProgram(path) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
