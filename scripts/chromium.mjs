import { accessSync, constants, readFileSync, statSync } from 'node:fs';
import { delimiter, resolve, sep } from 'node:path';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

/**
 * Full path of the machine's Chromium: the one that the setting PELORA_CHROMIUM names, else the first on PATH. A snap
 * comes last, since its rules close the client's folder to it.
 */
export function findChromium(env = process.env) {
  const wanted = env.PELORA_CHROMIUM;
  if (wanted?.includes(sep)) return isProgram(resolve(wanted)) ? resolve(wanted) : undefined;
  const names = wanted ? [wanted] : NAMES;
  const folders = (env.PATH ?? '').split(delimiter);
  const programs = folders.flatMap((folder) => names.map((name) => resolve(folder, name))).filter(isProgram);
  return programs.find((program) => !isSnap(program)) ?? programs[0];
}

function isProgram(path) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** Ubuntu starts its snap by a small script outside the folder of snaps, too. */
function isSnap(program) {
  const place = '/snap/bin/';
  if (program.includes(place)) return true;
  try {
    return statSync(program).size < 10_000 && readFileSync(program, 'utf8').includes(place);
  } catch {
    return false; // may be run and not read
  }
}
